import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { connectSocket } from '@/core/api/connectSocket';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { createNetworkAction } from '@/core/network/networkAction';
import { useRideNoticeStore } from '../live/rideNoticeStore';
import type { RideCreateRequest } from '../record/bookingTypes';
import type { Ride } from '../record/ride';
import { aPlace, aRide } from '../record/testRides';
import { useBookingStore } from './bookingDraft';
import { useRideStore } from './rideStore';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const BOOK = 'POST /rides/';
const RESULT = 'GET /rides/create-result';
const UNKNOWN_KEY = { status: 404 };
const BEING_MADE = { status: 409, data: { code: 'IDEMPOTENCY_IN_PROGRESS' } };

const atSeven: RideCreateRequest = {
  vehicleType: 'BIKE',
  pickup: aPlace(),
  dropoff: aPlace({ lat: 10.81 }),
  scheduledAt: '2026-02-01T00:00:00.000Z',
};
const atEight = { ...atSeven, scheduledAt: '2026-02-01T01:00:00.000Z' };
const reservation = aRide({ status: 'RESERVED', scheduledAt: atSeven.scheduledAt });
const made = { data: { ride: reservation, candidates: [] } };

const store = () => useRideStore.getState();
const later = (ms: number) => jest.advanceTimersByTimeAsync(ms);

/** The rider presses, and the app goes into the background before the answer comes. */
async function pressAndLeave(booking: RideCreateRequest) {
  const leaving = new AbortController();
  const pressed = store().bookRide(booking, leaving.signal);
  await later(10);
  leaving.abort();
  expect(await pressed).toBeNull();
  expect(store()).toMatchObject({ booking: false, bookingUnsettled: true, error: null });
}

beforeEach(() => {
  jest.useFakeTimers();
  store().clear();
  useRideNoticeStore.getState().reset();
  useBookingStore.setState(useBookingStore.getInitialState(), true);
});

afterEach(() => {
  jest.useRealTimers();
});

test('a press cut off by another app has booked, and the ride appears by itself', async () => {
  const slowly = [UNKNOWN_KEY, BEING_MADE, BEING_MADE, BEING_MADE, made];
  const server = scriptServer({ [BOOK]: 'silent', [RESULT]: slowly });
  useBookingStore.getState().setPendingVoucherCode('ZUVO10');
  await pressAndLeave(atSeven);
  await later(16_000);
  expect(store()).toMatchObject({ activeRide: reservation, bookedRideId: reservation.id, bookingUnsettled: false });
  expect(useBookingStore.getState().pendingVoucherCode).toBeNull(); // it was for this booking
  const ofBooking = server.requests.filter(({ call }) => call === BOOK || call === RESULT);
  expect(new Set(ofBooking.map(({ headers }) => headers['Idempotency-Key'])).size).toBe(1);
});

test('a booking that never reached the server is over after some seconds, and can be sent again', async () => {
  const server = scriptServer({ [BOOK]: ['silent', made], [RESULT]: UNKNOWN_KEY });
  await pressAndLeave(atSeven);
  await later(16_000);
  expect(store()).toMatchObject({ activeRide: null, bookingUnsettled: false });
  const asked = server.requests.length;
  await later(60_000);
  expect(server.requests).toHaveLength(asked);
  expect((await store().bookRide(atSeven))?.id).toBe(reservation.id);
  const keys = server.requests.filter(({ call }) => call === BOOK).map(({ headers }) => headers['Idempotency-Key']);
  expect(keys).toEqual([keys[0], keys[0]]); // the first one may still be on its way
});

test('without a connection nothing is settled, and a later question finds the ride', async () => {
  scriptServer({ [BOOK]: 'silent', [RESULT]: 'lost' });
  await pressAndLeave(atSeven);
  await later(60_000);
  expect(store().bookingUnsettled).toBe(true);
  scriptServer({ [RESULT]: made });
  await later(60_000);
  expect(store().activeRide?.id).toBe(reservation.id);
});

test('pressed again with another time, the ride that was made already is shown instead of a second one', async () => {
  const server = scriptServer({ [BOOK]: 'silent', [RESULT]: made });
  await pressAndLeave(atSeven);
  expect(await store().bookRide(atEight)).toEqual(reservation);
  expect(server.calls().filter((call) => call === BOOK)).toHaveLength(1);
  expect(useRideNoticeStore.getState().notice?.message).toBe('Chuyến bạn đặt trước đó đã được ghi nhận.');
});

