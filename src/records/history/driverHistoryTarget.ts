import type { DriverRoutes } from '@/core/screen/routes';
import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { isScheduledInvitation } from '@/rides/schedule/rideStatusTexts';

type Target<Name extends keyof DriverRoutes> = { name: Name; params: DriverRoutes[Name] };

/**
 * The screen that a row of the driver's history opens: the ride itself while the driver has something to do there,
 * otherwise its details.
 */
export function driverHistoryTarget(ride: Ride): Target<'DriverRideRequest'> | Target<'DriverTripDetails'> {
  const { id: rideId, offerId, offerExpiresAt } = ride;
  if (!awaitsDriver(ride)) return { name: 'DriverTripDetails', params: { rideId } };
  return { name: 'DriverRideRequest', params: { rideId, offerId, ...(offerExpiresAt ? { offerExpiresAt } : {}) } };
}

function awaitsDriver(ride: Ride): boolean {
  switch (ride.status) {
    case 'SEARCHING':
      return Boolean(ride.offerId);
    case 'RESERVED':
      return Boolean(ride.driverId) || isScheduledInvitation(ride);
    default:
      return isDriverActiveStatus(ride.status);
  }
}
