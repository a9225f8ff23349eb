/*
 * Runs the recording of trips and parcels from end to end, on a test device with fake timers and a
 * scripted server. Positions enter through `drive`, as from a screen, or through
 * `takeTravelBatch`, as from the background task. Results are read from the stored state and from
 * the requests that the server received. The queue and the tracking keep their state in module
 * variables, so `startPhone` has to import them anew in each test.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import type { ReceivedRequest } from '@/core/api/scriptedServer';
import type { TravelSample } from './travelSamples';

const START = Date.parse('2027-03-01T08:00:00.000Z');
/**
 * Must equal the key in travelState.ts, which does not export it. If only one of them changes,
 * `waiting()` finds nothing and returns null.
 */
const KEY = '@kivra/ride_travel_v1';
const UPLOAD = 'PATCH /drivers/me/location';
/**
 * Another id is enough for another trip: `isSameTrip` compares id and start, and the start is the
 * same for all trips here.
 */
const aTrip = (id = 'ride-1') => ({ id, startedAt: new Date(START).toISOString(), status: 'ON_RIDE' as const });

beforeEach(() => {
  // Drops the loaded modules, and with them the buffer, the tracked id and the planned tries of
  // the previous test.
  jest.resetModules();
  // The clock starts one minute into the trip, so the first position reads as 60 in the
  // expectations below.
  jest.useFakeTimers({ now: START + 60_000 });
});
afterEach(() => {
  jest.useRealTimers();
});

/** The driver's app, signed in, with both acceptances and the permission. The server confirms whatever it is sent. */
async function startPhone() {
  const { appInfo } = await import('@/platform/appInfo');
  appInfo.applicationId = 'com.kivra.driver.local';
  const { testDevice } = await import('@/platform/testDevice');
  testDevice.set('backgroundLocationPermission', 'granted');
  const { storage } = await import('@/platform/storage');
  const { secureStorage } = await import('@/platform/secureStorage');
  const consent = await import('@/core/session/driverPrivacyAcceptance');
  await consent.acceptDriverPrivacyLocal();
  await consent.acceptDriverBackgroundLocation();
  await secureStorage.set('auth_token', 'token');

  const { scriptServer } = await import('@/core/api/scriptedServer');
  const server = scriptServer({ [UPLOAD]: acknowledge });
  const { setApiAuthToken } = await import('@/core/api/apiToken');
  const { syncRideTravelTracking } = await import('./travelTracking');
  const { submitForegroundTravelFix } = await import('./travelQueue');
  const { isRideTravelTrackingRunning } = await import('./travelUpdates');
  return {
    testDevice,
    secureStorage,
    server,
    setApiAuthToken,
    follow: syncRideTravelTracking,
    isRecording: isRideTravelTrackingRunning,
    /** A screen hands over a position of this moment. Resolves to whether it was stored. */
    async drive(trip = aTrip()) {
      // The time identifies a sample. Two drives without a `pass` between them would merge into
      // one position.
      const sample = { lat: 10.77, lng: 106.7, accuracy: 8, sampledAt: Date.now() };
      // Both handlers are attached before the clock moves, so a failed write becomes false and not
      // an unhandled rejection.
      const isStored = submitForegroundTravelFix(trip, sample).then(
        () => true,
        () => false,
      );
      // `submitForegroundTravelFix` does not wait for the upload, so its promise cannot tell when
      // the request has gone out. Advancing by 0 ms lets that work run.
      await pass(0); // it is sent, too
      return isStored;
    },
    /** Seconds from the trip's start to each position that is still to be sent. Null: no trip is stored. */
    async waiting() {
      // Reads the stored text directly, because `readTravelState` may also set the app's idea of
      // the server's time.
      const state: { pending: TravelSample[] } | null = JSON.parse((await storage.get(KEY)) ?? 'null');
      return state && secondsOf(state.pending);
    },
    /** The same for the positions of each upload. */
    uploads: () => server.requests.map(({ body }) => secondsOf((body as { travelFixes: TravelSample[] }).travelFixes)),
  };
}

const secondsOf = (samples: TravelSample[]) => samples.map(({ sampledAt }) => (sampledAt - START) / 1_000);
/**
 * Confirms up to the last position of the request. This suits trips only: a parcel's body has no
 * `travelFixes`, so the parcel test scripts its own answers.
 */
