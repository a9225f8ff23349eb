import { hasTimedDispatchOffer, offerSecondsLeft } from '@/driver/dispatch/offerTiming';
import type { DispatchOffer } from '@/rides/record/ride';
import type { OpenedRide } from '../screen/openedRide';

/** The offer that counts: the ride with the offer that the driver sees. */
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

/** Until when it can be taken, in whole seconds; null for an offer without a countdown. */
export function shownSecondsLeft(opened: OpenedRide): number | null {
  const view = currentOfferView(opened);
  if (!view || !hasTimedDispatchOffer(view)) return null;
  return offerSecondsLeft(view, opened.get().offer.shownAt ?? undefined);
}
