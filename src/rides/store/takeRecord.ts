import { tellRiderOfTransition } from '../live/rideTransitionNotices';
import { hasPlaces } from '../record/readRide';
import type { Ride } from '../record/ride';
import { isDriverActiveStatus } from '../record/rideStatus';
import { driverLocationPatch, resetDriverHeading } from './driverMapPosition';
import { leaveRide } from './leaveRide';
import { compareRecords } from './recordOrder';
import { nextMoment, type RideStoreAccess } from './rideState';

/**
 * All records of the current ride pass through here: events as they arrive, answers with the moment at which they were
 * requested. Older records are dropped.
 */
export const takeRecord =
  (store: RideStoreAccess) =>
  (ride: Ride, askedAt = nextMoment()): void => {
    const { activeRide: known, rideAsOf, cancelling } = store.get();
    if (known?.id !== ride.id) return;
    const order = compareRecords(ride, known) || askedAt - rideAsOf;
    if (order < 0) return;

    tellRiderOfTransition(known, ride);
    if (!isDriverActiveStatus(ride.status)) resetDriverHeading();
    if (ride.status === 'CANCELLED') leaveRide(store, ride, { riderRequested: cancelling });
    else {
      nextMoment();
      store.set({
        activeRide: withKnownPlaces(ride, known),
        rideAsOf: Math.max(askedAt, rideAsOf),
        ...driverLocationPatch(ride),
      });
    }
  };

/** A ride that has ended may come without its places: the map keeps the known ones. */
function withKnownPlaces(ride: Ride, known: Ride): Ride {
  if (hasPlaces(ride)) return ride;
  const { pickupLat, pickupLng, dropoffLat, dropoffLng } = known;
  return { ...ride, pickupLat, pickupLng, dropoffLat, dropoffLng };
}