const acknowledge = ({ body }: ReceivedRequest) => {
  const { travelFixes } = body as { travelFixes: TravelSample[] };
  return { data: { travelTrackingActive: true, travelAcknowledgedAt: travelFixes.at(-1)?.sampledAt } };
};
/**
 * The async variant also lets promise callbacks run between timers. Storing and sending pass
 * through many awaits and would otherwise stand still.
 */
const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);

test('positions that could not be stored are sent with the next one, but never with another trip', async () => {
  const phone = await startPhone();
  phone.testDevice.set('storageReads', 'fail');
  expect(await phone.drive()).toBe(false);
  phone.testDevice.set('storageReads', undefined);
  phone.testDevice.set('storageWrites', 'fail');
  await pass(1_000);
  expect(await phone.drive()).toBe(false);
  phone.testDevice.set('storageWrites', undefined);
  // Now at 61.5 s. The try planned by the failure at 61 s is due only at 63 s, so it is the next
  // position that brings the two waiting ones along.
  await pass(500);
  await phone.drive();
  expect(phone.uploads()).toEqual([[60, 61, 61.5]]);

  phone.testDevice.set('storageWrites', 'fail');
  await pass(1_000);
  await phone.drive();
  phone.testDevice.set('storageWrites', undefined);
  await pass(500);
  // The position of 62.5 s still waits in the buffer under ride-1. `storeTravelSamples` drops it
  // when a sample of another trip arrives, so ride-2 sends only its own.
  await phone.drive(aTrip('ride-2'));
  expect(phone.server.requests.at(-1)?.body).toMatchObject({
    rideId: 'ride-2',
    travelFixes: [{ sampledAt: Date.now() }],
  });
});

test('only positions that the server has are dropped, and a failing server is asked less and less often', async () => {
  const phone = await startPhone();
  // The third answer succeeds but names no time, so it confirms nothing and both positions go out
  // again. The fourth names second 61, which covers 60 and 61.
  phone.server.answer(
    UPLOAD,
    { status: 500 },
    'lost',
    { data: {} },
    { data: { travelAcknowledgedAt: START + 61_000 } },
    acknowledge,
  );
  const startedAt = Date.now();
  await phone.drive();
  await pass(1_000);
  await phone.drive();
  await pass(60_000);
  const seconds = phone.server.requests.map(({ at }) => Math.round((at - startedAt) / 1_000));
  // The position taken at second 1 causes no request of its own. It joins the try at second 2, so
  // only the first upload lacks it.
  expect(seconds).toEqual([0, 2, 6, 16]); // after 2 s, after 4 s, then after the pause that follows an answer
  expect(phone.uploads()).toEqual([[60], [60, 61], [60, 61], [60, 61]]);
  expect(await phone.waiting()).toEqual([]);
});

test.each([
  ['a locked account ends the recording', { status: 403 }, null],
  ['the server can end the recording', { data: { travelTrackingActive: false } }, null],
  ['a server that keeps no history ends the recording', { data: { travelHistoryAvailable: false } }, null],
  ['a failing server does not end the recording', { status: 503 }, [60]],
])('%s', async (_, answer, waiting) => {
  const phone = await startPhone();
  // Recording has to be under way first. Otherwise `isRecording` would be false anyway, and the
  // last check would prove nothing for the answers that end it.
  await phone.follow(aTrip());
  phone.server.answer(UPLOAD, answer);
  await phone.drive();
  expect(await phone.waiting()).toEqual(waiting);
  expect(phone.isRecording('ride-1')).toBe(waiting !== null);
});

test('a refusal of the former token does not end the trip', async () => {
  const phone = await startPhone();
  phone.server.answer(UPLOAD, { status: 401, afterMs: 100 }, acknowledge);
  const drive = phone.drive();
  // The request is now halfway: it left with the former token, and its 401 arrives 50 ms after the
  // new one is set.
  await pass(50);
  phone.setApiAuthToken('renewed');
  await pass(50);
  await drive;
  expect(await phone.waiting()).toEqual([60]);
});