test('pressed again with another time after the first ride was cancelled, the second one is booked', async () => {
  const cancelled = { ...reservation, status: 'CANCELLED' };
  const second = aRide({ ...reservation, id: 'second', scheduledAt: atEight.scheduledAt });
  scriptServer({
    [BOOK]: ['silent', { data: { ride: second, candidates: [] } }],
    [RESULT]: { data: { ride: cancelled, candidates: [] } },
  });
  await pressAndLeave(atSeven);
  expect((await store().bookRide(atEight))?.id).toBe('second');
});

test.each([
  ['is a failure', { status: 400 }],
  ['is a page', { data: '<html>' }],
  ['names a ride that cannot be read', { data: { ride: { id: 'ride' } } }],
])('pressed again with another time while the answer %s, nothing is booked', async (_, answer) => {
  const server = scriptServer({ [BOOK]: 'silent', [RESULT]: answer });
  await pressAndLeave(atSeven);
  expect(await store().bookRide(atEight)).toBeNull();
  expect(store()).toMatchObject({ bookingUnsettled: true, error: expect.any(String) });
  expect(server.calls().filter((call) => call === BOOK)).toHaveLength(1);
});

test('a changed booking is asked about at once, although the app still waits to ask about the first', async () => {
  const second = { data: { ride: aRide({ id: 'second', scheduledAt: atEight.scheduledAt }), candidates: [] } };
  scriptServer({ [BOOK]: 'silent', [RESULT]: UNKNOWN_KEY });
  await pressAndLeave(atSeven);
  await later(7_500);
  scriptServer({ [BOOK]: 'silent', [RESULT]: [UNKNOWN_KEY, second] });
  await pressAndLeave(atEight);
  await later(10);
  expect(store().activeRide?.id).toBe('second');
  await later(8_000);
  expect(store()).toMatchObject({ activeRide: { id: 'second' }, bookingUnsettled: false });
});

test('the same booking, sent again, may be on its way as long as the first time', async () => {
  scriptServer({ [BOOK]: 'silent', [RESULT]: UNKNOWN_KEY });
  await pressAndLeave(atSeven);
  await later(14_000);
  await pressAndLeave(atSeven);
  await later(5_000);
  expect(store().bookingUnsettled).toBe(true);
  scriptServer({ [RESULT]: made });
  await later(10_000);
  expect(store().activeRide).toEqual(reservation);
});

test('a reservation found while another ride is under way does not take its place', async () => {
  const underWay = aRide({ id: 'under-way', status: 'ON_RIDE' });
  scriptServer({ [BOOK]: 'silent', [RESULT]: { ...made, afterMs: 500 } });
  await pressAndLeave(atSeven);
  useRideStore.setState({ activeRide: underWay });
  await later(500);
  expect(store()).toMatchObject({ activeRide: underWay, bookingUnsettled: false });
});

test('a ride found beside a reservation for later is shown: its driver may be on the way', async () => {
  const ride = aRide({ id: 'now', status: 'ACCEPTED' });
  scriptServer({ [BOOK]: 'silent', [RESULT]: { data: { ride, candidates: [] } } });
  useRideStore.setState({ activeRide: aRide({ status: 'RESERVED', scheduledPhase: 'OWNER_HELD' }) });
  await pressAndLeave({ ...atSeven, scheduledAt: undefined });
  await later(1);
  expect(store()).toMatchObject({ activeRide: { id: 'now' }, bookingUnsettled: false });
});

test('whoever signs in next does not get the ride', async () => {
  scriptServer({ [BOOK]: 'silent', [RESULT]: { ...made, afterMs: 500 } });
  await pressAndLeave(atSeven);
  await later(100);
  store().clear();
  await later(500);
  expect(store().activeRide).toBeNull();
});

test('after a lost connection the rider has their ride before they are told that nothing is confirmed', async () => {
  scriptServer({ [BOOK]: 'lost', [RESULT]: [UNKNOWN_KEY, UNKNOWN_KEY, made] }); // the server needs a moment for it
  const { signal } = new AbortController();
  const action = createNetworkAction(signal);
  const pressed = store().bookRide(atSeven, signal);
  await later(2_000);
  expect(await pressed).toEqual(reservation);
  action.dispose();
});

