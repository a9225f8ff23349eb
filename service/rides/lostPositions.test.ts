// Trips are measured by the driver's positions. Each must arrive once, even if the phone and the network fail.
import { book, closePhones, connectPhone } from '../connectedPhones.ts';
import { serviceForTests } from '../testClient.ts';

const RIDER = '0901234567';
const DRIVER = '0907654321';
const HOUR_MS = 3_600_000;
const EVERY_MS = 5_000;
const TASK = 'kivra-ride-travel-v1';

const service = serviceForTests();

afterEach(() => {
  jest.useRealTimers();
  closePhones();
});

/**
 * Takes `startedAt` from the service, so it is in the service's time and not in the phone's.
 */
async function startTrip() {
  const { id } = await book(await connectPhone(service, 'rider', RIDER));
  await play(id, 'accept', { phone: DRIVER });
  await play(id, 'arrive');
  await play(id, 'start');
  const { startedAt } = (await stateOf(id)) as { startedAt: string };
  return { id, startedAt };
}

async function play(id: string, step: string, more: object = {}) {
  const answer = await service.send('POST', `/__local/rides/${id}/play`, { as: 'driver', step, ...more });
  expect(answer.status).toBe(200);
}

const stateOf = async (id: string) => (await service.send('GET', '/__local/state')).body.rides.rides[id];
const fixesOf = async (id: string): Promise<{ lat: number; sampledAt: number }[]> => (await stateOf(id)).travelFixes;
/**
 * Only the sending of positions is disturbed. The steps of the ride and the reading of the state
 * stay reliable.
 */
const weather = (body: object) => service.send('PUT', '/__local/weather', { paths: ['/drivers/me/location'], ...body });

interface Held {
  texts: Record<string, string>;
  token: string;
}

/** Starts the driver's app. `held` is what the last run has stored on the phone; without it the driver signs in. */
async function startPhone(held?: Held) {
  // Comes before the new app starts, so that no timer of the closed app fires into the new run.
  if (held) endLastRun();
  await service.startApp({ appVariant: 'driver' });
  const { appInfo } = await import('@/platform/appInfo');
  appInfo.applicationId = 'com.kivra.driver.local';
  const { testDevice } = await import('@/platform/testDevice');
  const { storage } = await import('@/platform/storage');
  const { secureStorage } = await import('@/platform/secureStorage');
  testDevice.set('backgroundLocationPermission', 'granted');

  // The stored texts and the token are put back before the travel modules are loaded below, so
  // these find them as after a real restart.
  if (held) {
    await storage.setMany(held.texts);
    await secureStorage.set('auth_token', held.token);
  } else {
    const { useAuthStore } = await import('@/core/session/authStore');
    expect(await useAuthStore.getState().login(DRIVER, '123456', 'driver')).toBe(true);
    const consent = await import('@/core/session/driverPrivacyAcceptance');
    await consent.acceptDriverBackgroundLocation();
  }
  await import('@/driver/position/travelTask');
  const { syncRideTravelTracking } = await import('@/driver/position/travelTracking');

  // All that survives a restart. Whatever the app holds only in memory is lost, as on a real
  // phone.
  const KEYS = ['auth_profile', 'driver_background_location_disclosure_v1', '@kivra/ride_travel_v1'];
  return {
    testDevice,
    follow: syncRideTravelTracking,
    /** Sends a position to the app's background task. */
    async measure(latitude: number) {
      const coords = { latitude, longitude: 106.7, accuracy: 8, heading: null };
      // While fake timers are on, this is the fake time, so positions are as far apart as `pass`
      // has moved the clock.
      const data = { locations: [{ coords, timestamp: Date.now() }] };
      await Promise.all(testDevice.send('task', { name: TASK, data }));
    },
    async holds(): Promise<Held> {
      // Keys without a value are left out, so a removed record is a missing property. The last
      // test relies on this.
      const texts = Object.entries(await storage.getMany(KEYS)).filter(([, text]) => text !== null);
      return {
        texts: Object.fromEntries(texts) as Record<string, string>,
        token: (await secureStorage.get('auth_token')) ?? '',
      };
    },
  };
}

function endLastRun() {
  const now = Date.now();
  jest.clearAllTimers(); // also resets the clock
  // Puts the time back to where it was. Otherwise the next run would begin at another time than
  // the one at which the last run ended.
  jest.setSystemTime(now);
}

