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
  /** Opens another settings page than that of the app. */
  openSettings?: () => Promise<void>;
  /** Read right before the alert. There is no alert if the permission is granted, or if the system can still ask for it. */
  readPermission?: () => Promise<PermissionState | null>;
  /** When this signal aborts, the reminder closes, unless another caller still waits for it. */
  dismissOn?: AbortSignal;
}

interface Caller extends ReminderOptions {
  isCurrent: () => boolean;
}

/** The open reminder of a permission. Callers that ask for the same one share it. */
interface Reminder {
  callers: Caller[];
  /** Aborts when no caller waits for the reminder any more. */
  outdated: AbortController;
  answer: Promise<boolean>;
}

const reminders = new Map<string, Reminder>();

/**
 * Offers the settings page for a permission that the system does not ask for any more. True if the page was opened, or
 * if the permission is granted by then.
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

/** 'blocked' if only the settings can help. 'declined' if the system can still ask, or the permission cannot be read. */
async function readState(caller: Caller | undefined): Promise<'granted' | 'blocked' | 'declined'> {
  if (!caller?.readPermission) return caller ? 'blocked' : 'declined';
  const state = await caller.readPermission().catch(() => null);
  if (state?.status === 'granted') return 'granted';
  return !state || state.canAskAgain ? 'declined' : 'blocked';
}

/** Opens the settings even if no caller waits any more, because the user has pressed the button. */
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
