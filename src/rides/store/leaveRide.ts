import type { Ride } from '../record/ride';
import { isRiderCancelledUnmatchedSearch, isRiderRequestedCancellation } from '../record/rideCancellation';
import { draftSearchAgain } from './draftFromRide';
import { resetDriverHeading } from './driverMapPosition';
import { NO_RIDE, type RideStoreAccess } from './rideState';

/**
 * Takes a ride that has ended out of the store. Whoever stopped a search finds its trip in the booking form; any other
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
  set({ ...NO_RIDE, cancelledRideId: ended.status === 'CANCELLED' && !isOwnDoing ? ended.id : null });
  if (ended.status === 'CANCELLED') hearCancellation(ended);
}

let hearCancellation: (ride: Ride) => void = () => {};

/** Settles when the ride turns out to be cancelled, whoever says so. Only the latest question is answered. */
export function cancellationOf(rideId: string): Promise<Ride> {
  return new Promise((resolve) => {
    hearCancellation = (ride) => ride.id === rideId && resolve(ride);
  });
}
