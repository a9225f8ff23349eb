import { type AlertButton, type AlertOptions, showAlert } from '@/platform/alert';
import { queuePopup, waitUntilAppActive } from './popupQueue';

const DISMISSAL_MS = 50;

interface QueuedAlertOptions extends AlertOptions {
  /** Checked right before the alert appears: the user may have left the screen while the alert was waiting. */
  isCurrent?: () => boolean;
}

let startupDeferral: Promise<void> | null = null;

/**
 * Shows an alert after start-up and after all earlier popups, if `isCurrent` is still true then. Resolves once the
 * alert has closed; the `onPress` of its buttons tells what was chosen. For the immediate answer to a press, use
 * `showAlert`. In both, the user reads the message without its title, unless the title is needed to understand it.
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

/** Whether the first screen is not shown yet. */
export const isStartingUp = (): boolean => startupDeferral !== null;

/** Resolves once the first screen can be seen. For work that would delay the first screen. */
export async function afterStartup(): Promise<void> {
  if (!startupDeferral) return;
  await startupDeferral;
  await new Promise((resolve) => setTimeout(resolve, 0)); // start-up ends in an animation frame that is not painted yet
}

/** Holds back queued alerts, and the work that waits for `afterStartup`, until the returned function is called. */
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
