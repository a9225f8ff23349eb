import type { PreferenceAccount } from '@/core/hooks';
import { afterStartup } from '@/core/popups/queuedAlert';

let selecting: Promise<unknown> = Promise.resolve();

/** Switches the choices to an account, or to nobody's; once the first screen stands, and in the order of the calls. */
export function selectPreferenceAccount(account: PreferenceAccount | null, mayTakeOverSharedChoices?: boolean): void {
  const select = async () => {
    await afterStartup();
    const { useNotificationPrefsStore } = await import('./notificationPrefsStore');
    void useNotificationPrefsStore.getState().selectAccount(account, mayTakeOverSharedChoices);
  };
  selecting = selecting.then(select).catch(() => {});
}

/** Settles once all accounts asked for so far have been selected. */
export const preferenceAccountSelected = (): Promise<unknown> => selecting;
