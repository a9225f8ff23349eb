import { followSocket } from '@/core/api/followSocket';
import { onAppState } from '@/platform/appState';
import { readPosition, readRide } from '../record/readRide';
import { isDriverActiveStatus } from '../record/rideStatus';
import { isRideUnderWay } from './currentRide';
import { driverMapLocation } from './driverMapPosition';
import { lookForRideAgain } from './openRide';
import { nextMoment, type RideStoreAccess } from './rideState';
import { randomDelayMs } from './rideStatusRecovery';
import { takeRecord } from './takeRecord';

let stopListening: (() => void) | null = null;

/**
 * Keeps the current ride up to date with events, until `unsubscribeRealtime`. Survives reconnections and new sockets.
 */
export const subscribeRealtime = (store: RideStoreAccess) => (): void => {
  if (store.get().subscribed) return;
  store.set({ subscribed: true });

  const onRide = (event: unknown) => {
    const ride = readRide(event); // null if the event does not say what has changed
    if (ride && ride.id === store.get().activeRide?.id) takeRecord(store)(ride);
    else lookForRideAgain(store);
  };
  const onPosition = (event: unknown) => takeDriverPosition(store, event);

  /** Not needed for a ride under way: `useRideStatusRecovery` reads it. */
  const lookForRide = () => {
    if (!isRideUnderWay(store.get().activeRide)) lookForRideAgain(store);
  };
  let delay: ReturnType<typeof setTimeout> | undefined;
  const onConnect = () => {
    nextMoment(); // events sent while the phone was offline are lost
    clearTimeout(delay);
    delay = setTimeout(lookForRide, randomDelayMs());
  };
  const stops = [
    followSocket({ 'ride:updated': onRide, 'ride:driverLocation': onPosition }, onConnect),
    onAppState((state) => state === 'active' && lookForRide()),
  ];
  stopListening = () => {
    clearTimeout(delay);
    for (const stop of stops) stop();
  };
};

export const unsubscribeRealtime = (store: RideStoreAccess) => (): void => {
  stopListening?.();
  stopListening = null;
  store.set({ subscribed: false });
};

function takeDriverPosition({ get, set }: RideStoreAccess, event: unknown): void {
  const { activeRide } = get();
  const position = readPosition(event);
  const { rideId } = (event ?? {}) as { rideId?: unknown };
  if (!position || !activeRide || activeRide.id !== rideId || !isDriverActiveStatus(activeRide.status)) return;
  const driverLocation = driverMapLocation(activeRide.id, position, 'event');
  if (driverLocation) set({ driverLocation });
}
