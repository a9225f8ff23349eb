import { tellRiderOfTransition } from '../live/rideTransitionNotices';
import { hasPlaces } from '../record/readRide';
import type { Ride } from '../record/ride';
import { isDriverActiveStatus } from '../record/rideStatus';
import { driverLocationPatch, resetDriverHeading } from './driverMapPosition';
import { leaveRide } from './leaveRide';
import { compareRecords } from './recordOrder';
import { nextMoment, type RideStoreAccess } from './rideState';

/**
 * Every record of the ride at hand comes in here: events as they come, answers with the moment at which they were asked
 * for. An older record changes nothing.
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
      store.set({ activeRide: withKnownPlaces(ride, known), rideAsOf: askedAt, ...driverLocationPatch(ride) });
    }
  };

/** When a ride is over and comes without its places, the map keeps showing the known ones. */
function withKnownPlaces(ride: Ride, known: Ride): Ride {
  if (hasPlaces(ride)) return ride;
  const { pickupLat, pickupLng, dropoffLat, dropoffLng } = known;
  return { ...ride, pickupLat, pickupLng, dropoffLat, dropoffLng };
}
