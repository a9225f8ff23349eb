import type { Ride, RideStatus } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { driverHomeSchedules } from '@/rides/schedule/tripTexts';
import { type Change, type DispatchState, without, withoutRide } from './dispatchState';

/** Makes this the active ride, or the next one if another rider is on board. Null: the driver has no ride. */
export function setActiveRide(state: DispatchState, ride: Ride | null): Change {
  if (!ride) return { activeRide: null, presentedOfferId: null, incomingRequest: null, pendingRelayOffer: null };
  const offerCache = without(state.offerCache, ride.id);
  if (followsActiveRide(ride, state.activeRide)) return { offerCache, heldRelayRide: ride, pendingRelayOffer: null };
  const isUpdate = state.activeRide?.id === ride.id; // an update of the active ride keeps the offer that came during it
  return {
    offerCache,
    ...withoutRide(state, ride.id, ['heldRelayRide', 'pendingRelayOffer']),
    ...(!isUpdate && { pendingRelayOffer: null }),
    activeRide: ride,
    incomingRequest: null,
    presentedOfferId: ride.id,
  };
}

function followsActiveRide(ride: Ride, activeRide: Ride | null): boolean {
  if (!activeRide || activeRide.id === ride.id) return false;
  const hasRiderOnBoard = activeRide.status === 'ON_RIDE' || activeRide.status === 'ARRIVED_DROPOFF';
  return hasRiderOnBoard && (ride.status === 'ACCEPTED' || ride.scheduledPhase === 'OWNER_LOCKED');
}

/** When the active ride has ended, the next one takes its place. `underWay`: the active ride after that. */
export function promoteNextRide(state: DispatchState, endedId: string): { change: Change; underWay: Ride | null } {
  const { activeRide, heldRelayRide: next, offerCache } = state;
  if (!next) {
    const hasOther = activeRide?.id !== endedId && isDriverActiveStatus(activeRide?.status);
    return { change: {}, underWay: hasOther ? activeRide : null };
  }
  if (next.id === endedId || activeRide?.id !== endedId) return { change: {}, underWay: null };

  if (isDriverActiveStatus(next.status)) {
    const change = {
      activeRide: next,
      heldRelayRide: null,
      incomingRequest: null,
      offerCache: without(offerCache, next.id),
      presentedOfferId: next.id,
    };
    return { change, underWay: next };
  }
  const isAhead = next.status === 'RESERVED' && next.scheduledPhase === 'OWNER_LOCKED';
  const change = isAhead
    ? { activeRide: null, presentedOfferId: null, pendingRelayOffer: null }
    : { heldRelayRide: null };
  return { change, underWay: null };
}

/**
 * The ride is over, or no longer the driver's: removes it everywhere and starts the next one. After a completed ride,
 * its page leads on to the next ride; otherwise the home opens it.
 */
export function endRide(before: DispatchState, rideId: string, status?: RideStatus): Change {
  const endsActive = before.activeRide?.id === rideId;
  const { change, underWay } = endsActive ? promoteNextRide(before, rideId) : { change: {}, underWay: null };
  const state = { ...before, ...change };
  return {
    ...change,
    ...(underWay && status !== 'COMPLETED' && { foundRideId: underWay.id }),
    ...(endsActive && !underWay && offerAfterRide(before)),
    offerCache: without(state.offerCache, rideId),
    homeScheduledRides: state.homeScheduledRides.filter(({ id }) => id !== rideId),
    ...withoutRide(state, rideId, [
      'activeRide',
      'heldRelayRide',
      'incomingRequest',
      'pendingRelayOffer',
      'presentedOfferId',
    ]),
  };
}

/** After the ride, the offer that came during it opens by itself. */
const offerAfterRide = ({ incomingRequest, pendingRelayOffer }: DispatchState): Change => ({
  incomingRequest: incomingRequest ?? pendingRelayOffer,
  pendingRelayOffer: null,
});

/** The driver has taken an invitation: the ride is theirs, and its pickup is still ahead. */
export function keepReservation(state: DispatchState, ride: Ride): Change {
  const others = state.homeScheduledRides.filter(({ id }) => id !== ride.id);
  return {
    offerCache: { ...state.offerCache, [ride.id]: ride },
    homeScheduledRides: driverHomeSchedules([...others, ride]),
    ...withoutRide(state, ride.id, ['incomingRequest', 'presentedOfferId']),
  };
}
