import { openAppSettings } from '@/platform/links';
import type { PermissionAnswer } from '@/platform/types';
import { queuePopup } from '../popups/popupQueue';
import { presentAlertInQueue } from '../popups/queuedAlert';
import type { DevicePermissionRequest } from './devicePermission';
import { canPresentPermissionPrompt, recordPermissionPromptDismissal } from './promptCooldown';

type PermissionState = Pick<PermissionAnswer, 'status'> & Partial<PermissionAnswer>;

interface ReminderOptions {
  /** Called just before the settings page opens. */
  onOpenSettings?: () => void;
  /** Another page than the app's own one. */
  openSettings?: () => Promise<void>;
  /** Asked right before the alert: it stays away when the permission is granted, or the system can still ask. */
  readPermission?: () => Promise<PermissionState | null>;
  /** The reminder goes with what it was for, unless somebody else waits for it too. */
  dismissOn?: AbortSignal;
}

interface Caller extends ReminderOptions {
  isCurrent: () => boolean;
}

/** One reminder per permission, shared by everybody who asks for it meanwhile. */
interface Reminder {
  callers: Caller[];
  /** Nobody waits for it any more. */
  outdated: AbortController;
  answer: Promise<boolean>;
}

const reminders = new Map<string, Reminder>();

/**
 * Offers the settings page for a permission that the system does not ask for any more. True when the page was opened,
 * or when the permission turned out granted.
 */
export async function showPermissionReminder(
  key: DevicePermissionRequest['key'],
  title: string,
  message: string,
  isCurrent: () => boolean = () => true,
  options: ReminderOptions = {},
): Promise<boolean> {
  if (!isCurrent()) return false;
  const caller: Caller = { ...options, isCurrent };
  const running = reminders.get(key);
  if (running) {
    join(running, caller);
    return running.answer;
  }

  const waiting = { callers: [], outdated: new AbortController() };
  join(waiting, caller);
  const answer = remind(key, title, message, waiting).finally(() => reminders.delete(key));
  reminders.set(key, { ...waiting, answer });
  return answer;
}

function join({ callers, outdated }: Omit<Reminder, 'answer'>, caller: Caller): void {
  callers.push(caller);
  caller.dismissOn?.addEventListener('abort', () => callers.some(({ isCurrent }) => isCurrent()) || outdated.abort());
}

async function remind(
  key: string,
  title: string,
  message: string,
  { callers, outdated }: Omit<Reminder, 'answer'>,
): Promise<boolean> {
  const waiting = () => callers.filter((caller) => caller.isCurrent());
  if (!(await canPresentPermissionPrompt(key))) return false;

  const outcome = await queuePopup(async () => {
    const state = await readState(waiting().at(-1));
    if (state !== 'blocked') return state;
    return (await canPresentPermissionPrompt(key)) ? offerSettings() : 'declined';
  });
  if (outcome === 'granted') return waiting().length > 0;
  return outcome === 'settings' && openSettings(callers, waiting());

  async function offerSettings() {
    let shown = false;
    let choice = 'declined' as 'settings' | 'declined';
    const chooseSettings = () => {
      choice = 'settings';
    };
    const buttons = [
      { text: 'Để sau', style: 'cancel' as const },
      { text: 'Mở Cài đặt', onPress: chooseSettings },
    ];
    await presentAlertInQueue(title, message, {
      buttons,
      cancelable: true,
      dismissOn: callers.some((caller) => caller.dismissOn) ? outdated.signal : undefined,
      isCurrent: () => {
        shown = waiting().length > 0;
        return shown;
      },
    });
    if (shown && !outdated.signal.aborted) await recordPermissionPromptDismissal(key);
    return choice;
  }
}

/** Whether only the settings can help. An unreadable permission, or one that the system still asks for, is none. */
async function readState(caller: Caller | undefined): Promise<'granted' | 'blocked' | 'declined'> {
  if (!caller?.readPermission) return caller ? 'blocked' : 'declined';
  const state = await caller.readPermission().catch(() => null);
  if (state?.status === 'granted') return 'granted';
  return !state || state.canAskAgain ? 'declined' : 'blocked';
}

/** The button does what it says, also when the call that asked has ended meanwhile. */
async function openSettings(callers: Caller[], waiting: Caller[]): Promise<boolean> {
  for (const caller of waiting) caller.onOpenSettings?.();
  const open = callers.find((caller) => caller.openSettings)?.openSettings ?? openAppSettings;
  try {
    await open();
    return waiting.length > 0;
  } catch {
    return false;
  }
}
