import { followSocket } from '@/core/api/followSocket';
import { onAppState } from '@/platform/appState';
import { resolveWithin } from '@/platform/resolveWithin';
import { tellRiderOfTransition } from '../live/rideTransitionNotices';
import { readPosition, readRide } from '../record/readRide';
import type { Ride } from '../record/ride';
import { isDriverActiveStatus, isOpenRideStatus } from '../record/rideStatus';
import { endPendingBooking } from './bookRide';
import { driverLocationPatch, driverMapLocation, resetDriverHeading } from './driverMapPosition';
import { leaveRide } from './leaveRide';
import { refreshActive, restoreOpenRide } from './openRide';
import { isOlderRecord } from './recordOrder';
import { givesWay, takesPlaceOf } from './rideAtHand';
import { bookingAttempts, type RideStoreAccess, raiseNewsRevision } from './rideState';
import { turnMs } from './rideStatusRecovery';
import { settleBookingAtOnce } from './settleBooking';
import { withKnownPlaces } from './withKnownPlaces';

let stopListening: (() => void) | null = null;

/** Keeps the ride at hand current until `unsubscribeRealtime`, across reconnections and new sockets. */
export const subscribeRealtime = (store: RideStoreAccess) => (): void => {
  if (store.get().subscribed) return;
  store.set({ subscribed: true });
  const onRide = (event: unknown) => {
    const ride = readRide(event); // none: something has changed, and the event does not tell what
    if (ride && ride.id === store.get().activeRide?.id) return takeRecord(store)(ride);
    raiseNewsRevision();
    if (!ride) void refreshActive(store)();
    if (!ride || takesPlaceOf(store.get().activeRide, ride)) void findAnnouncedRide(store, ride);
  };
  const onPosition = (event: unknown) => takeDriverPosition(store, event);

  let catchingUp: ReturnType<typeof setTimeout> | undefined;
  const catchUp = () => {
    raiseNewsRevision(); // at the first connection, too: the ride may have changed since it was asked for
    clearTimeout(catchingUp);
    catchingUp = setTimeout(() => void findUnknownRide(store), turnMs());
  };
  const stops = [
    followSocket({ 'ride:updated': onRide, 'ride:driverLocation': onPosition }, catchUp),
    onAppState((state) => state === 'active' && void findUnknownRide(store)),
  ];
  stopListening = () => {
    clearTimeout(catchingUp);
    for (const stop of stops) stop();
  };
};

export const unsubscribeRealtime = (store: RideStoreAccess) => (): void => {
  stopListening?.();
  stopListening = null;
  store.set({ subscribed: false });
};

/** So long another ride, whose driver may be on the way, waits for what has become of the reservation. */
const LAST_WORD_MS = 2_000;

/** A booking may become a ride after the app looked for one, or on another phone, and a reservation may become due. */
export async function findUnknownRide(store: RideStoreAccess): Promise<void> {
  const isPlaceFree = () => givesWay(store.get().activeRide);
  if (isPlaceFree()) await settleBookingAtOnce(store);
  if (!isPlaceFree()) return;
  // The rider hears that the reservation was cancelled, before another ride takes its place.
  if (isOpenRideStatus(store.get().activeRide?.status)) await resolveWithin(refreshActive(store)(), LAST_WORD_MS, null);
  if (isPlaceFree()) await restoreOpenRide(store)({ preserveBookingDraft: true });
}

async function findAnnouncedRide(store: RideStoreAccess, ride: Ride | null): Promise<void> {
  const hasDriver = ride !== null && isDriverActiveStatus(ride.status);
  if (hasDriver && bookingAttempts.mayHaveMade(ride)) await endPendingBooking();
  await findUnknownRide(store);
  // The first look may have failed.
  if (!store.get().activeRide) await findUnknownRide(store);
}

/** Takes a newer record of the ride at hand, from the socket or from a screen that has read or changed it. */
export const takeRecord =
  (store: RideStoreAccess) =>
  (ride: Ride): void => {
    const { activeRide, cancelling } = store.get();
    if (activeRide?.id !== ride.id || isOlderRecord(ride, activeRide)) return;

    tellRiderOfTransition(activeRide, ride);
    if (!isDriverActiveStatus(ride.status)) resetDriverHeading();
    if (ride.status === 'CANCELLED') leaveRide(store, ride, { riderRequested: cancelling });
    else store.set({ activeRide: withKnownPlaces(ride, activeRide), ...driverLocationPatch(ride) });
  };

function takeDriverPosition({ get, set }: RideStoreAccess, event: unknown): void {
  const { activeRide } = get();
  const position = readPosition(event);
  const { rideId } = (event ?? {}) as { rideId?: unknown };
  if (!position || !activeRide || activeRide.id !== rideId || !isDriverActiveStatus(activeRide.status)) return;
  const driverLocation = driverMapLocation(activeRide.id, position, 'event');
  if (driverLocation) set({ driverLocation });
}
