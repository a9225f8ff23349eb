/*
 * Runs the location code against a scripted phone and a fake clock: stored positions, the order
 * and time limits of the sources, permission states, watches, reminders and clock errors. Tests
 * change the phone through `testDevice`, move time with `later` and measure waits with `timed`.
 * The clock and the app's remembered position carry over from one test to the next, so `afterEach`
 * lets a minute pass to make old positions stale. Only the tests of stored positions load fresh
 * modules.
 */
import { afterEach, beforeAll, beforeEach, expect, jest, test } from '@jest/globals';
import { apiClient } from '@/core/api/apiClient';
import { scriptServer } from '@/core/api/scriptedServer';
import type { LocationFix } from '@/core/geo/locationFix';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { appInfo } from '@/platform/appInfo';
import * as phone from '@/platform/location';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { getCurrentCoords } from './currentLocation';
import { ensureCoreLocationPermission, ensureDriverLocation } from './ensureLocation';
import { getLastKnownCoords, hydrateLastKnownCoords, subscribeLocationFix } from './lastKnownLocation';
import {
  getLocationAccessState,
  getLocationBlockedReason,
  hasForegroundPermission,
  waitUntilLocationPermissionResolved,
} from './locationAccess';
import { fromLocationObject, sanitizeAppCoords } from './locationSample';
import { applySimulatorLocationOverride } from './simulatorLocation';
import { watchLocation } from './watchLocation';

const market = { latitude: 10.7725, longitude: 106.698 };
const opera = { latitude: 10.7767, longitude: 106.7032 };
const atMarket = { lat: 10.7725, lng: 106.698 };
const atOpera = { lat: 10.7767, lng: 106.7032 };

/**
 * The same key as in `lastKnownLocation.ts`; the tests read and write the record directly.
 */
const STORED = '@kivra/last_known_coords';
const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);

/** The answer, with the time that it took. */
async function timed<Value>(answer: Promise<Value>): Promise<[Value, number]> {
  const startedAt = Date.now();
  let isSettled = false;
  const settle = () => {
    isSettled = true;
  };
  // Both outcomes end the loop below. A rejected answer is then thrown by the last `await`, so it
  // fails the test instead of hanging it.
  answer.then(settle, settle);
  // The step of 0 ms lets an answer that needs no timer count as 0. After that time moves in steps
  // of 50 ms, so measured waits are multiples of 50.
  for (await later(0); !isSettled; ) await later(50);
  return [await answer, Date.now() - startedAt];
}

beforeAll(() => {
  // one clock for all tests: positions of one test are old in the next
  jest.useFakeTimers({ now: Date.UTC(2026, 4, 7) });
});
beforeEach(() => testDevice.reset());
afterEach(async () => {
  appInfo.isPhysicalDevice = true;
  appInfo.applicationId = 'com.kivra.rider.local';
  // Longer than the 30 seconds for which a position counts as fresh, and enough for a delayed
  // write to storage to happen inside its own test.
  await later(60_000);
});

// The limit is 24 hours inclusive: exactly one day is accepted, one millisecond more is not. A
// record without `savedAt` is refused because its age cannot be computed.
test.each([
  [
    'an hour ago',
    { ...atMarket, heading: 90, savedAt: Date.UTC(2026, 4, 7) - 3_600_000 },
    { ...atMarket, heading: 90 },
  ],
  ['a day ago', { ...atMarket, savedAt: Date.UTC(2026, 4, 6) }, atMarket],
  ['longer ago', { ...atMarket, savedAt: Date.UTC(2026, 4, 6) - 1 }, null],
  ['nobody knows when', atMarket, null],
  ['without a place', { lat: 'x', savedAt: Date.UTC(2026, 4, 7) }, null],
])('a position stored %s', async (_, record, expected) => {
  // The remembered position lives in a module variable, so each row needs fresh modules. Storage
  // is imported inside as well, to be the same instance that the code under test uses.
  await jest.isolateModulesAsync(async () => {
    // Earlier tests have moved the clock on, and the ages in the table count from this moment.
    jest.setSystemTime(Date.UTC(2026, 4, 7));
    await (await import('@/platform/storage')).storage.set(STORED, JSON.stringify(record));
    const app = await import('./lastKnownLocation');
    expect(await app.hydrateLastKnownCoords()).toEqual(expected);
    expect(app.getLastKnownCoords()?.sampledAt).toBeUndefined(); // without a time it never counts as recent
  });
});

