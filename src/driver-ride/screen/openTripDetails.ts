import { canDriverCancelRide } from '@/rides/record/rideStatus';
import type { OpenedRide } from './openedRide';

/** The details lie above this page, and hand a cancellation back to it. */
export function openTripDetails({ rideId, routeKey, navigation, get }: OpenedRide, autoAccept = false): void {
  navigation.navigate('DriverTripDetails', {
    rideId,
    cancellationSourceKey: routeKey,
    cancellationAllowed: canDriverCancelRide(get().ride, autoAccept),
  });
}