test('at the drop-off the recording stops and the rest is sent at once; the end of the ride removes the queue', async () => {
  const phone = await startPhone();
  expect(await phone.follow(aTrip())).toBe(true);
  await phone.drive();
  await pass(1_000);
  await phone.drive(); // waits for the end of the pause after the first upload
  // `sendRestOfTrip` lifts the upload pause, so position 61 leaves without the clock moving on.
  expect(await phone.follow({ ...aTrip(), status: 'ARRIVED_DROPOFF' } as never)).toBe(false);
  expect(phone.isRecording('ride-1')).toBe(false);
  await pass(0);
  expect(phone.uploads()).toEqual([[60], [61]]);
  // An empty list means that the trip is still stored with nothing left to send. Null, below,
  // means that the trip itself is gone.
  expect(await phone.waiting()).toEqual([]);
  await phone.follow({ ...aTrip(), status: 'COMPLETED' } as never);
  expect(await phone.waiting()).toBeNull();
});

test('a trip outlives a start at which the session could not be read, but not a sign-out', async () => {
  const phone = await startPhone();
  phone.server.answer(UPLOAD, 'lost');
  await phone.drive();
  // With no ride, `follow` stops the updates and then looks for the stored token. While there is
  // one, the trip and its unsent position stay.
  await phone.follow(null);
  expect(await phone.waiting()).toEqual([60]);
  await phone.secureStorage.remove('auth_token');
  await phone.follow(null);
  expect(await phone.waiting()).toBeNull();
});

test('if the storage fails, a running recording goes on, and a new one begins soon after', async () => {
  const phone = await startPhone();
  phone.testDevice.set('storageReads', 'fail');
  expect(await phone.follow(aTrip())).toBe(false);
  phone.testDevice.set('storageReads', undefined);
  // This is the delay after which `followWork` repeats failed work. Nothing else calls `follow`
  // again here.
  await pass(5_000);
  expect(phone.isRecording('ride-1')).toBe(true);
  // A read that hangs has to end as a failure as well. `adoptTrip` reads before it stops or
  // replaces anything, so the running recording is untouched.
  phone.testDevice.set('storageReads', 'hang');
  const answer = phone.follow(aTrip());
  await pass(4_000);
  expect(await answer).toBe(false);
  expect(phone.isRecording('ride-1')).toBe(true);
});

test('a parcel is still reported if the phone fails once to read the consent', async () => {
  await startPhone();
  const { storage } = await import('@/platform/storage');
  const { syncDeliveryTravelTracking } = await import('./deliveryTracking');
  const { isDeliveryTrackingRunning } = await import('./travelUpdates');
  await syncDeliveryTravelTracking({ deliveryRunId: 'run-1' });
  // The real function is taken before the spy replaces it. Otherwise the mock would call itself
  // for the keys it lets through.
  const { get } = storage;
  const reading = jest.spyOn(storage, 'get');
  reading.mockImplementation((key) => (key.startsWith('driver_') ? Promise.reject(new Error('busy')) : get(key)));
  await syncDeliveryTravelTracking({ deliveryRunId: 'run-1' });
  expect(isDeliveryTrackingRunning('run-1')).toBe(true);
});

test('without the permission nothing is recorded in the background, but positions of the open app count', async () => {
  const phone = await startPhone();
  phone.testDevice.set('backgroundLocationPermission', 'denied');
  // `record` adopts the trip before it checks the permission, and a refusal stops only the phone's
  // own updates. The trip stays stored and can take positions from the screen.
  expect(await phone.follow(aTrip())).toBe(false);
  await phone.drive();
  expect(phone.uploads()).toEqual([[60]]);
});

test('if the driver switches precise positions off during a trip, approximate ones are not recorded', async () => {
  const phone = await startPhone();
  expect(await phone.follow(aTrip())).toBe(true);
  phone.testDevice.set('approximateLocation', true);
  const { takeTravelBatch } = await import('./travelBatch');
  // An accuracy of 2,000 m is within `WORST_ACCURACY_M`, so `mergeTravelSamples` would keep this
  // position. It has to be turned away because the phone gives only approximate ones.
  const coords = { latitude: 10.77, longitude: 106.7, accuracy: 2_000 };
  await takeTravelBatch({ data: { locations: [{ coords, timestamp: Date.now() }] }, error: null });
  expect([phone.uploads(), await phone.waiting()]).toEqual([[], []]); // the app has not been in front since
  expect([await phone.follow(aTrip()), phone.isRecording('ride-1')]).toEqual([false, false]);
});