// The stored read hangs until its limit of 2,500 ms. The position arrives after 1,000 ms, so 1,500
// ms remain, and `restore` then keeps what is already in memory.
test('a position received while the stored one is being read is not overwritten', async () => {
  testDevice.set('storageReads', 'hang');
  const restored = hydrateLastKnownCoords();
  const located = getCurrentCoords();
  await later(1_000);
  testDevice.set('position', market);
  await located;
  expect(await timed(restored)).toEqual([expect.objectContaining(atMarket), 1_500]);
});

test('a position younger than 30 seconds is reused; after that, a new one is read', async () => {
  testDevice.set('position', market);
  const [first] = await timed(getCurrentCoords());
  testDevice.set('position', opera);
  await later(20_000);
  // `toBe` asks for the same object, which shows that it came from memory although the phone has
  // moved in the meantime.
  expect(await getCurrentCoords({ maxAgeMs: 30_000 })).toBe(first);
  await later(11_000);
  // The remembered position is now 31 seconds old and no longer accepted. The 6 seconds match the
  // limit of the fresh read, which the next test shows with `preferFresh`.
  expect(await timed(getCurrentCoords({ maxAgeMs: 30_000 }))).toEqual([expect.objectContaining(atOpera), 6_000]);
});

test('without a signal the last known position is used, unless a fresh one is required', async () => {
  testDevice.set('position', market);
  const [before] = await timed(getCurrentCoords());
  await later(130_000); // by now the phone's own last known position is too old
  testDevice.set('position', 'hang');
  // Two reads of 6 seconds each run out, the fresh one and the current one. Only then does the
  // search fall back on memory, which has no age limit here.
  expect(await timed(getCurrentCoords())).toEqual([before, 12_000]);
  // `preferFresh` makes only the first of these reads and never falls back on an old position.
  expect(await timed(getCurrentCoords({ preferFresh: true }))).toEqual([null, 6_000]);
  // Drivers wait for both reads, but the position in memory is over 30 seconds old and is refused.
  expect(await timed(ensureDriverLocation())).toEqual([null, 12_000]);
  expect(shownAlert()).toBeNull(); // no reminder: the permission is not what is missing
});

test.each([
  // services, permission, answer to the prompt → state, reason, is located
  [true, 'granted', undefined, 'granted', null, true],
  [true, 'undetermined', 'granted', 'requestable', 'permissionDenied', true],
  [true, 'undetermined', 'denied', 'requestable', 'permissionDenied', false],
  [true, 'denied', undefined, 'blocked', 'permissionDenied', false],
  [false, 'undetermined', 'granted', 'servicesOff', 'servicesOff', false],
] as const)('services %s, permission %s, answer %s', async (services, permission, answer, state, reason, isLocated) => {
  testDevice.set('locationServices', services);
  testDevice.set('locationPermission', permission);
  testDevice.set('promptAnswer', answer);
  // State and reason are read before the search. That is why the second row says
  // `permissionDenied` and still ends with a position: the prompt comes later.
  expect(await getLocationAccessState()).toBe(state);
  expect(await getLocationBlockedReason()).toBe(reason);
  const [fix] = await timed(getCurrentCoords({ requestPermission: true }));
  expect(fix !== null).toBe(isLocated);
  testDevice.set('locationServices', true);
  // no prompt was shown while location was off
  if (!services) expect(await getLocationAccessState()).toBe('requestable');
});

