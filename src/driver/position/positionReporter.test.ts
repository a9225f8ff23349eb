/*
 * Runs the reporter against a scripted server under fake timers, and checks which positions become
 * requests, what these carry and what the listeners are told. Positions are mostly pushed by hand,
 * because the simulated phone finds none until a test gives it one. The ride comes from the driver
 * store, and `setTracked` says what the phone records by itself. Such state lives outside the
 * reporter, so each test has to leave it as the next one expects it.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { apiClient } from '@/core/api/apiClient';
import { type ReceivedRequest, scriptServer } from '@/core/api/scriptedServer';
import { hooks } from '@/core/hooks';
import { rememberFix } from '@/maps/location/lastKnownLocation';
import { appInfo } from '@/platform/appInfo';
import { testDevice } from '@/platform/testDevice';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { useDriverStore } from '../dispatch/driverStore';
import { createPositionReporter } from './positionReporter';
import { setTracked } from './travelUpdates';

const REPORT = 'PATCH /drivers/me/location';
const HOME = { lat: 10.7725, lng: 106.698 };
const METRE = 1 / 111_300; // of latitude, in degrees

const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);
const fixAt = (northM: number) => ({
  lat: HOME.lat + northM * METRE,
  lng: HOME.lng,
  accuracy: 5,
  sampledAt: Date.now(),
});
const drive = (ride: Partial<Ride> | null) => useDriverStore.setState({ activeRide: ride && aRide(ride) });

/**
 * An HTTP date has whole seconds only, so a server time learned from it can be almost a second
 * off.
 */
const dated = (at: number) => ({ headers: { date: new Date(at).toUTCString() } });

/**
 * Does nothing at first, so that the cleanup can call it even if no reporter was started.
 */
let stop = () => {};
const told: string[] = [];

/** A reporter on a phone that finds no position by itself. */
function startReporter() {
  const reporter = createPositionReporter({
    onAvailability: (isAvailable) => told.push(isAvailable ? 'available' : 'unavailable'),
    onFix: () => told.push('fix'),
  });
  // Starting also forces a search for a position at once.
  stop = reporter.start();
  return reporter;
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  testDevice.set('locationPermission', 'granted');
  testDevice.set('position', 'fail');
  told.length = 0;
  drive(null);
});
afterEach(async () => {
  stop();
  // This has to run before the real timers return, because the remembered position ages by the
  // fake clock.
  await later(60_000); // until the position of this test has expired
  jest.useRealTimers();
});

test('a driver waits, drives to the pickup and stands there: each has its own interval of reports', async () => {
  const server = scriptServer({ [REPORT]: { data: {} } });
  const { pushLocation } = startReporter();
  const reportsWhile = async (seconds: number, metresPerSecond: number) => {
    const before = server.requests.length;
    for (let second = 0; second < seconds; second++) {
      await later(1_000);
      northM += metresPerSecond;
      void pushLocation(fixAt(northM), true);
      // Lets the request finish. While one is under way, `pushLocation` drops further positions.
      await later(0);
    }
    return server.requests.length - before;
  };
  let northM = 0;

  // The first position goes out at once, then the idle heartbeat follows: seconds 1, 61 and 121.
  expect(await reportsWhile(180, 0)).toBe(3); // every minute
  expect(await reportsWhile(60, 10)).toBe(12); // every 50 m
  drive({ id: 'r1', status: 'ACCEPTED' });
  // The last report belonged to no ride, so there is no distance to measure from and the new ride
  // is reported without waiting.
  expect(await reportsWhile(1, 0)).toBe(1); // at once: another rider watches
  expect(server.requests.at(-1)?.body).toMatchObject({ shareWithRider: true, rideId: 'r1', accuracy: 5 });
  // After 5 s the car has moved 10 m. That is beyond the 8 m that count as standing still, so the
  // 5 s heartbeat applies: 60 / 5 = 12.
  expect(await reportsWhile(60, 2)).toBe(12); // in a jam, every 5 s
  drive({ id: 'r1', status: 'ARRIVED' });
  // Standing still on a ride has a heartbeat of 12 s: 60 / 12 = 5.
  expect(await reportsWhile(60, 0)).toBe(5);
  expect(told).not.toContain('fix'); // the home knows the positions that it passes in
});

