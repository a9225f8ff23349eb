// The rider sees the true state of a ride, even if events get lost or come late.
import { until } from '@/core/api/until';
import type { Ride } from '@/rides/record/ride';
import { reportDriverPosition } from './positions.ts';
import { findRide } from './ride.ts';
import { AIRPORT, serviceForPhones } from './testPhones.ts';

const RIDES = 200;
/**
 * A target from which the moves per step follow. The first story has 6 steps, so 56 / 6 is rounded
 * up to 10 moves after each of the 5 steps that leave the ride running: 50 moves and 6 steps make
 * 56 events. Shorter stories that end early stay below it.
 */
const EVENTS_PER_RIDE = 56;

const isRunning = ({ status }: Ride) => ['ACCEPTED', 'ARRIVED', 'ON_RIDE', 'ARRIVED_DROPOFF'].includes(status);
const driver = (step: string) => ({ as: 'driver', step });
const TO_THE_AIRPORT = [driver('accept'), driver('arrive'), driver('start')];
const PAYMENT = [driver('dropoff'), driver('publishPayment'), driver('complete')];
/**
 * Taken in turn, so each is played 50 times in 200 rides. The first three end with a completed
 * ride, the last with a cancelled one, for which the app must show no ride at all.
 */
const STORIES = [
  [...TO_THE_AIRPORT, ...PAYMENT],
  [driver('accept'), driver('arrive'), driver('cancel'), ...TO_THE_AIRPORT, ...PAYMENT],
  [...TO_THE_AIRPORT, { as: 'rider', step: 'changeDropoff', ...AIRPORT, lat: 10.8, address: 'Công viên' }, ...PAYMENT],
  [driver('accept'), driver('cancel'), driver('accept'), { as: 'operator', step: 'cancel' }],
];

/**
 * Does nothing until `riderOnline` replaces it, so the cleanup also works if the test fails before
 * that.
 */
let leave = () => {};
const service = serviceForPhones();

afterEach(() => leave());

/** A signed-in rider whose app follows the ride. */
async function riderOnline() {
  const { book, token, useRideStore } = await service.phoneOf('rider', '0901234567');
  const { connectSocket } = await import('@/core/api/connectSocket');
  const { disconnectSocket, forceReconnect } = await import('@/core/api/socket');
  const { testDevice } = await import('@/platform/testDevice');
  const { startRideStatusRecovery } = await import('@/rides/store/rideStatusRecovery');
  const { refreshActive, subscribeRealtime } = useRideStore.getState();
  const socket = connectSocket(token());
  const connected = () => until(() => socket.connected);

  subscribeRealtime();
  let stopRecovery = () => {};
  useRideStore.subscribe(({ activeRide }, { activeRide: before }) => {
    // Recovery depends on the ride and its status only. Without this line, each other change of
    // the store would stop it and start it anew.
    if (activeRide?.id === before?.id && activeRide?.status === before?.status) return;
    stopRecovery();
    stopRecovery =
      activeRide && activeRide.status !== 'COMPLETED'
        ? startRideStatusRecovery(activeRide.status, refreshActive)
        : () => {};
  });
  leave = () => {
    stopRecovery();
    disconnectSocket();
  };
  await connected();
  return {
    book,
    useRideStore,
    /** Leaves the app for a moment. */
    lookAway() {
      // Both changes are needed: the app has to leave the foreground before it can come back to
      // it.
      testDevice.set('appState', 'background');
      testDevice.set('appState', 'active');
    },
    async reconnect() {
      socket.disconnect();
      forceReconnect();
      await connected();
    },
  };
}

let observedAtMs = 0;

/** Passes the driver's next position to the service without a request, because 10,000 requests would take too long. */
async function driveTo(rideId: string, lat: number) {
  const ride = findRide(rideId);
  // Keeps the times strictly rising, also across rides. Two positions within one millisecond get t
  // and t + 1, so neither looks as old as the other.
  observedAtMs = Math.max(observedAtMs + 1, Date.now());
  if (ride) reportDriverPosition(ride, { lat, lng: 106.7, observedAt: new Date(observedAtMs).toISOString() });
  await new Promise(setImmediate); // events arrive between the positions
}

