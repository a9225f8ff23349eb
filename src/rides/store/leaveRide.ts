import type { Ride } from '../record/ride';
import { isRiderCancelledUnmatchedSearch, isRiderRequestedCancellation } from '../record/rideCancellation';
import { draftSearchAgain } from './draftFromRide';
import { resetDriverHeading } from './driverMapPosition';
import { NO_RIDE, nextMoment, type RideStoreAccess } from './rideState';

/**
 * Takes a ride that has ended out of the store. After a stopped search the booking form holds its trip again; any other
 * cancellation leads the rider home, unless it answers their own (`riderRequested`).
 */
export function leaveRide({ get, set }: RideStoreAccess, ended: Ride, { riderRequested = false } = {}): void {
  const { activeRide } = get();
  const known = activeRide?.id === ended.id ? activeRide : null;
  if (known?.status === 'SEARCHING') draftSearchAgain(known);

  // A reservation that nobody has taken yet ends like a search, but there is nothing to search again.
  const isStoppedSearch = isRiderCancelledUnmatchedSearch(ended) && known?.status !== 'RESERVED';
  const isOwnDoing = isStoppedSearch || (riderRequested && isRiderRequestedCancellation(ended));
  resetDriverHeading();
  const cancelledRideId = ended.status === 'CANCELLED' && !isOwnDoing ? ended.id : null;
  set({ ...NO_RIDE, rideAsOf: nextMoment(), cancelledRideId });
  if (ended.status === 'CANCELLED') onCancelled(ended);
}

let onCancelled: (ride: Ride) => void = () => {};

/** Settles when the ride turns out to be cancelled, whoever says so. Only the latest question is answered. */
export function cancellationOf(rideId: string): Promise<Ride> {
  return new Promise((resolve) => {
    onCancelled = (ride) => ride.id === rideId && resolve(ride);
  });
}
