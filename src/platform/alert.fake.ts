import { createAlerts, type PendingAlert } from './alertQueue';
import { onTestReset } from './testDevice';

export type { AlertButton, AlertOptions, ShowAlert } from './alertQueue';

let shown: PendingAlert | null = null;
onTestReset(() => {
  shown = null;
});

export const { showAlert, interceptAlerts } = createAlerts((alert) => {
  shown = alert;
});

/** The alert on screen. Tests import this and `pressAlert` from `@/platform/alert.fake`. */
export const shownAlert = (): PendingAlert | null => shown;

/** Presses the button with this text, or dismisses the alert. */
export function pressAlert(text?: string): void {
  const alert = shown;
  const button = alert?.buttons.find((offered) => offered.text === text);
  if (!alert || (text !== undefined && !button)) throw new Error(`No alert offers "${text ?? 'a way out'}".`);
  shown = null;
  alert.answer(button);
}
