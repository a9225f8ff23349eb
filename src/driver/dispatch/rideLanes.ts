import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { driverHomeSchedules } from '@/rides/schedule/tripTexts';
import { type DispatchAccess, leaving, without } from './dispatchState';

/** Makes a ride the driver's active one, or their next one while a rider is on board; null: they have none. */
export const setActiveRide =
  ({ get, set }: DispatchAccess) =>
  (ride: Ride | null): void => {
    const state = get();
    if (!ride) {
      set({ activeRide: null, presentedOfferId: null, incomingRequest: null, pendingRelayOffer: null });
      return;
    }
    const offerCache = without(state.offerCache, ride.id);
    if (followsActiveRide(ride, state.activeRide)) {
      set({ offerCache, heldRelayRide: ride, pendingRelayOffer: null });
      return;
    }
    const isUpdate = state.activeRide?.id === ride.id; // leaves the offer that came during the ride
    set({
      offerCache,
      ...leaving(state, ride.id, ['heldRelayRide', 'pendingRelayOffer']),
      ...(!isUpdate && { pendingRelayOffer: null }),
      activeRide: ride,
      incomingRequest: null,
      presentedOfferId: ride.id,
    });
  };

function followsActiveRide(ride: Ride, activeRide: Ride | null): boolean {
  if (!activeRide || activeRide.id === ride.id) return false;
  const hasRiderOnBoard = activeRide.status === 'ON_RIDE' || activeRide.status === 'ARRIVED_DROPOFF';
  return hasRiderOnBoard && (ride.status === 'ACCEPTED' || ride.scheduledPhase === 'OWNER_LOCKED');
}

/** Takes the next ride out of the store. */
export const releaseHeldRelayRide =
  ({ get, set }: DispatchAccess) =>
  (): Ride | null => {
    const { heldRelayRide } = get();
    if (heldRelayRide) set({ heldRelayRide: null });
    return heldRelayRide;
  };

/** After the end of the active ride: the next one takes its place. Answers the ride that is under way then. */
export const promoteHeldRelayAfterComplete =
  ({ get, set }: DispatchAccess) =>
  (endedId: string): Ride | null => {
    const { activeRide, heldRelayRide: next, offerCache } = get();
    if (!next) return activeRide?.id !== endedId && isDriverActiveStatus(activeRide?.status) ? activeRide : null;
    if (next.id === endedId || activeRide?.id !== endedId) return null;

    if (isDriverActiveStatus(next.status)) {
      set({
        activeRide: next,
        heldRelayRide: null,
        incomingRequest: null,
        offerCache: without(offerCache, next.id),
        presentedOfferId: next.id,
      });
      return next;
    }
    const isAhead = next.status === 'RESERVED' && next.scheduledPhase === 'OWNER_LOCKED';
    if (isAhead) set({ activeRide: null, presentedOfferId: null, pendingRelayOffer: null });
    else set({ heldRelayRide: null });
    return null;
  };

/** After a cancelled ride no page leads on to the next one: the home opens it. */
export function promoteAfterCancellation(store: DispatchAccess, cancelledId: string): Ride | null {
  const next = promoteHeldRelayAfterComplete(store)(cancelledId);
  if (next) store.set({ foundRideId: next.id });
  return next;
}

/** Takes a cancelled ride out of every place. */
export const releaseCancelledRide =
  (store: DispatchAccess) =>
  (rideId: string): void => {
    if (store.get().activeRide?.id === rideId) promoteAfterCancellation(store, rideId);
    const state = store.get();
    store.set({
      offerCache: without(state.offerCache, rideId),
      homeScheduledRides: state.homeScheduledRides.filter(({ id }) => id !== rideId),
      ...leaving(state, rideId, [
        'activeRide',
        'heldRelayRide',
        'incomingRequest',
        'pendingRelayOffer',
        'presentedOfferId',
      ]),
    });
  };

/** The driver has taken an invitation: the ride is theirs, and its pickup is still ahead. */
export const keepReservation =
  ({ get, set }: DispatchAccess) =>
  (ride: Ride): void => {
    const state = get();
    const others = state.homeScheduledRides.filter(({ id }) => id !== ride.id);
    set({
      offerCache: { ...state.offerCache, [ride.id]: ride },
      homeScheduledRides: driverHomeSchedules([...others, ride]),
      ...leaving(state, ride.id, ['incomingRequest']),
    });
  };
