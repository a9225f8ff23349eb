import { useAuthStore } from '@/core/session/authStore';
import { canDriverCancelRide } from '@/rides/record/rideStatus';
import type { OpenedRide } from './openedRide';
import { ridePhase } from './ridePhase';

/** The details lie above this page, and hand a cancellation back to it. */
export function openTripDetails({ rideId, routeKey, navigation, get }: OpenedRide, autoAccept = false): void {
  const { ride } = get();
  const isOver = !ride || ridePhase(ride, useAuthStore.getState().profile?.id) === 'over';
  navigation.navigate('DriverTripDetails', {
    rideId,
    cancellationSourceKey: routeKey,
    cancellationAllowed: !isOver && canDriverCancelRide(ride, autoAccept),
  });
}
