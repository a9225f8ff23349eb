import { type AlertButton, type AlertOptions, showAlert } from '@/platform/alert';
import { queuePopup, waitUntilAppActive } from './popupQueue';

const DISMISSAL_MS = 50;

interface QueuedAlertOptions extends AlertOptions {
  /** Asked right before the alert would appear: the user may have moved on while it waited. */
  isCurrent?: () => boolean;
}

let startupDeferral: Promise<void> | null = null;

/**
 * Shows an alert when its turn has come, after start-up and after all popups before it, and only to a user who is still
 * there (`isCurrent`). Settles once it has closed; the buttons tell what was chosen. The plain `showAlert` of the device
 * layer is for the immediate answer to a press. Of both the user reads the message without its title, unless that asks the question.
 */
export async function showQueuedAlert(title: string, message?: string, options?: QueuedAlertOptions): Promise<void> {
  if (startupDeferral) await startupDeferral;
  return queuePopup(() => presentAlertInQueue(title, message, options));
}

/** Shows an alert now, for a task that already holds its turn in the popup queue. */
export async function presentAlertInQueue(
  title: string,
  message?: string,
  { buttons = [], isCurrent = () => true, ...options }: QueuedAlertOptions = {},
): Promise<void> {
  await waitUntilAppActive();
  if (!isCurrent()) return;

  await new Promise<void>((close) => {
    const closing = (button: AlertButton): AlertButton => ({
      ...button,
      onPress() {
        try {
          button.onPress?.();
        } finally {
          close();
        }
      },
    });
    const onDismiss = () => {
      setTimeout(close, DISMISSAL_MS);
      options.onDismiss?.();
    };
    const shownButtons = buttons.length ? buttons : [{ text: 'Đóng' }];
    showAlert(title, message, { ...options, buttons: shownButtons.map(closing), onDismiss });
  });
}

/** Whether the first screen is still to come. */
export const isStartingUp = (): boolean => startupDeferral !== null;

/** Settles once the first screen can be seen: for work that would only delay it. */
export async function afterStartup(): Promise<void> {
  if (!startupDeferral) return;
  await startupDeferral;
  await new Promise((resolve) => setTimeout(resolve, 0)); // it ends in an animation frame, before that frame is painted
}

/** Holds back queued alerts, and what waits for `afterStartup`, until the returned release is called. */
export function deferAppAlertsDuringStartup(): () => void {
  let release = () => {};
  const deferral = new Promise<void>((resolve) => {
    release = resolve;
  });
  startupDeferral = deferral;
  return () => {
    if (startupDeferral === deferral) startupDeferral = null;
    release();
  };
}