/** Moves the app's clock, and waits until its requests have been answered. */
async function pass(ms: number) {
  // Runs the app's timers, but the service answers in real time. Hence the real request that
  // follows.
  await jest.advanceTimersByTimeAsync(ms);
  await service.send('GET', '/__local/requests?after=1000000');
}

test('500 positions arrive once each and in order, although storage, network and clock fail and the app is closed', async () => {
  await service.send('POST', '/__local/clock', { aheadMs: HOUR_MS }); // the phone's clock is an hour slow
  const trip = await startTrip();
  let phone = await startPhone();
  // The three functions stay real because network answers and promises need them to move on. The
  // timers are faked before `follow`, so that what it schedules obeys `pass`.
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
  expect(await phone.follow({ ...trip, status: 'ON_RIDE' })).toBe(true);

  const driven: number[] = [];
  for (let count = 0; count < 500; count += 1) {
    if (count === 50) await weather({ seed: 1, cutBefore: 0.2, cutAfter: 0.2, fail: 0.2 });
    if (count === 200) await weather({ seed: 1, cutBefore: 1 }); // no connection for a long time
    if (count === 350) await weather({ seed: 2, cutAfter: 0.5 });
    // Reads fail at 1, 8, 15 and so on, writes at 1, 6, 11. Both fail together every 35 positions,
    // at 1, 36 and 71.
    phone.testDevice.set('storageReads', count % 7 === 1 ? 'fail' : undefined);
    phone.testDevice.set('storageWrites', count % 5 === 1 ? 'fail' : undefined);
    await pass(EVERY_MS);
    driven.push(10.7 + count / 10_000);
    await phone.measure(driven[count]);
    // Restarts the app at 0, 105, 210, 315 and 420. As 105 is divisible by 7 and by 5, storage
    // works in these rounds, so `holds` can read what the phone has. The restart at 210 and the
    // one at 315 fall into the time without a connection.
    if (count % 105 === 0) phone = await startPhone(await phone.holds());
  }
  phone.testDevice.set('storageReads', undefined);
  phone.testDevice.set('storageWrites', undefined);

  await play(trip.id, 'dropoff');
  expect(await phone.follow({ ...trip, status: 'ARRIVED_DROPOFF' })).toBe(false);
  // Ten minutes on the app's clock, in which it must send what is still waiting although the trip
  // is no longer followed.
  for (let wait = 0; wait < 60; wait += 1) await pass(10_000);

  const fixes = await fixesOf(trip.id);
  // Comparing whole lists finds a lost position, a doubled one and a wrong order at once.
  expect(fixes.map(({ lat }) => lat)).toEqual(driven);
  const times = fixes.map(({ sampledAt }) => sampledAt);
  expect(times).toEqual([...times].sort((a, b) => a - b));
  // Holds only if the app corrects its slow clock: uncorrected times would lie about an hour
  // before the start.
  expect(times[0]).toBeGreaterThanOrEqual(Date.parse(trip.startedAt));
  expect(JSON.parse((await phone.holds()).texts['@kivra/ride_travel_v1']).pending).toEqual([]);
}, 120_000);

test('another driver on the same phone does not continue the trip, and its positions are removed', async () => {
  const trip = await startTrip();
  const phone = await startPhone();
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
  await phone.follow({ ...trip, status: 'ON_RIDE' });
  await phone.measure(10.7);
  // From here on nothing gets through, so 10.8 stays on the phone while 10.7 has already been
  // measured with a connection.
  await weather({ seed: 1, cutBefore: 1 });
  await pass(EVERY_MS);
  await phone.measure(10.8);
  const held = await phone.holds(); // the app is closed before the session is removed

  // The connection is back before the next driver starts. If 10.8 were still kept, it could now
  // arrive and the last check would notice.
  await weather({});
  const token = await service.signIn('driver', '0907654322');
  // Everything stored by the first driver stays; only the token belongs to another one.
  const next = await startPhone({ ...held, token });
  await next.follow(null, true);
  for (let wait = 0; wait < 5; wait += 1) await pass(EVERY_MS);
  expect((await next.holds()).texts).not.toHaveProperty(['@kivra/ride_travel_v1']);
  expect((await fixesOf(trip.id)).map(({ lat }) => lat)).toEqual([10.7]);
});
