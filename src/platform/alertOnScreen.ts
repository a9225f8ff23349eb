import type { PendingAlert } from './alertQueue';
import type { Unsubscribe } from './types';

let current: PendingAlert | null = null;
const listeners = new Set<() => void>();

/** Passes an alert to `AlertHost`, which draws it as soon as it is mounted. `null` removes it without an answer. */
export function drawAlert(alert: PendingAlert | null): void {
  current = alert;
  for (const listener of listeners) listener();
  if (alert?.dismissOn?.aborted) closeDrawnAlert(alert);
  else alert?.dismissOn?.addEventListener('abort', () => closeDrawnAlert(alert));
}

/** Removes the alert before its callback runs, because the callback may open the next one. */
export function closeDrawnAlert(alert: PendingAlert, button?: PendingAlert['buttons'][number]): void {
  if (current === alert) drawAlert(null);
  alert.answer(button);
}

export const drawnAlert = () => current;

export function onDrawnAlert(listener: () => void): Unsubscribe {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