test('a recording whose service Android has ended gets it back whenever the driver is in the app', async () => {
  const phone = await startPhone();
  const { syncDeliveryTravelTracking } = await import('./deliveryTracking');
  // `follow` returns true whether it starts the updates again or just leaves them running. Only
  // this count tells the two apart.
  const starts = () => phone.testDevice.records('backgroundUpdates').length;
  for (const follow of [() => phone.follow(aTrip()), () => syncDeliveryTravelTracking({ deliveryRunId: 'run-1' })]) {
    await follow();
    const before = starts();
    expect([await follow(), starts()]).toEqual([true, before + 1]);
    phone.testDevice.set('locationServices', false); // another start would end the reports
    expect([await follow(), starts()]).toEqual([true, before + 1]);
    phone.testDevice.set('locationServices', true);
    phone.testDevice.set('appState', 'background'); // no start is possible
    expect([await follow(), starts()]).toEqual([true, before + 1]);
    phone.testDevice.set('appState', 'active');
    // Ends the ride and removes its stored trip, so that the parcel's round begins with nothing
    // recorded.
    await phone.follow({ ...aTrip(), status: 'COMPLETED' } as never);
  }
});

test('for a parcel, the server gets the present position until it wants no more', async () => {
  const phone = await startPhone();
  const { syncDeliveryTravelTracking } = await import('./deliveryTracking');
  const { takeTravelBatch } = await import('./travelBatch');
  const { isDeliveryTrackingRunning } = await import('./travelUpdates');
  const measure = (...secondsAgo: number[]) => {
    const coords = { latitude: 10.77, longitude: 106.7, accuracy: 8 };
    const locations = secondsAgo.map((seconds) => ({ coords, timestamp: Date.now() - seconds * 1_000 }));
    return takeTravelBatch({ data: { locations }, error: null });
  };

  expect(await syncDeliveryTravelTracking({ deliveryRunId: 'run-1' })).toBe(true);
  expect([phone.isRecording('ride-1'), isDeliveryTrackingRunning('run-1')]).toEqual([false, true]);
  // The two flags disagree on purpose: `travelTrackingActive: false` ends a trip, but must not end
  // the recording of a parcel.
  phone.server.answer(UPLOAD, { data: { deliveryTrackingActive: true, travelTrackingActive: false } });
  // Now at second 80, so the oldest position below, from second 65, is still later than the start
  // of the recording at 60.
  await pass(20_000);
  await measure(15, 10, 5);
  // Of the three positions only the newest is sent, as plain fields. The whole body is compared,
  // so a `travelFixes` list would fail here.
  expect(phone.server.requests.at(-1)?.body).toEqual({
    ...{ lat: 10.77, lng: 106.7, accuracy: 8, sampledAt: Date.now() - 5_000 },
    ...{ deliveryRunId: 'run-1', shareWithRider: true },
  });
  expect(await phone.waiting()).toEqual([]);

  phone.server.answer(UPLOAD, { data: { deliveryTrackingActive: false } });
  await pass(20_000);
  await measure(0);
  expect([isDeliveryTrackingRunning('run-1'), await phone.waiting()]).toEqual([false, null]);
});

test('a parcel is not recorded before the server has all positions of a trip that the app has lost sight of', async () => {
  const phone = await startPhone();
  const { syncDeliveryTravelTracking } = await import('./deliveryTracking');
  const { isDeliveryTrackingRunning } = await import('./travelUpdates');
  const parcel = { deliveryRunId: 'run-1' };
  phone.server.answer(UPLOAD, 'lost');
  await phone.follow(aTrip());
  await phone.drive();
  expect(await syncDeliveryTravelTracking(parcel)).toBe(false);
  // One key holds the stored state, so a parcel that took over now would overwrite position 60
  // before the server has it.
  expect([phone.isRecording('ride-1'), await phone.waiting()]).toEqual([true, [60]]);
  await syncDeliveryTravelTracking(null); // the ride is found
  expect(await phone.follow(aTrip())).toBe(true);
  expect(await phone.waiting()).toEqual([60]);

  await phone.follow({ ...aTrip(), status: 'ARRIVED_DROPOFF' } as never);
  await syncDeliveryTravelTracking(parcel); // the ride was paid at once
  expect(await phone.waiting()).toEqual([60]);
  phone.server.answer(UPLOAD, acknowledge);
  // The test does not ask for the parcel again. Time alone has to bring both the repeated upload
  // of position 60 and, once nothing is pending, the start of the parcel's recording.
  await pass(70_000);
  expect(phone.uploads().at(-1)).toEqual([60]);
  expect(isDeliveryTrackingRunning('run-1')).toBe(true);
});