// --- the server tells of a ride before anybody knows what became of the booking ---

const now = { ...atSeven, scheduledAt: undefined };
const booked = (ride: Partial<Ride> = {}) =>
  aRide({
    id: 'booked',
    status: 'ACCEPTED',
    driverId: 'driver-1',
    pickupLat: now.pickup.lat,
    pickupLng: now.pickup.lng,
    dropoffLat: now.dropoff.lat,
    dropoffLng: now.dropoff.lng,
    createdAt: new Date().toISOString(),
    ...ride,
  });
const BUSY = { status: 503 };

/** A server whose socket tells of `open`, the ride that it names when it is asked. */
function followServer(open: Ride, script: Parameters<typeof scriptServer>[0]) {
  connectSocket('token');
  store().subscribeRealtime();
  const server = scriptServer({
    'GET /rides/open': { data: open },
    [`GET /rides/${open.id}`]: { data: open },
    ...script,
  });
  return { server, tell: (ride = open) => testSocket.emit('ride:updated', ride) };
}

afterEach(() => store().unsubscribeRealtime());

test.each<[string, ScriptedAnswer, object]>([
  ['its ride is seen at once', made, { activeRide: reservation }],
  ['it is known that there is none', UNKNOWN_KEY, { activeRide: null }],
])('once the connection is back, %s, although a question hangs since it was lost', async (_what, answer, known) => {
  const { server } = followServer(reservation, {
    [BOOK]: 'silent',
    [RESULT]: 'silent',
    'GET /rides/open': { data: null },
  });
  await pressAndLeave(atSeven);
  testSocket.emit('disconnect', 'transport close');
  testSocket.emit('connect');
  server.answer(RESULT, answer);
  await later(answer === made ? 2_000 : 18_000);
  expect(store()).toMatchObject({ ...known, bookingUnsettled: false });
});

test.each<[string, ScriptedAnswer]>([
  ['before its key is known', UNKNOWN_KEY],
  ['while its key is asked about', { data: { ride: booked(), candidates: [] }, afterMs: 400 }],
])('a press whose ride is found as the open one %s has succeeded', async (_when, answer) => {
  followServer(booked(), { [BOOK]: 'lost', [RESULT]: ['lost', answer] });
  const { signal } = new AbortController();
  const action = createNetworkAction(signal);
  const pressed = store().bookRide(now, signal);
  await later(2_000);
  expect((await pressed)?.id).toBe('booked');
  action.dispose();
});

test('a booking was refused because of a ride of another phone, and the refusal lost: that ride is seen', async () => {
  followServer(booked({ id: 'other', dropoffLat: 10.9 }), { [BOOK]: 'lost', [RESULT]: UNKNOWN_KEY });
  const { signal } = new AbortController();
  const action = createNetworkAction(signal);
  const pressed = store().bookRide(now, signal);
  await later(2_000);
  expect((await pressed)?.id).toBe('other');
  expect(store()).toMatchObject({ activeRide: { id: 'other' }, bookedRideId: null });
  action.dispose();
});

test('a press that still waits for its lost ride leaves the next press alone', async () => {
  scriptServer({ [BOOK]: ['lost', 'silent'], [RESULT]: 'silent' });
  const { signal } = new AbortController();
  const action = createNetworkAction(signal);
  const first = expect(store().bookRide(now, signal)).rejects.toThrow('Network Error');
  while (!store().bookingUnsettled) await later(100);
  const leaving = new AbortController();
  const second = store().bookRide(now, leaving.signal);
  await later(2_000);
  await first;
  expect(store().booking).toBe(true); // a third press would book again
  leaving.abort();
  await second;
  action.dispose();
});

test('a ride told by an event, and cancelled, is not booked again by the late answer', async () => {
  const cancelled = { ...booked(), status: 'CANCELLED', cancelledBy: 'RIDER' };
  const { server, tell } = followServer(booked(), {
    [BOOK]: ['silent', { data: { ride: cancelled, candidates: [] }, afterMs: 1_000 }],
    [RESULT]: UNKNOWN_KEY,
    'POST /rides/booked/cancel': { data: cancelled },
    'GET /rides/open': { data: null },
  });
  await pressAndLeave(now);
  const pressed = store().bookRide(now);
  await later(10);
  server.answer(RESULT, { data: { ride: booked(), candidates: [] } });
  tell();
  await later(10);
  expect((await pressed)?.id).toBe('booked');
  await store().cancelActive('Khách huỷ');
  await later(2_000);
  expect(server.calls().filter((call) => call === BOOK)).toHaveLength(2);
});