/** The ride without the fields that change without an event. */
const stateOf = (ride: Ride) =>
  JSON.stringify({ ...ride, waitingServerNow: null, driver: ride.driver && { ...ride.driver, currentLocation: null } });

// The driver's place is left out here, and `isShown` compares it through `driverLocation` instead.
test('200 rides with 10,000 events on a bad connection: the app may be late, but never shows an older state again', async () => {
  const { book, useRideStore, reconnect, lookAway } = await riderOnline();
  jest.spyOn(Math, 'random').mockReturnValue(0); // without the random delay by which phones spread their reconnections
  const events = { drop: 0.2, double: 0.1, late: 0.1 };
  // Set only after the rider is signed in and connected, so that the start is not disturbed.
  await service.send('PUT', '/__local/weather', { seed: 'events', events, slowMs: 5 });

  let eventCount = 0;
  for (let count = 0; count < RIDES; count++) {
    const shown: Ride[] = [];
    const stopWatching = useRideStore.subscribe(({ activeRide }, before) => {
      // Collects each new ride object that the store shows, even if its content is the same. Times
      // without a ride are skipped.
      if (activeRide && activeRide !== before.activeRide) shown.push(activeRide);
    });
    let ride = (await book(`Chuyến ${count}`)) as Ride;
    let lat = 10.7;
    // The true states in the order in which the service had them, beginning with the booked ride.
    // Their positions in this list are what the check at the end compares.
    const states = [stateOf(ride)];
    const play = async (step: object) => {
      const { status, body } = await service.send('POST', `/__local/rides/${ride.id}/play`, step);
      expect(status).toBe(200);
      eventCount += 1;
      // The answer to the step is the truth against which the app is measured from now on.
      ride = body;
    };
    // A ride that is not running needs no matching position, since `driveTo` is called only for
    // running ones.
    const isShown = () => {
      const { activeRide, driverLocation } = useRideStore.getState();
      if (ride.status === 'CANCELLED') return activeRide === null;
      return activeRide && stateOf(activeRide) === stateOf(ride) && (!isRunning(ride) || driverLocation?.lat === lat);
    };

    const story = STORIES[count % STORIES.length];
    for (const [index, step] of story.entries()) {
      await play(step);
      states.push(stateOf(ride));
      // Uses the status after the step, so no positions follow a step that ends or releases the
      // ride.
      const moves = isRunning(ride) ? Math.ceil(EVENTS_PER_RIDE / story.length) : 0;
      for (let move = 0; move < moves; move++) {
        lat += 0.001;
        await driveTo(ride.id, lat);
        eventCount += 1;
      }
      if (index % 2 === 0) lookAway(); // the app reads the ride, perhaps before older events arrive
      // In a story of six steps this is after the fourth and the last step. Between them the app
      // may lag behind; here it must catch up, whatever events were lost.
      if (index % 4 === 3 || index === story.length - 1) {
        await reconnect();
        await until(isShown);
      }
    }
    // Must come before `clear`, so that the emptying of the store is not watched.
    stopWatching();
    useRideStore.getState().clear();

    const order = shown.map((state) => states.indexOf(stateOf(state)));
    // An index of -1 would be a state that the service never had, such as a mix of an old and a
    // new one.
    expect(order).not.toContain(-1);
    // Skipped and repeated states are fine: [0, 2, 2, 5] passes. [0, 2, 1] fails, because the app
    // went back.
    expect(order).toEqual(order.toSorted((a, b) => a - b));
  }
  // Guards the test itself: with fewer steps or moves it would no longer prove what its name says.
  expect(eventCount).toBeGreaterThan(10_000);
}, 120_000);
