/*
 * Runs the hook that shares the rider's position with an approaching driver against a scripted
 * server, a test socket and a simulated phone. A push can start with a tap of the rider, with a
 * request of the driver, or with a new fix while sharing is on; the tests mostly count the PATCH
 * calls to see which of these got through. The last two tests check the rules underneath directly:
 * how often a position may be sent, and how handled requests are stored.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, renderHook } from '@testing-library/react-native';
import { connectSocket } from '@/core/api/connectSocket';
import { scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { appIs, later, leaveScreen, OnScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { rememberFix } from '@/maps/location/lastKnownLocation';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { useRideStore } from '@/rides/store/rideStore';
import { hasHandledRiderLocationRequest, rememberHandledRiderLocationRequest } from './handledLocationRequests';
import { mayPushPosition } from './mayPushPosition';
import { useRiderLiveLocation } from './useRiderLiveLocation';

// Jest moves this call above the imports, so the factory has to load the replacement itself with
// `require`.
jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const { id } = aRide();
const STATE = `GET /rides/${id}/rider-location`;
const PUSH = `PATCH /rides/${id}/rider-location`;
const toast = { show: jest.fn(), hide: jest.fn() };
const nothingKnown = { data: { location: null, requestedAt: null } };
/**
 * Lives outside the tests and grows by an hour before each, so the first one starts at 09:00 UTC.
 */
let time = Date.UTC(2026, 0, 31, 8, 0);

beforeEach(() => {
  time += 3_600_000; // positions of an earlier test are too old
  jest.useFakeTimers({ now: time });
  testDevice.reset();
  toast.show.mockClear();
  useAuthStore.setState({ token: 'token', role: 'rider' });
  connectSocket('token');
});

/**
 * Puts the ride into the store as well as passing it to the hook, then waits 100 ms so that the
 * first question to the server is answered before the test goes on.
 */
async function approach(ride: Partial<Ride> = {}) {
  const approaching = aRide({ status: 'ACCEPTED', driverId: 'driver-1', shareLiveLocation: true, ...ride });
  useRideStore.setState({ activeRide: approaching });
  const { result, unmount } = await renderHook(() => useRiderLiveLocation(approaching, toast), { wrapper: OnScreen });
  await later(100);
  // `share` does not wait for the result of the tap: some tests supply the phone's position only
  // afterwards, and waiting here would block them.
  return { sharing: result, share: () => act(async () => void result.current.shareRiderLocation()), unmount };
}

/**
 * The ride's id stands beside `data`, not in it, so this uses the fallback of
 * `useLocationRequests` to the id of the notification itself.
 */
const asks = (requestedAt: string, rideId = id) =>
  act(async () =>
    testSocket.emit('notification:new', { rideId, data: { type: 'RIDER_LOCATION_REQUEST', requestedAt } }),
  );

/** The phone gets a position this many metres north of the market. */
const moveTo = (metres: number) =>
  act(async () => void rememberFix({ lat: 10.7725 + metres / 111_195, lng: 106.698, sampledAt: Date.now() }));

test('once the rider shares their position, it is sent after each movement and every ten seconds', async () => {
  const server = scriptServer({ [STATE]: nothingKnown, [PUSH]: { data: { shared: true } } });
  const { sharing, share } = await approach();
  await moveTo(0);
  expect(server.calls()).not.toContain(PUSH); // neither the rider nor the driver has asked for it

  await share();
  expect(sharing.current).toMatchObject({ state: 'sharing', busy: false });
  const pushes = () => server.calls().filter((call) => call === PUSH).length;
  // Each row waits, moves the phone to a distance from the start, and gives the total of pushes.
  // After the push of the tap, 2 s are below the pause of 3 s. At 3.5 s the 20 m exceed the 15 m
  // needed, so a second push follows. 4.5 s after that one, the phone is only 5 m further; at 10.1
  // s the distance no longer matters.
  for (const [waitMs, metres, sent] of [
    [2_000, 20, 1], // too soon
    [1_500, 20, 2],
    [4_500, 25, 2], // hardly moved
    [5_600, 25, 3], // ten seconds have passed
  ]) {
    await later(waitMs);
    await moveTo(metres);
    expect(pushes()).toBe(sent);
  }
  await appIs('background');
  await later(20_000);
  // 20 s and 500 m would be enough for a push, so only the app being in the background holds it
  // back.
  await moveTo(500);
  expect(pushes()).toBe(3);
  await appIs('active');
});

