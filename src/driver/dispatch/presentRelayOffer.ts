import type { DriverRoutes } from '@/core/screen/routes';
import { useDriverStore } from './driverStore';
import { offerSecondsLeft } from './offerTiming';

/** Marks the offer that came during the ride as shown. Returns the parameters of its page, or null if there is none. */
export function presentRelayOffer(): DriverRoutes['DriverRideRequest'] | null {
  const { pendingRelayOffer: offer, activeRide, markOfferPresented } = useDriverStore.getState();
  if (!offer || !activeRide || offerSecondsLeft(offer) === 0) return null;
  markOfferPresented(offer.id);
  const { id: rideId, offerId, offerExpiresAt } = offer;
  return { rideId, offerId, offerExpiresAt, mode: 'relay', activeRideId: activeRide.id };
}
