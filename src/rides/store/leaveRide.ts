import type { Ride } from '../record/ride';
import { isRiderCancelledUnmatchedSearch, isRiderRequestedCancellation } from '../record/rideCancellation';
import { draftSearchAgain } from './draftFromRide';
import { resetDriverHeading } from './driverMapPosition';
import { NO_RIDE, nextMoment, type RideStoreAccess } from './rideState';

/**
 * Removes a ride that has ended from the store. If a search has ended, the booking form gets its trip again. Any other
 * cancellation leads the rider home, unless they asked for it (`riderRequested`).
 */
export function leaveRide({ get, set }: RideStoreAccess, ended: Ride, { riderRequested = false } = {}): void {
  const { activeRide } = get();
  const known = activeRide?.id === ended.id ? activeRide : null;
  if (known?.status === 'SEARCHING') draftSearchAgain(known);

  // A reservation without a driver looks like a stopped search when it is cancelled, but there was no search.
  const isStoppedSearch = isRiderCancelledUnmatchedSearch(ended) && known?.status !== 'RESERVED';
  const isOwnDoing = isStoppedSearch || (riderRequested && isRiderRequestedCancellation(ended));
  resetDriverHeading();
  const cancelledRideId = ended.status === 'CANCELLED' && !isOwnDoing ? ended.id : null;
  set({ ...NO_RIDE, rideAsOf: nextMoment(), cancelledRideId });
  if (ended.status === 'CANCELLED') onCancelled(ended);
}

let onCancelled: (ride: Ride) => void = () => {};

/**
 * Resolves once the ride is known to be cancelled, whether by an answer, an event or a read. Only the latest call
 * resolves.
 */
export function cancellationOf(rideId: string): Promise<Ride> {
  return new Promise((resolve) => {
    onCancelled = (ride) => ride.id === rideId && resolve(ride);
  });
}