test.each([
  ['no driver gets', { data: { shared: false } }, 'Chưa chia sẻ được vị trí. Thử lại.'],
  ['is lost', 'lost' as const, 'Không chia sẻ được vị trí. Thử lại.'],
])('a position that %s may be sent again', async (_name, answer, text) => {
  // The answers are used in order: the first attempt fails, the second succeeds.
  const server = scriptServer({ [STATE]: nothingKnown, [PUSH]: [answer, { data: { shared: true } }] });
  const { sharing, share } = await approach();
  await moveTo(0);
  await share();
  await later(100);
  expect(toast.show).toHaveBeenCalledWith(text);
  expect(sharing.current.state).toBe('unavailable');
  await later(20_000);
  // By time and distance this position would be due, so its absence shows that a failed attempt
  // ends the automatic sending.
  await moveTo(100);
  expect(server.calls().filter((call) => call === PUSH)).toHaveLength(1); // nothing more is sent automatically
  await share();
  expect(sharing.current.state).toBe('sharing');
});

test('if the phone finds no position, the rider is told', async () => {
  scriptServer({ [STATE]: nothingKnown });
  // The phone does not answer at all, so the toast has to come from a time limit that ends within
  // the 60 s below.
  testDevice.set('position', 'hang');
  const { share } = await approach();
  await share();
  await later(60_000);
  expect(toast.show).toHaveBeenCalledWith('Không lấy được vị trí. Thử lại.');
});

// The limit lies between the two values used here: an accuracy of 200 is still sent, 201 is not.
test('an inaccurate position is not sent to the driver', async () => {
  const server = scriptServer({ [STATE]: nothingKnown, [PUSH]: { data: { shared: true } } });
  const { share } = await approach();
  const isAt = (accuracy: number) =>
    act(async () => void rememberFix({ lat: 10.7725, lng: 106.698, accuracy, sampledAt: Date.now() }));
  const phoneFinds = (accuracy: number) =>
    act(async () => testDevice.set('position', { latitude: 10.7725, longitude: 106.698, accuracy }));
  const sent = () => server.calls().filter((call) => call === PUSH).length;
  await isAt(201);
  await later(10);
  await share(); // asks the phone again
  await phoneFinds(201);
  expect(toast.show).toHaveBeenCalledWith('Không lấy được vị trí. Thử lại.');
  expect(sent()).toBe(0);
  await later(10);
  await share();
  await phoneFinds(200);
  await later(20_000);
  // More than ten seconds after the last push a position would be due, but this one is too
  // inaccurate, so the count stays at 1.
  await isAt(201);
  expect(sent()).toBe(1);

  testDevice.set('approximateLocation', true);
  testDevice.set('promptAnswer', 'granted');
  await share();
  await act(async () => testDevice.set('position', { latitude: 10.78, longitude: 106.71 }));
  await later(1_000);
  expect(sent()).toBe(2);
});

test('a repeated request from the driver is answered once, without asking the rider', async () => {
  // The server's state and the first notification carry the same time, so both are the same
  // request.
  const question = { data: { location: null, requestedAt: 'at-1' } };
  const server = scriptServer({ [STATE]: question, [PUSH]: { data: { shared: false } } });
  await moveTo(0);
  const { sharing, unmount } = await approach();
  await asks('at-1');
  await asks('at-2', 'another ride');
  await later(100);
  expect(server.calls().filter((call) => call === PUSH)).toHaveLength(1);
  expect(sharing.current.state).toBe('unavailable');
  expect(toast.show).not.toHaveBeenCalled();

  // The new hook has forgotten everything and reads 'at-1' from the server again. Only the stored
  // record keeps it from answering twice, and that record counts although no driver got the
  // position.
  await unmount(); // the app is started again
  await approach();
  expect(server.calls().filter((call) => call === PUSH)).toHaveLength(1);
  server.answer(PUSH, { data: { shared: true } });
  // Another time makes it another request, which is answered again.
  await asks('at-3');
  await later(100);
  expect(server.calls().filter((call) => call === PUSH)).toHaveLength(2);
});

