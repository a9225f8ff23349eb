import { rootNavigationRef } from '@/core/screen/rootNavigation';

/** Names the ride to a rider who is still at the page of one that has ended, and would take the next one for it. */
export function nextRideLabel(rideId: string): string | null {
  const route = rootNavigationRef.isReady() ? rootNavigationRef.getCurrentRoute() : undefined;
  const isBesideEarlierRide =
    route?.name === 'RiderArrivalPayment' && (route.params as { rideId: string }).rideId !== rideId;
  return isBesideEarlierRide ? 'Chuyến tiếp theo' : null;
}
