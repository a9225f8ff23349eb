import { type AlertOptions, interceptAlerts } from '@/platform/alert';

let offerComes = new AbortController();

/** From now on, alerts close when an offer comes, as if "cancel" were pressed. Returns a function that ends this. */
export function letOffersCloseAlerts(): () => void {
  return interceptAlerts(
    (next) => (title, message, options) => next(title, message, options?.staysOpen ? options : closingOnOffer(options)),
  );
}

/** An offer lasts ten seconds, so no unanswered alert may cover it. */
export function closeAlertsForOffer(): void {
  offerComes.abort();
  offerComes = new AbortController();
}

function closingOnOffer(options: AlertOptions = {}): AlertOptions {
  const { buttons = [], dismissOn, onDismiss } = options;
  const offerSignal = offerComes.signal;
  const closing = new AbortController();
  for (const signal of [offerSignal, dismissOn]) signal?.addEventListener('abort', () => closing.abort());
  if (dismissOn?.aborted) closing.abort();

  // The code that asked may be waiting for an answer.
  const decline = buttons.find(({ style }) => style === 'cancel')?.onPress;
  return {
    ...options,
    dismissOn: closing.signal,
    onDismiss: () => (offerSignal.aborted && decline ? decline() : onDismiss?.()),
  };
}
