import { type AlertOptions, interceptAlerts } from '@/platform/alert';

let offerComes = new AbortController();

/** From now on an alert closes when an offer comes, as if the driver had declined it. Answers "stop". */
export function letAlertsGiveWay(): () => void {
  return interceptAlerts(
    (next) => (title, message, options) => next(title, message, options?.staysOpen ? options : givingWay(options)),
  );
}

/** An offer lives for ten seconds: nothing that the driver has not answered yet may cover it. */
export function closeAlertsForOffer(): void {
  offerComes.abort();
  offerComes = new AbortController();
}

function givingWay(options: AlertOptions = {}): AlertOptions {
  const { buttons = [], dismissOn, onDismiss } = options;
  const way = offerComes.signal;
  const closing = new AbortController();
  for (const signal of [way, dismissOn]) signal?.addEventListener('abort', () => closing.abort());
  if (dismissOn?.aborted) closing.abort();

  const decline = buttons.find(({ style }) => style === 'cancel')?.onPress; // whoever asked may wait for a button
  return {
    ...options,
    dismissOn: closing.signal,
    onDismiss: () => (way.aborted && decline ? decline() : onDismiss?.()),
  };
}
