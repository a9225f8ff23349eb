import { closeDrawnAlert, drawAlert, drawnAlert } from './alertOnScreen';
import { createAlerts, type PendingAlert, type ShowAlert } from './alertQueue';
import { onTestReset } from './testDevice';

export type { AlertButton, AlertOptions, ShowAlert } from './alertQueue';

let alerts = createAlerts(drawAlert);
onTestReset(() => {
  alerts = createAlerts(drawAlert);
  drawAlert(null);
});

export const showAlert: ShowAlert = (...alert) => alerts.showAlert(...alert);
export const interceptAlerts = (around: (next: ShowAlert) => ShowAlert) => alerts.interceptAlerts(around);

/** The alert on the screen. Tests import this and `pressAlert` from `@/platform/alert.fake`. */
export const shownAlert = (): PendingAlert | null => drawnAlert();

/** Presses the button with this text, or dismisses the alert. */
export function pressAlert(text?: string): void {
  const alert = drawnAlert();
  const button = alert?.buttons.find((offered) => offered.text === text);
  if (!alert || (text !== undefined && !button)) throw new Error(`No alert offers "${text ?? 'a way out'}".`);
  closeDrawnAlert(alert, button);
}
