/*
 * Tests the vehicle catalog from the server's answer through memory and the phone's storage to the
 * pictures that riders see. A scripted server records each request, so the tests can tell a cached
 * list from a new one. Time is faked, because the age of a list decides whether it is used, asked
 * for again or dropped. Each test starts with an empty memory and a server that offers BIKE and
 * CAR_GAS_4.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { scriptServer } from '@/core/api/scriptedServer';
import { steadyNow } from '@/core/clock/steadyNow';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { builtInActiveCatalog } from './builtInVehicles';
import { riderVehicleIconSource } from './vehicleArtwork';
import {
  getActiveVehicleCatalog,
  getDriverRegistrationVehicleCatalog,
  getLastKnownActiveVehicleCatalog,
  subscribeVehicleCatalog,
} from './vehicleCatalog';
import {
  getCachedActiveVehicleCatalog,
  getInitialVehicleCatalog,
  invalidateVehicleCatalogCache,
} from './vehicleCatalogCache';
import { defaultBookingVehicleType, defaultVehicleTypeForCategory, sortCatalogBikesFirst } from './vehicleCategories';
import type { ServiceOffering, VehicleCatalogItem, VehicleDefinition } from './vehicleItem';

const OFFERINGS = 'GET /platform/service-offerings';
const TYPES = 'GET /platform/vehicle-types';
const ACTIVE_KEY = '@zuvo/vehicle-catalog/active/v2';
const MINUTE = 60_000;

const aVehicle = (key: string, fields: Partial<VehicleDefinition> = {}): VehicleDefinition => ({
  key,
  label: key,
  seats: 4,
  iconUrl: `/uploads/vehicle-catalog/${key}.png`,
  sortOrder: 10,
  isActive: true,
  category: key.startsWith('BIKE') ? 'bike' : 'car',
  ...fields,
});

/**
 * A `vehicle` in `fields` replaces the whole default vehicle, so such a case builds its own with
 * `aVehicle`.
 */
const offer = (key: string, fields: Partial<ServiceOffering> = {}): ServiceOffering => ({
  vehicle: aVehicle(key),
  ...fields,
});

/**
 * Takes unknown items, so that malformed answers can be scripted too.
 */
const offering = (...items: unknown[]) => ({ data: { items } });
const keys = (items: VehicleCatalogItem[] | null) => items?.map(({ key }) => key);
/**
 * The async variant also lets waiting promises run between the timers.
 */
const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);

/** Starts the app with nothing in memory, after the pause that follows a failure. */
async function restart() {
  invalidateVehicleCatalogCache();
  await later(2 * MINUTE);
}

let server: ReturnType<typeof scriptServer>;
let startedAt = Date.UTC(2026, 0, 31);

beforeEach(async () => {
  startedAt += 7 * 24 * 60 * MINUTE; // the pause after a failure lasts longer than a test
  jest.useFakeTimers({ now: startedAt });
  testDevice.reset();
  server = scriptServer({ [OFFERINGS]: offering(offer('BIKE'), offer('CAR_GAS_4')) });
  await restart();
  // Requests made so far do not count: each test's calls start at zero.
  server.requests.length = 0;
});

afterEach(() => {
  jest.useRealTimers();
});

test('the vehicles from the server are sorted and named, without retired ones', async () => {
  // The three cars that remain share the offering's order of 2. CAR_SUV, whose vehicle has order
  // 1, is expected before the two with 10, and CAR_GAS_4 before CAR_GAS_6 although the answer has
  // them the other way round. BIKE loses the server's label, while CAR_SUV keeps its own. CAR_LUX
  // is dropped without any mark, CAR_7 for its policy and CAR_4 for being inactive.
  server.answer(
    OFFERINGS,
    offering(
      offer('CAR_GAS_6', { sortOrder: 2 }),
      offer('CAR_GAS_4', { sortOrder: 2 }),
      offer('CAR_SUV', { sortOrder: 2, vehicle: aVehicle('CAR_SUV', { sortOrder: 1, label: 'Xe gầm cao' }) }),
      offer('BIKE', { sortOrder: null, vehicle: aVehicle('BIKE', { sortOrder: 1, label: 'Whatever' }) }),
      offer('CAR_LUX'),
      offer('CAR_7', { matchingPolicy: { retired: true } }),
      { vehicle: aVehicle('CAR_4', { isActive: false }) },
    ),
  );
  const items = await getActiveVehicleCatalog({ force: true });
  expect(items.map(({ key, label }) => `${key} ${label}`)).toEqual([
    'BIKE Xe máy',
    'CAR_SUV Xe gầm cao',
    'CAR_GAS_4 Xăng 4 khách',
    'CAR_GAS_6 Xăng 6 khách',
  ]);
  expect(items[0].iconUrl).toBeNull(); // the motorbike has the app's own picture
  // Only the motorbike moves to the front; the cars keep the reversed order in which they were
  // passed.
  expect(keys(sortCatalogBikesFirst([...items].reverse()))).toEqual(['BIKE', 'CAR_GAS_6', 'CAR_GAS_4', 'CAR_SUV']);
});

