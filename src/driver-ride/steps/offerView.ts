import { hasTimedDispatchOffer, offerSecondsLeft } from '@/driver/dispatch/offerTiming';
import type { DispatchOffer } from '@/rides/record/ride';
import type { OpenedRide } from '../screen/openedRide';

/** The ride as an offer, with the offer id and the end that the driver sees. */
export function currentOfferView(opened: OpenedRide): DispatchOffer | null {
  const { ride, offer } = opened.get();
  if (!ride) return null;
  return {
    ...ride,
    offerId: offer.id ?? ride.offerId,
    offerExpiresAt: offer.expiresAt,
    source: ride.source ?? (opened.get().runningRideId ? 'RELAY' : null),
  };
}

/** Whole seconds until the offer lapses. Null if it has no countdown. */
export function shownSecondsLeft(opened: OpenedRide): number | null {
  const view = currentOfferView(opened);
  if (!view || !hasTimedDispatchOffer(view)) return null;
  return offerSecondsLeft(view, opened.get().offer.shownAt ?? undefined);
}
