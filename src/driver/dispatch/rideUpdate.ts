/*
 * Works out how one changed ride record alters the driver's state, without writing to the store:
 * the caller gets the new state and a word for what to read again. The cases are tried in a fixed
 * order: a reservation that nobody has, a reservation in phase OWNER_HELD, the active ride, the
 * next ride, and last a ride in neither lane. Each step writes to a working copy, which later
 * steps read back.
 */
import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { driverHomeSchedules } from '@/rides/schedule/tripTexts';
import { type DispatchAccess, type DispatchState, leaving, without } from './dispatchState';
import { promoteAfterCancellation, promoteHeldRelayAfterComplete, setActiveRide } from './rideLanes';

/** What to read again after an event. "restore": the driver has a ride that the store does not know. */
type Reading = 'sync' | 'reconcile' | 'restore' | null;

interface AfterRideUpdate {
  state: DispatchState;
  then: Reading;
}

/** The lanes after "ride:updated", and what to do next. */
export function afterRideUpdate(before: DispatchState, ride: Ride, driverId: string | undefined): AfterRideUpdate {
  let state = before;
  // Acts as the store, so that the functions of rideLanes.ts can run on the working copy. `set`
  // puts a new object in `state` and leaves `before` as it was; the next `get` sees the change.
  const lanes: DispatchAccess = {
    get: () => state,
    set(change) {
      state = { ...state, ...change };
    },
  };
  const then = update(lanes, ride, driverId);
  return { state, then };
}

function update(lanes: DispatchAccess, ride: Ride, driverId: string | undefined): Reading {
  const { get, set } = lanes;
  const { activeRide, heldRelayRide, homeScheduledRides, offerCache } = get();
  const otherSchedules = homeScheduledRides.filter(({ id }) => id !== ride.id);
  const isOver = ride.status === 'CANCELLED' || ride.status === 'COMPLETED';
  const isNobodys = !ride.driverId && (ride.status === 'SEARCHING' || ride.status === 'RESERVED');

  if (ride.status === 'RESERVED' && isNobodys) {
    set({
      offerCache: without(offerCache, ride.id),
      homeScheduledRides: otherSchedules,
      ...leaving(get(), ride.id, ['heldRelayRide', 'incomingRequest', 'presentedOfferId']),
    });
    // The change above does not name the active lane, so it is cleared here if this ride is in it.
    return activeRide?.id === ride.id ? loseActiveRide(lanes) : null;
  }

  set({ homeScheduledRides: driverHomeSchedules([...otherSchedules, ride]) });
  if (isOver) {
    set({ offerCache: without(offerCache, ride.id) });
    set(leaving(get(), ride.id, ['incomingRequest', 'pendingRelayOffer']));
  }
  if (ride.status === 'RESERVED' && ride.scheduledPhase === 'OWNER_HELD') {
    set({
      offerCache: { ...offerCache, [ride.id]: ride },
      ...leaving(get(), ride.id, ['incomingRequest', 'presentedOfferId']),
    });
    return null;
  }

  if (activeRide?.id === ride.id) return updateActiveRide(lanes, ride, { isOver, isNobodys });
  if (heldRelayRide?.id === ride.id) return updateNextRide(lanes, ride, { isOver, isNobodys });
  return takeUnknownRide(lanes, ride, driverId);
}

interface Standing {
  isOver: boolean;
  /** Back in the search, without this driver. */
  isNobodys: boolean;
}

function updateActiveRide(lanes: DispatchAccess, ride: Ride, { isOver, isNobodys }: Standing): Reading {
  const { get, set } = lanes;
  if (isNobodys) return loseActiveRide(lanes);
  if (!isOver) {
    set({ activeRide: ride });
    return null;
  }
  const next =
    ride.status === 'CANCELLED'
      ? promoteAfterCancellation(lanes, ride.id)
      : promoteHeldRelayAfterComplete(lanes)(ride.id);
  // No ride has moved up. A next ride that is still RESERVED and OWNER_LOCKED stays in its lane.
  // An offer left pending from the ride becomes the incoming one, unless another is already there.
  // The state is read again because the promotion may have changed it.
  if (!next) {
    const state = get();
    set({
      activeRide: null,
      incomingRequest: state.incomingRequest ?? state.pendingRelayOffer,
      pendingRelayOffer: null,
      ...leaving(state, ride.id, ['presentedOfferId']),
    });
  }
  return 'sync';
}

function loseActiveRide({ set }: DispatchAccess): Reading {
  set({ activeRide: null, presentedOfferId: null, pendingRelayOffer: null });
  return 'sync';
}

function updateNextRide(lanes: DispatchAccess, ride: Ride, { isOver, isNobodys }: Standing): Reading {
  const { activeRide } = lanes.get();
  if (isOver || isNobodys) {
    lanes.set({ heldRelayRide: null });
    // Only a driver with a ride under way needs a sync after losing the next one.
    return isDriverActiveStatus(activeRide?.status) ? 'sync' : null;
  }
  // With the active lane free, a next ride that turns from RESERVED to an active status moves up.
  // While another ride is active, only its record is renewed.
  if (!activeRide && isDriverActiveStatus(ride.status)) beginReservation(lanes, ride);
  else lanes.set({ heldRelayRide: ride });
  return null;
}

/** Its pickup is due. The driver may be doing something else. */
function beginReservation(lanes: DispatchAccess, ride: Ride): void {
  setActiveRide(lanes)(ride);
  lanes.set({ foundRideId: ride.id });
}

function takeUnknownRide(lanes: DispatchAccess, ride: Ride, driverId: string | undefined): Reading {
  const { activeRide, heldRelayRide, acceptingRideId } = lanes.get();
  if (!ride.driverId) return null;
  const isRunning = isDriverActiveStatus(ride.status);
  if (ride.scheduledPhase === 'OWNER_LOCKED' && (isRunning || ride.status === 'RESERVED')) {
    // A running ride takes the active lane if that is free. Otherwise the ride goes to the next
    // lane, but never pushes out one that is there. With both lanes full nothing is stored, and
    // the reading asked for below has to settle it.
    if (!activeRide && isRunning) beginReservation(lanes, ride);
    else if (!heldRelayRide) lanes.set({ heldRelayRide: ride, pendingRelayOffer: null });
    return 'reconcile';
  }
  // The service accepts for drivers who wish so. An acceptance of their own settles by itself.
  return isRunning && ride.driverId === driverId && acceptingRideId !== ride.id ? 'restore' : null;
}