test('a ride that its driver has cancelled does not come back with a late answer about its booking', async () => {
  const { server, tell } = followServer(booked(), { [BOOK]: 'silent', [RESULT]: BUSY });
  await pressAndLeave(now);
  await later(10);
  expect(store().activeRide?.id).toBe('booked');
  server.answer(RESULT, { data: { ride: booked(), candidates: [] }, afterMs: 500 });
  await later(1_000);
  server.answer('GET /rides/open', { data: null });
  tell(booked({ status: 'CANCELLED', cancelledBy: 'DRIVER' }));
  await later(600);
  expect(store().activeRide).toBeNull();
});

test.each([
  ['the key is asked about in vain', 100],
  ['nobody knows what became of the booking', 30_000],
])('a driver who has accepted is seen at once while %s', async (_when, afterMs) => {
  const { server, tell } = followServer(booked(), { [BOOK]: { status: 502 }, [RESULT]: BUSY });
  const pressed = store().bookRide(now, new AbortController().signal);
  await later(afterMs);
  tell();
  await later(3_000);
  await pressed;
  expect(store()).toMatchObject({ activeRide: { id: 'booked' }, booking: false });
  expect(server.calls().filter((call) => call === BOOK)).toHaveLength(1);
});

test('a driver who has accepted is seen at once although the answer to the booking never comes', async () => {
  const { tell } = followServer(booked(), { [BOOK]: 'silent', [RESULT]: { data: { ride: booked(), candidates: [] } } });
  const pressed = store().bookRide(now, new AbortController().signal);
  await later(500);
  tell();
  await later(3_000);
  await pressed;
  expect(store()).toMatchObject({ activeRide: { id: 'booked' }, bookedRideId: 'booked', bookingUnsettled: false });
});

test.each([
  ['its ride', {}, 900],
  ['another ride of theirs', { dropoffLat: 10.9 }, 9_000],
])('an event about %s does not cut off a booking that is answered in time', async (_which, ride, afterMs) => {
  const { server, tell } = followServer(booked(), { [BOOK]: { data: { ride: booked(), candidates: [] }, afterMs } });
  const pressed = store().bookRide(now, new AbortController().signal);
  await later(100);
  tell(booked(ride));
  await later(afterMs);
  expect((await pressed)?.id).toBe('booked');
  expect(server.calls().filter((call) => call === BOOK)).toHaveLength(1);
});

test.each<[string, Partial<Ride>]>([
  ['to another place', { dropoffLat: 10.9 }],
  ['from before', { createdAt: '2026-01-31T01:30:00.000Z' }],
  ['reserved for this time', { scheduledAt: atSeven.scheduledAt }],
])('a ride of theirs %s is shown, but not taken for the booking, which keeps its key', async (_which, ride) => {
  const older = booked({ id: 'older', ...ride });
  const { server, tell } = followServer(older, { [BOOK]: ['lost', made], [RESULT]: BUSY });
  await pressAndLeave(now);
  tell();
  await later(3_000);
  expect(store()).toMatchObject({ activeRide: { id: 'older' }, bookingUnsettled: true });
  tell({ ...older, status: 'CANCELLED' });
  await store().bookRide(now);
  const keys = server.requests.filter(({ call }) => call === BOOK).map(({ headers }) => headers['Idempotency-Key']);
  expect(keys).toEqual([keys[0], keys[0]]);
});

test('a ride that has ended says nothing about the booking', async () => {
  const { tell } = followServer(booked(), { [BOOK]: 'silent', [RESULT]: BUSY, 'GET /rides/open': { data: null } });
  await pressAndLeave(now);
  tell(booked({ status: 'CANCELLED' }));
  tell(booked({ status: 'COMPLETED' }));
  await later(3_000);
  expect(store()).toMatchObject({ activeRide: null, cancelledRideId: null, bookingUnsettled: true });
});