test('requests within a minute share one answer', async () => {
  // Even a forced call joins a request that is still running, so both get the same object.
  const [first, forced] = await Promise.all([getActiveVehicleCatalog(), getActiveVehicleCatalog({ force: true })]);
  // One millisecond before the minute ends, the same object is still returned; the next
  // millisecond makes it too old.
  await later(MINUTE - 1);
  expect(await getActiveVehicleCatalog()).toBe(first);
  expect([forced === first, keys(getCachedActiveVehicleCatalog())]).toEqual([true, ['BIKE', 'CAR_GAS_4']]);
  expect(server.calls()).toEqual([OFFERINGS]);
  await later(1);
  expect(getCachedActiveVehicleCatalog()).toBeNull();
  await getActiveVehicleCatalog();
  expect(server.calls()).toHaveLength(2);
});

test('if the server fails, the last list is used, and the server is not asked again for a minute', async () => {
  // Listeners are also called when a failed request falls back on the last list, hence the same
  // two vehicles twice in what they heard.
  const heard: unknown[] = [];
  const unsubscribe = subscribeVehicleCatalog((items) => heard.push(keys(items)));
  await getActiveVehicleCatalog();
  await later(MINUTE);
  server.answer(OFFERINGS, { status: 400 });
  expect(keys(await getActiveVehicleCatalog())).toEqual(['BIKE', 'CAR_GAS_4']);
  // Still two calls after this: the first answer and the one failure.
  await getActiveVehicleCatalog();
  expect(server.calls()).toHaveLength(2);

  server.answer(OFFERINGS, offering(offer('BIKE')));
  // A forced call does not wait for the minute to pass.
  expect(keys(await getActiveVehicleCatalog({ force: true }))).toEqual(['BIKE']);
  expect(heard).toEqual([['BIKE', 'CAR_GAS_4'], ['BIKE', 'CAR_GAS_4'], ['BIKE']]);
  unsubscribe();
});

// One bad item spoils the whole answer: the valid BIKE in the second case is not kept either, and
// the built-in list is used.
test.each([
  ['no list', { data: {} }],
  ['an offering without a vehicle', offering(offer('BIKE'), { sortOrder: 1 })],
  ['a vehicle without a name', offering({ vehicle: aVehicle('BIKE', { label: undefined }) })],
])('an answer with %s counts as no answer', async (_what, answer) => {
  server.answer(OFFERINGS, answer);
  expect(keys(await getActiveVehicleCatalog())).toEqual(keys(builtInActiveCatalog()));
  // The built-in list does not count as known from the server.
  expect(await getLastKnownActiveVehicleCatalog()).toBeNull();
});

test('an empty list is a valid answer', async () => {
  server.answer(OFFERINGS, offering());
  const items = await getActiveVehicleCatalog();
  // The empty list is not replaced by the built-in one, but the defaults still name a vehicle to
  // start with.
  expect([items, defaultBookingVehicleType(items), defaultVehicleTypeForCategory('car', items)]).toEqual([
    [],
    'BIKE',
    'CAR_GAS_4',
  ]);
});

// `keys` turns a missing list into undefined, which is what the second case expects: after 25
// hours the stored list is no longer given as last known.
test.each([
  ['10 minutes', 10 * MINUTE, ['BIKE', 'CAR_GAS_4']],
  ['25 hours', 25 * 60 * MINUTE, undefined],
])('%s after the last use, a start without a connection still knows the vehicles', async (_age, ms, lastKnown) => {
  await getActiveVehicleCatalog();
  await later(ms);
  await restart();
  server.answer(OFFERINGS, { status: 400 });
  expect(keys(getInitialVehicleCatalog())).toEqual(keys(builtInActiveCatalog())); // before anything was read
  expect(keys(await getLastKnownActiveVehicleCatalog())).toEqual(lastKnown);
  // Even the list that is too old to be last known is used when the server fails. It has two
  // vehicles and the built-in one five, so the two cannot be mixed up.
  expect(keys(await getActiveVehicleCatalog())).toEqual(['BIKE', 'CAR_GAS_4']);
  expect(server.calls()).toHaveLength(2);
});