test('lost and hanging reports are not repeated, and do not block later ones', async () => {
  const server = scriptServer({ [REPORT]: ['lost', 'silent', { data: {} }] });
  const { pushLocation } = startReporter();
  // The position and time of a report are noted before it is sent, so a lost one counts like any
  // other for the next decision.
  void pushLocation(fixAt(0));
  await later(1_000);
  void pushLocation(fixAt(20));
  await later(1_000);
  expect(server.requests).toHaveLength(1); // only 20 m since the lost one

  void pushLocation(fixAt(60));
  await later(1_000);
  // Dropped, although it is 140 m further on, because the silent report is still under way. That
  // one is given up after 20 s, which frees the way for the position at 400 m.
  void pushLocation(fixAt(200));
  await later(20_000);
  expect(server.requests).toHaveLength(2);
  void pushLocation(fixAt(400));
  await later(0);
  expect(server.requests).toHaveLength(3);
});

test('a clock that is set back stops no report', async () => {
  const server = scriptServer({ [REPORT]: { data: {} } });
  const { pushLocation } = startReporter();
  void pushLocation(fixAt(0));
  await later(1_000);
  // The interval is measured with `steadyNow`, not with the date. 61 s have passed since the first
  // report, so the heartbeat is due although the driver has not moved.
  jest.setSystemTime(Date.now() - 3_600_000);
  await later(60_000);
  void pushLocation(fixAt(0));
  await later(0);
  expect(server.requests).toHaveLength(2);
});

test('a phone whose clock is wrong reports its positions with the time of the server', async () => {
  const server = scriptServer({ [REPORT]: { data: {} }, 'GET /drivers/me': dated(Date.now() - 90_000) });
  // The date of this answer shows that the phone is 90 s ahead of the server.
  await apiClient.get('/drivers/me');
  const { pushLocation } = startReporter();
  void pushLocation(fixAt(0));
  await later(0);
  // Request 0 is the GET above, so the report is request 1.
  const { sampledAt } = server.requests[1].body as { sampledAt: number };
  expect(Math.abs(sampledAt + 90_000 - Date.now())).toBeLessThan(1_000);

  // The learned difference outlives this test, so an answer with the right time takes it back.
  server.answer('GET /drivers/me', dated(Date.now()));
  await apiClient.get('/drivers/me');
});

test('the home is told once that no position can be found, and once that there is one again', async () => {
  const server = scriptServer({ [REPORT]: { data: {} } });
  const { refreshLocation, pushLocation } = startReporter();
  await later(10_000);
  expect(told).toEqual(['unavailable']);

  testDevice.set('appState', 'background');
  // Ignored in the background: it neither reaches the server nor ends the unavailable state.
  void pushLocation(fixAt(0));
  testDevice.set('appState', 'active');
  await later(10_000);
  expect(told).toEqual(['unavailable']);
  expect(server.requests).toHaveLength(0);

  rememberFix(fixAt(0)); // another screen has found it
  void refreshLocation();
  await later(0);
  // `onFix` is called before the availability changes, so the home has the position by the time it
  // hears that there is one.
  expect(told).toEqual(['unavailable', 'fix', 'available']);
  expect(server.requests).toHaveLength(1);
});

test('without a position, the phone is asked every two minutes, but not during a ride', async () => {
  scriptServer({ [REPORT]: { data: {} } });
  const { refreshLocation } = startReporter();
  await later(10_000);
  testDevice.set('position', undefined);
  // Tells whether `refreshLocation` began a search: the position is there only for a moment, and
  // only a search that is already running picks it up.
  const foundAfter = async (ms: number) => {
    await later(ms);
    void refreshLocation();
    await later(10);
    testDevice.set('position', { latitude: HOME.lat, longitude: HOME.lng }); // reaches the phone while it looks
    await later(0);
    const isFound = told.includes('fix');
    testDevice.set('position', undefined);
    return isFound;
  };
  // Only 110 s have passed since the search at the start, fewer than the 120 s between two
  // searches.
  expect(await foundAfter(100_000)).toBe(false);
  drive({ id: 'r1', status: 'ACCEPTED' });
  // After 130 s a search is due, but the ride prevents it. Once the ride is gone, the same call
  // searches without more waiting.
  expect(await foundAfter(20_000)).toBe(false);
  drive(null);
  expect(await foundAfter(0)).toBe(true);
});

