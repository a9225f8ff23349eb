import { useAuthStore } from '@/core/session/authStore';
import { canDriverCancelRide } from '@/rides/record/rideStatus';
import type { OpenedRide } from './openedRide';
import { ridePhase } from './ridePhase';

/** Opens the details above this page. A cancellation there is handed back to this page. */
export function openTripDetails({ rideId, routeKey, navigation, get }: OpenedRide, autoAccept = false): void {
  const { ride } = get();
  const isOver = !ride || ridePhase(ride, useAuthStore.getState().profile?.id) === 'over';
  navigation.navigate('DriverTripDetails', {
    rideId,
    cancellationSourceKey: routeKey,
    cancellationAllowed: !isOver && canDriverCancelRide(ride, autoAccept),
  });
}