test('a request that comes while the rider reads the chat is answered on their return', async () => {
  const server = scriptServer({ [STATE]: nothingKnown, [PUSH]: { data: { shared: true } } });
  await moveTo(0);
  const { sharing } = await approach();
  await leaveScreen();
  // The request is kept in the state of `useLocationRequests` and handed on once the screen is
  // focused again.
  await asks('at-1');
  await later(1_000);
  expect(server.calls()).not.toContain(PUSH);
  await returnToScreen();
  await later(1_000);
  expect(sharing.current.state).toBe('sharing');
});

// Either condition alone must stop the answer, and silently: the rider has tapped nothing, so a
// toast would come out of nowhere.
test.each<[string, Partial<Ride>, 'denied' | 'granted']>([
  ['a rider who shares no position', { shareLiveLocation: false }, 'granted'],
  ['a phone that may not read its position', {}, 'denied'],
])('the driver asks %s', async (_name, ride, locationPermission) => {
  testDevice.set('locationPermission', locationPermission);
  const server = scriptServer({ [STATE]: nothingKnown, [PUSH]: { data: { shared: true } } });
  await approach(ride);
  await asks('at-1');
  await later(10_000);
  expect(server.calls()).not.toContain(PUSH);
  expect(toast.show).not.toHaveBeenCalled();
});

test('after a restart, the position is still shared', async () => {
  // A known location takes precedence over the open request beside it, so sharing resumes without
  // a tap.
  const location = { lat: 10.7725, lng: 106.698, observedAt: new Date(time - 60_000).toISOString() };
  const server = scriptServer({
    [STATE]: { data: { location, requestedAt: 'at-1' } },
    [PUSH]: { data: { shared: true } },
  });
  const { sharing } = await approach();
  expect(sharing.current.state).toBe('sharing');
  // One metre is far below the 15 m, but the position known to the server is over a minute old, so
  // the longest pause has passed.
  await moveTo(1);
  expect(server.calls()).toContain(PUSH);
});

// The time of sending is 1,000,000. In the second row the last push lies 600,000 ms in the future,
// so it does not block. In the third only 2,000 ms have passed, which is too soon even for a jump
// of some 86 km.
test.each([
  ['the first one', null, true],
  ['on a phone whose clock was put back', { lat: 10.7725, lng: 106.698, at: 1_600_000 }, true],
  ['at once after another', { lat: 10, lng: 106.698, at: 998_000 }, false],
])('a position is sent: %s', (_name, last, sent) => {
  expect(mayPushPosition({ lat: 10.7725, lng: 106.698 }, last, 1_000_000)).toBe(sent);
});

test('the last 40 requests are remembered, and records that are not valid are left out', async () => {
  const KEY = 'rider_location_request_prompts_v1';
  // Of these four records only the first has a text as key and a number as time.
  await storage.set(KEY, JSON.stringify([{ key: `${id}:old`, handledAt: 1 }, { key: 7, handledAt: 1 }, null, []]));
  expect(await hasHandledRiderLocationRequest(id, 'old')).toBe(true);
  // Started without waiting for each other: if the writes did not queue up, they would read the
  // same old list and overwrite one another. With 'old' they make 41 records, so 'old' drops out.
  for (let count = 0; count < 40; count++) void rememberHandledRiderLocationRequest(id, `at-${count}`);
  // A repeated request moves to the front instead of being added twice, so the list stays at 40
  // and 'at-0' remains the last.
  await rememberHandledRiderLocationRequest(id, 'at-1');
  expect(await hasHandledRiderLocationRequest(id, 'old')).toBe(false);
  const keys = JSON.parse((await storage.get(KEY)) ?? '').map(({ key }: { key: string }) => key);
  expect([keys.length, keys[0], keys[39]]).toEqual([40, `${id}:at-1`, `${id}:at-0`]);

  // Text that is not valid JSON counts as an empty list.
  await storage.set(KEY, '{half');
  expect(await hasHandledRiderLocationRequest(id, 'at-1')).toBe(false);
  testDevice.set('storageWrites', 'fail');
  // The caller learns of the failed write, but the queue swallows the error; otherwise the write
  // of 'at-2' would never run.
  await expect(rememberHandledRiderLocationRequest(id, 'at-1')).rejects.toThrow();
  testDevice.set('storageWrites', undefined);
  await rememberHandledRiderLocationRequest(id, 'at-2');
  expect(await hasHandledRiderLocationRequest(id, 'at-2')).toBe(true);
});
