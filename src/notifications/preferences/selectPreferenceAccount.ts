import type { PreferenceAccount } from '@/core/hooks';
import { afterStartup } from '@/core/popups/queuedAlert';

let selecting: Promise<unknown> = Promise.resolve();

/**
 * Selects the account whose choices apply, or none. This happens after the first screen is shown, in the order of the
 * calls.
 */
export function selectPreferenceAccount(account: PreferenceAccount | null, mayTakeOverSharedChoices?: boolean): void {
  const select = async () => {
    await afterStartup();
    const { useNotificationPrefsStore } = await import('./notificationPrefsStore');
    void useNotificationPrefsStore.getState().selectAccount(account, mayTakeOverSharedChoices);
  };
  selecting = selecting.then(select).catch(() => {});
}

/** Resolves once all accounts requested so far have been selected. */
export const preferenceAccountSelected = (): Promise<unknown> => selecting;