test('a stopped reporter reports nothing, not even a position that it was waiting for', async () => {
  const server = scriptServer({ [REPORT]: { data: {} } });
  const { pushLocation } = startReporter();
  // The first search is still running at this moment. Stopping disowns it, so neither a position
  // nor a failure is told afterwards.
  await later(100);
  stop();
  testDevice.set('position', { latitude: HOME.lat, longitude: HOME.lng });
  void pushLocation(fixAt(0));
  await later(10_000);
  expect(server.requests).toHaveLength(0);
  expect(told).toEqual([]);
});

test('a started trip loses no position to a slow connection, and none that the phone records is sent twice', async () => {
  // Acknowledges everything up to the newest position in the request, but only after 4 s, while a
  // new position comes every second.
  const held = ({ body }: ReceivedRequest) => {
    const { travelFixes } = body as { travelFixes: { sampledAt: number }[] };
    return { data: { travelAcknowledgedAt: travelFixes.at(-1)?.sampledAt }, afterMs: 4_000 };
  };
  const server = scriptServer({ [REPORT]: held });
  appInfo.applicationId = 'com.kivra.driver.local';
  const { pushLocation } = startReporter();
  // Without `startedAt` the trip would not count as started, and its positions would go out as
  // ordinary reports instead of through the queue.
  drive({ id: 'r1', status: 'ON_RIDE', startedAt: new Date().toISOString() });
  for (let northM = 0; northM < 300; northM += 30) {
    void pushLocation(fixAt(northM));
    await later(1_000);
  }
  await later(30_000);
  const sent = server.requests.flatMap(({ body }) => (body as { travelFixes: object[] }).travelFixes);
  // Each step of 30 m exceeds the 25 m limit, so all ten positions enter the queue. Ten in all the
  // requests together means none lost and none repeated.
  expect(sent).toHaveLength(10);

  const before = server.requests.length;
  // From here on the phone counts as recording this ride itself, so the reporter leaves even a
  // position 730 m further on to it.
  setTracked('r1');
  void pushLocation(fixAt(1_000));
  await later(30_000);
  expect(server.requests).toHaveLength(before);
  setTracked(null);
});

test('a parcel is reported beside a ride on the way to its pickup, but a started trip loses no position to it', async () => {
  const server = scriptServer({ [REPORT]: { data: {} } });
  const carriedDelivery = jest.spyOn(hooks, 'carriedDelivery').mockReturnValue({ deliveryRunId: 'run-1' });
  appInfo.applicationId = 'com.kivra.driver.local';
  const reporters = [startReporter(), startReporter()]; // the home, and the page of the parcel
  let northM = 0;
  const reportsIn20s = async () => {
    const before = server.requests.length;
    for (let second = 0; second < 20; second += 1) {
      await later(1_000);
      northM += 30;
      for (const { pushLocation } of reporters) void pushLocation(fixAt(northM), true);
      await later(0);
    }
    return server.requests.slice(before).map(({ body }) => body as Record<string, unknown>);
  };

  // Both reporters find every position worth sending, but they share one limit of 5 s for the
  // parcel: 20 / 5 = 4 reports, not 8.
  expect(await reportsIn20s()).toHaveLength(4);
  drive({ id: 'r1', status: 'ACCEPTED' });
  expect((await reportsIn20s())[0]).toMatchObject({ rideId: 'r1', deliveryRunId: 'run-1', shareWithRider: true });
  drive({ id: 'r1', status: 'ON_RIDE', startedAt: new Date().toISOString() });
  const onRide = await reportsIn20s();
  // Under the limit of the parcel only about four positions would get through. A started trip sets
  // the parcel aside, and the limit with it.
  expect(onRide.flatMap(({ travelFixes }) => travelFixes).length).toBeGreaterThan(9);
  expect(onRide[0]).not.toHaveProperty('deliveryRunId');
  drive(null);
  // Now the phone records the parcel, so no report may name it.
  setTracked('run-1');
  const ofParcel = ({ deliveryRunId }: Record<string, unknown>) => deliveryRunId !== undefined;
  expect((await reportsIn20s()).filter(ofParcel)).toEqual([]);
  setTracked(null);
  carriedDelivery.mockRestore();
});
