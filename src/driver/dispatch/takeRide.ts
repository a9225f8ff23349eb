import { useAuthStore } from '@/core/session/authStore';
import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { driverHomeSchedules } from '@/rides/schedule/tripTexts';
import { isOlderRecord, isOver } from '@/rides/store/recordOrder';
import { endRide, keepReservation, setActiveRide } from './activeRide';
import { tellOfCancellation } from './cancellationNotice';
import type { Change, DispatchAccess, DispatchState } from './dispatchState';

/** What has to be read again because the ride has changed. */
type Outdated = 'offers' | 'activeRide' | 'allRides' | null;

/** Every record of a single ride comes in here, from events and answers. Outdated ones change nothing. */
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
  return { change: begins ? beginAndLetHomeOpen(state, ride) : { heldRelayRide: ride }, outdated: null };
}

/** A reservation has fallen due. The driver may be on any screen, so the home opens the ride. */
const beginAndLetHomeOpen = (state: DispatchState, ride: Ride): Change => ({
  ...setActiveRide(state, ride),
  foundRideId: ride.id,
});

function afterOtherRide(state: DispatchState, ride: Ride, driverId: string | undefined): AfterRecord {
  const isRunning = isDriverActiveStatus(ride.status);
  if (ride.driverId && ride.scheduledPhase === 'OWNER_LOCKED' && (isRunning || ride.status === 'RESERVED')) {
    const hold = state.heldRelayRide ? {} : { heldRelayRide: ride, pendingRelayOffer: null };
    return { change: !state.activeRide && isRunning ? beginAndLetHomeOpen(state, ride) : hold, outdated: 'activeRide' };
  }
  // The service may have accepted the ride for the driver. If they are accepting it themselves, that call handles it.
  const isGiven = isRunning && ride.driverId === driverId && state.acceptingRideId !== ride.id;
  return { change: {}, outdated: isGiven ? 'allRides' : null };
}