test('the watch passes each position to all listeners, and stores the last one when the phone pauses', async () => {
  const own: LocationFix[] = [];
  const anybody: LocationFix[] = [];
  const stopListening = subscribeLocationFix((fix) => anybody.push(fix));
  const stop = await watchLocation((fix) => own.push(fix), { highAccuracy: true, skipInitialRead: true });
  own.length = 0; // drops the last known position, which came at once
  // Removes what earlier tests have stored, so that the null below proves that nothing was written
  // during the updates.
  await storage.remove(STORED);

  for (let second = 0; second < 5; second++) {
    testDevice.set('position', { ...market, latitude: 10 + second });
    await later(1_000);
  }
  // Every position restarts the write delay of 1,500 ms. The last one came 1,000 ms ago, so the
  // write is due in another 500 ms.
  expect(await storage.get(STORED)).toBeNull();
  await later(500);
  // The fifth position has latitude 10 + 4 = 14.
  expect(JSON.parse((await storage.get(STORED)) ?? '')).toMatchObject({ lat: 14, savedAt: Date.now() });
  stop();
  testDevice.set('position', opera);
  // The position set after `stop` reaches nobody: both counts stay at 5 and memory stays at 14,
  // although the general listener is still registered.
  expect([own.length, anybody.length, getLastKnownCoords()?.lat]).toEqual([5, 5, 14]);
  stopListening();
});

test('a watch without permission starts when the user grants it, and ends with its screen', async () => {
  testDevice.set('locationPermission', 'undetermined');
  const screen = new AbortController();
  const places: number[] = [];
  await watchLocation(({ lat }) => places.push(lat), { skipInitialRead: true, signal: screen.signal });
  testDevice.set('position', market);
  expect(places).toEqual([]);

  // The permission is asked for outside the watch, as another screen might do, and the waiting
  // watch starts from that.
  await hasForegroundPermission(true);
  await later(0);
  // Drops anything that came with the start, so that only later positions are compared.
  places.length = 0;
  testDevice.set('position', opera);
  screen.abort();
  // Set after the abort, so it must not appear in the list.
  testDevice.set('position', market);
  expect(places).toEqual([atOpera.lat]);
});

test('a watch starts once location is switched on in the quick settings, and then stops checking for it', async () => {
  const places: number[] = [];
  const readServices = jest.spyOn(phone, 'locationServicesOn');
  testDevice.set('locationServices', false);
  const stop = await watchLocation(({ lat }) => places.push(lat), { skipInitialRead: true });
  const stopOther = await watchLocation(() => {}, { skipInitialRead: true });
  await later(10_000);
  // One of two waiting watches ends while location is still off. The other one must go on waiting
  // and start by itself.
  stopOther();
  testDevice.set('locationServices', true);
  await later(3_000);
  places.length = 0;
  // Forgets the calls made while waiting but keeps the spy. The following minute then shows that a
  // running watch no longer asks whether location is on.
  readServices.mockClear();
  testDevice.set('position', opera);
  await later(60_000);
  expect(places).toEqual([atOpera.lat]);
  expect(readServices).not.toHaveBeenCalled();
  stop();
});

test('a watch with stationary updates starts again when the user returns to the app', async () => {
  const places: number[] = [];
  testDevice.set('locationServices', false);
  const options = { stationaryUpdates: true, skipInitialRead: true };
  const stop = await watchLocation(({ lat }) => places.push(lat), options);
  testDevice.set('appState', 'background');
  testDevice.set('locationServices', true);
  testDevice.set('appState', 'active');
  // No time passes here, so it is the return to the app that starts the watch, not a check that
  // repeats after a while.
  await later(0);
  places.length = 0;
  testDevice.set('position', opera);
  stop();
  expect(places).toEqual([atOpera.lat]);
});

test('positions that only a simulator has are moved into the city', () => {
  const moved = { lat: 10.7769, lng: 106.7009, heading: null };
  const home = { lat: 37.785834, lng: -122.406417, sampledAt: 1 };
  const tokyo = { lat: 35, lng: 139 };
  // On a physical phone only the first position is moved; Tokyo stays where it is. Once the device
  // counts as a simulator, Tokyo is moved too.
  expect([sanitizeAppCoords(home), sanitizeAppCoords(tokyo)]).toEqual([moved, tokyo]);
  // A physical phone refuses an override even if the place is valid.
  expect(applySimulatorLocationOverride(atOpera)).toBe(false);
  appInfo.isPhysicalDevice = false;
  expect(sanitizeAppCoords(tokyo)).toEqual(moved);
  // A simulator accepts overrides, but latitude 91 lies outside the range of -90 to 90.
  expect(applySimulatorLocationOverride({ lat: 91, lng: 0 })).toBe(false);
});

