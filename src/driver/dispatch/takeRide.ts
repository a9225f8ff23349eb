import { useAuthStore } from '@/core/session/authStore';
import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { driverHomeSchedules } from '@/rides/schedule/tripTexts';
import { isOlderRecord, isOver } from '@/rides/store/recordOrder';
import { endRide, keepReservation, setActiveRide } from './activeRide';
import { tellOfCancellation } from './cancellationNotice';
import type { Change, DispatchAccess, DispatchState } from './dispatchState';

/** What may have changed with the ride, and is to be read again. */
type Outdated = 'offers' | 'activeRide' | 'allRides' | null;

/** What an event or a reading says of a single ride comes in here. An older record changes nothing. */
export function takeRide(store: DispatchAccess, ride: Ride): Outdated {
  const state = store.get();
  const known = [state.activeRide, state.heldRelayRide].find((own) => own?.id === ride.id);
  if (known && isOlderRecord(ride, known)) return null;
  tellOfCancellation(state, ride);
  const { change, outdated } = afterRecord(state, ride, useAuthStore.getState().profile?.id);
  store.set(change);
  return outdated;
}

interface AfterRecord {
  change: Change;
  outdated: Outdated;
}

function afterRecord(state: DispatchState, ride: Ride, driverId: string | undefined): AfterRecord {
  const { activeRide, heldRelayRide } = state;
  const isOwn = [activeRide?.id, heldRelayRide?.id].includes(ride.id);
  const isGivenUp = !ride.driverId && (ride.status === 'RESERVED' || (ride.status === 'SEARCHING' && isOwn));
  if (isOver(ride) || isGivenUp) {
    return { change: endRide(state, ride.id, ride.status), outdated: isOwn ? 'offers' : null };
  }
  if (ride.status === 'RESERVED' && ride.scheduledPhase === 'OWNER_HELD') {
    return { change: keepReservation(state, ride), outdated: null };
  }
  const { change, outdated } = isOwn ? afterOwnRide(state, ride) : afterOtherRide(state, ride, driverId);
  return { change: { ...schedulesWith(state, ride), ...change }, outdated };
}

/** A locked reservation is listed as long as its pickup is ahead. */
function schedulesWith({ homeScheduledRides }: DispatchState, ride: Ride): Change {
  const others = homeScheduledRides.filter(({ id }) => id !== ride.id);
  const isListed = ride.status === 'RESERVED' || others.length < homeScheduledRides.length;
  return isListed ? { homeScheduledRides: driverHomeSchedules([...others, ride]) } : {};
}

function afterOwnRide(state: DispatchState, ride: Ride): AfterRecord {
  if (state.activeRide?.id === ride.id) return { change: { activeRide: ride }, outdated: null };
  const begins = !state.activeRide && isDriverActiveStatus(ride.status);
  return { change: begins ? beginUnseen(state, ride) : { heldRelayRide: ride }, outdated: null };
}

/** The pickup of a reservation is due. The driver may be doing something else: the home opens it. */
const beginUnseen = (state: DispatchState, ride: Ride): Change => ({
  ...setActiveRide(state, ride),
  foundRideId: ride.id,
});

function afterOtherRide(state: DispatchState, ride: Ride, driverId: string | undefined): AfterRecord {
  const isRunning = isDriverActiveStatus(ride.status);
  if (ride.driverId && ride.scheduledPhase === 'OWNER_LOCKED' && (isRunning || ride.status === 'RESERVED')) {
    const hold = state.heldRelayRide ? {} : { heldRelayRide: ride, pendingRelayOffer: null };
    return { change: !state.activeRide && isRunning ? beginUnseen(state, ride) : hold, outdated: 'activeRide' };
  }
  // The service accepts for drivers who wish so. An acceptance of their own settles by itself.
  const isGiven = isRunning && ride.driverId === driverId && state.acceptingRideId !== ride.id;
  return { change: {}, outdated: isGiven ? 'allRides' : null };
}