test('if the phone’s storage hangs, the vehicles come from the server', async () => {
  testDevice.set('storageReads', 'hang');
  // Not awaited yet: the fake clock has to move first, or the hanging read would never be given
  // up.
  const items = getActiveVehicleCatalog();
  await later(3_500);
  expect(keys(await items)).toEqual(['BIKE', 'CAR_GAS_4']);
});

test('if the phone’s clock is put back by hours, the server is still asked again after a minute', async () => {
  await getActiveVehicleCatalog();
  // Moves only the clock's reading. An age taken from it would be negative for three hours, and
  // the list would look fresh all that time.
  jest.setSystemTime(Date.now() - 180 * MINUTE);
  await later(MINUTE);
  await getActiveVehicleCatalog();
  expect(server.calls()).toHaveLength(2);
});

test('a stored list is used without vehicles retired since; a damaged one is ignored', async () => {
  // Index 4 is BIKE. Its picture is left out of what is stored and is expected to be back after
  // reading.
  const { fallbackIcon, ...bike } = builtInActiveCatalog()[4];
  const now = steadyNow();
  await storage.set(ACTIVE_KEY, JSON.stringify({ updatedAt: now, items: [bike, { ...bike, key: 'CAR_LUX' }] }));
  expect(await getActiveVehicleCatalog()).toEqual([{ ...bike, fallbackIcon }]);
  expect(server.calls()).toEqual([]); // as fresh as when it was stored

  // 1e12 milliseconds are more than 31 years, so this list lies far in the future.
  await storage.set(ACTIVE_KEY, JSON.stringify({ updatedAt: now + 1e12, items: [bike] }));
  await restart(); // the phone's clock was far ahead when the list was stored
  await getActiveVehicleCatalog();
  await later(MINUTE);
  expect(keys(await getActiveVehicleCatalog())).toEqual(['BIKE', 'CAR_GAS_4']);

  // In turn: JSON that is cut off, a record without items, a list with an empty item, and a plain
  // null.
  for (const damaged of ['{"updatedAt":', '{"updatedAt":1}', '{"updatedAt":1,"items":[null]}', 'null']) {
    await storage.set(ACTIVE_KEY, damaged);
    await restart();
    expect(await getLastKnownActiveVehicleCatalog()).toBeNull();
  }
});

test('drivers can register the vehicles that the server marks for it; without an answer, the motorbike is first', async () => {
  // No answer is scripted for this request yet, so the built-in list is used.
  expect(keys(await getDriverRegistrationVehicleCatalog())?.[0]).toBe('BIKE');
  const eligible = { capabilities: { registrationEligible: true } };
  // These items are bare vehicles, not wrapped in an offering. CAR_7 lacks the mark and is left
  // out, and BIKE comes first although both have the same sort order.
  server.answer(TYPES, offering(aVehicle('CAR_GAS_4', eligible), aVehicle('BIKE', eligible), aVehicle('CAR_7')));
  expect(keys(await getDriverRegistrationVehicleCatalog({ force: true }))).toEqual(['BIKE', 'CAR_GAS_4']);
});

test('all cars have the same picture, and a retired picture is not loaded', async () => {
  // The capitals and the query must not keep the retired picture from being recognised.
  const iconUrl = 'https://cdn.example/CAR-PRO-ANGLED-V2.PNG?x=1';
  server.answer(
    OFFERINGS,
    offering({ vehicle: aVehicle('VAN_16') }, { vehicle: aVehicle('VAN_9', { iconUrl }) }, offer('CAR_4')),
  );
  // Relies on the sorting: the car comes first although the answer has it last, and VAN_16 comes
  // before VAN_9.
  const [car, van, oldVan] = await getActiveVehicleCatalog();
  expect(riderVehicleIconSource(van)).toEqual({ uri: expect.stringMatching(/VAN_16\.png$/) });
  expect([oldVan.iconUrl, riderVehicleIconSource(oldVan)]).toEqual([null, oldVan.fallbackIcon]);
  // The server did send a picture for this car, but riders see the app's own.
  expect(riderVehicleIconSource(car)).toBe(car.fallbackIcon);
});
