import { type AlertButton, type AlertOptions, showAlert } from '@/platform/alert';
import { queuePopup, waitUntilAppActive } from './popupQueue';

const DISMISSAL_MS = 50;

type AlertArguments = [
  title: string,
  message?: string,
  buttons?: AlertButton[],
  options?: AlertOptions,
  /** Asked right before the alert would appear. */
  shouldShow?: () => boolean,
];

let startupDeferral: Promise<void> | null = null;

/** Shows an alert when its turn has come; resolves once it has closed. The buttons tell what was chosen. */
export async function showQueuedAlert(...alert: AlertArguments): Promise<void> {
  if (startupDeferral) await startupDeferral;
  return queuePopup(() => presentAlertInQueue(...alert));
}

/** Shows an alert now, for a task that already holds its turn in the popup queue. */
export async function presentAlertInQueue(...alert: AlertArguments): Promise<void> {
  const [title, message, buttons, options, shouldShow] = alert;
  await waitUntilAppActive();
  if (shouldShow && !shouldShow()) return;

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
      options?.onDismiss?.();
    };
    const shownButtons = buttons?.length ? buttons : [{ text: 'Đóng' }];
    showAlert(title, message, shownButtons.map(closing), { ...options, onDismiss });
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