test('location switched off: the reminder leads to the settings, and the position follows by itself', async () => {
  testDevice.set('locationServices', false);
  testDevice.set('position', market);
  // the reminder comes only with `openSettingsWhenBlocked`
  expect(await timed(ensureCoreLocationPermission())).toEqual([null, 0]);
  // Not awaited yet: the promise stays open while the alert is shown and settles after the return
  // from the settings.
  const position = ensureCoreLocationPermission({ openSettingsWhenBlocked: true });
  await later(0);
  expect(shownAlert()).toMatchObject({ title: 'Bật dịch vụ vị trí' });
  pressAlert('Mở Cài đặt');
  await later(0);
  expect(testDevice.records('openedUrls')).toEqual(['settings:location']);

  // Location is switched on while the app is in the background. Coming back is what makes the open
  // request look again, without another press.
  testDevice.set('appState', 'background');
  testDevice.set('locationServices', true);
  testDevice.set('appState', 'active');
  expect((await timed(position))[0]).toMatchObject(atMarket);
});

test('if the permission is granted while the reminder waits, the reminder is not shown', async () => {
  testDevice.set('position', market);
  testDevice.set('locationPermission', 'denied');
  // An inactive app holds the alert back, which leaves time for the permission to change before it
  // is shown.
  testDevice.set('appState', 'inactive');
  const position = ensureDriverLocation();
  await later(100);
  testDevice.set('locationPermission', 'granted');
  testDevice.set('appState', 'active');
  expect((await timed(position))[0]).toMatchObject(atMarket);
  expect(shownAlert()).toBeNull();
});

test('an approximate position does for riders; drivers are asked for the precise one, then led to the settings', async () => {
  testDevice.set('position', market);
  testDevice.set('approximateLocation', true);
  expect((await timed(ensureCoreLocationPermission()))[0]).toMatchObject(atMarket);

  appInfo.applicationId = 'com.kivra.driver';
  // The permission is granted, but only for approximate positions. For a driver that counts as
  // something still to be asked for.
  expect(await getLocationAccessState()).toBe('requestable');
  expect((await timed(ensureDriverLocation()))[0]).toBeNull();
  // After a dismissed prompt no other is shown for a while. This wait lets that pause run out, so
  // the next request can show the reminder.
  await later(30_000);
  const position = ensureDriverLocation();
  await later(0);
  expect(shownAlert()).toMatchObject({ title: 'Cần vị trí chính xác' });
  pressAlert('Mở Cài đặt');
  await later(0);
  testDevice.set('appState', 'background');
  testDevice.set('approximateLocation', false);
  testDevice.set('appState', 'active');
  expect((await timed(position))[0]).toMatchObject(atMarket);
});

test('waiting for the answer to the permission prompt ends after a time limit', async () => {
  // With the permission already granted there is nothing to wait for.
  expect(await timed(waitUntilLocationPermissionResolved())).toEqual([undefined, 0]);
  testDevice.set('locationPermission', 'undetermined');
  const [, unansweredMs] = await timed(waitUntilLocationPermissionResolved());
  expect(unansweredMs).toBeGreaterThanOrEqual(15_000);
  // The upper bound leaves a second for the steps in which the wait and `timed` advance.
  expect(unansweredMs).toBeLessThan(16_000);
});

test("if the phone's clock is fast, a position with the correct time still counts as current", async () => {
  const server = (at: number) => ({ 'GET /me': { headers: { date: new Date(at).toUTCString() } } });
  // The server's date is 60 seconds behind the phone, so the phone's clock is 60 seconds fast.
  scriptServer(server(Date.now() - 60_000));
  await apiClient.get('/me');
  const coords = { latitude: 10.7725, longitude: 106.698, accuracy: 5, heading: null };
  const ageOf = (timestamp: number) => Date.now() - (fromLocationObject({ coords, timestamp }).sampledAt ?? 0);
  // By the phone's clock this position is 62 seconds old, by the correct time only 2. The bound is
  // 3 seconds because the date header carries whole seconds.
  expect(ageOf(Date.now() - 62_000)).toBeLessThan(3_000);
  expect(ageOf(Date.now() - 2_000)).toBe(2_000); // dated by the phone itself

  // Now server and phone agree, so the same 62 seconds are a real age and must stay.
  scriptServer(server(Date.now()));
  await apiClient.get('/me');
  expect(ageOf(Date.now() - 62_000)).toBe(62_000);
});
