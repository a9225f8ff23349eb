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

/** The rider books, and another app comes to the front before the answer arrives. */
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

test('a booking interrupted by another app is found, and its ride appears automatically', async () => {
  const slowly = [UNKNOWN_KEY, BEING_MADE, BEING_MADE, BEING_MADE, made];
  const server = scriptServer({ [BOOK]: 'silent', [RESULT]: slowly });
  useBookingStore.getState().setPendingVoucherCode('ZUVO10');
  await pressAndLeave(atSeven);
  await later(16_000);
  expect(store()).toMatchObject({ activeRide: reservation, bookedRideId: reservation.id, bookingUnsettled: false });
  expect(useBookingStore.getState().pendingVoucherCode).toBeNull(); // the code was for this booking
  const ofBooking = server.requests.filter(({ call }) => call === BOOK || call === RESULT);
  expect(new Set(ofBooking.map(({ headers }) => headers['Idempotency-Key'])).size).toBe(1);
});

test('a booking that never reached the server ends after some seconds, and can be sent again', async () => {
  const server = scriptServer({ [BOOK]: ['silent', made], [RESULT]: UNKNOWN_KEY });
  await pressAndLeave(atSeven);
  await later(16_000);
  expect(store()).toMatchObject({ activeRide: null, bookingUnsettled: false });
  const asked = server.requests.length;
  await later(60_000);
  expect(server.requests).toHaveLength(asked);
  expect((await store().bookRide(atSeven))?.id).toBe(reservation.id);
  const keys = server.requests.filter(({ call }) => call === BOOK).map(({ headers }) => headers['Idempotency-Key']);
  expect(keys).toEqual([keys[0], keys[0]]); // the first request may still arrive
});

test('without a connection the outcome stays open, and a later request finds the ride', async () => {
  scriptServer({ [BOOK]: 'silent', [RESULT]: 'lost' });
  await pressAndLeave(atSeven);
  await later(60_000);
  expect(store().bookingUnsettled).toBe(true);
  scriptServer({ [RESULT]: made });
  await later(60_000);
  expect(store().activeRide?.id).toBe(reservation.id);
});

test('a booking with another time shows the ride of the first booking instead of making a second one', async () => {
  const server = scriptServer({ [BOOK]: 'silent', [RESULT]: made });
  await pressAndLeave(atSeven);
  expect(await store().bookRide(atEight)).toEqual(reservation);
  expect(server.calls().filter((call) => call === BOOK)).toHaveLength(1);
  expect(useRideNoticeStore.getState().notice?.message).toBe('Chuyến bạn đặt trước đó đã được ghi nhận.');
});

test('if the first ride was cancelled, a booking with another time makes a new ride', async () => {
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
])('a booking with another time is not sent while the answer about the first %s', async (_, answer) => {
  const server = scriptServer({ [BOOK]: 'silent', [RESULT]: answer });
  await pressAndLeave(atSeven);
  expect(await store().bookRide(atEight)).toBeNull();
  expect(store()).toMatchObject({ bookingUnsettled: true, error: expect.any(String) });
  expect(server.calls().filter((call) => call === BOOK)).toHaveLength(1);
});

test('the server is asked about a changed booking at once, without waiting for the first one', async () => {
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

test('a booking that is sent again gets the full time to arrive once more', async () => {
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

test('a reservation that is found does not replace a ride under way', async () => {
  const underWay = aRide({ id: 'under-way', status: 'ON_RIDE' });
  scriptServer({ [BOOK]: 'silent', [RESULT]: { ...made, afterMs: 500 } });
  await pressAndLeave(atSeven);
  useRideStore.setState({ activeRide: underWay });
  await later(500);
  expect(store()).toMatchObject({ activeRide: underWay, bookingUnsettled: false });
});

test('a booked ride that is found replaces a reservation, because its driver may be on the way', async () => {
  const ride = aRide({ id: 'now', status: 'ACCEPTED' });
  scriptServer({ [BOOK]: 'silent', [RESULT]: { data: { ride, candidates: [] } } });
  useRideStore.setState({ activeRide: aRide({ status: 'RESERVED', scheduledPhase: 'OWNER_HELD' }) });
  await pressAndLeave({ ...atSeven, scheduledAt: undefined });
  await later(1);
  expect(store()).toMatchObject({ activeRide: { id: 'now' }, bookingUnsettled: false });
});

test('the next account does not get the ride', async () => {
  scriptServer({ [BOOK]: 'silent', [RESULT]: { ...made, afterMs: 500 } });
  await pressAndLeave(atSeven);
  await later(100);
  store().clear();
  await later(500);
  expect(store().activeRide).toBeNull();
});

test('if the ride is found soon after a lost connection, the booking does not fail', async () => {
  // The server needs some time for the booking.
  scriptServer({ [BOOK]: 'lost', [RESULT]: [UNKNOWN_KEY, UNKNOWN_KEY, made] });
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

/** A server with the open ride `open`. `tell` sends an event about it. */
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
  ['the ride is found at once', made, { activeRide: reservation }],
  ['it is clear that there is no ride', UNKNOWN_KEY, { activeRide: null }],
])('after a reconnection %s, even if an earlier request still hangs', async (_what, answer, known) => {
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
])('a booking succeeds if its ride is found as the open ride %s', async (_when, answer) => {
  followServer(booked(), { [BOOK]: 'lost', [RESULT]: ['lost', answer] });
  const { signal } = new AbortController();
  const action = createNetworkAction(signal);
  const pressed = store().bookRide(now, signal);
  await later(2_000);
  expect((await pressed)?.id).toBe('booked');
  action.dispose();
});

test('if a booking was refused because of a ride from another phone, and the refusal is lost, that ride is shown', async () => {
  followServer(booked({ id: 'other', dropoffLat: 10.9 }), { [BOOK]: 'lost', [RESULT]: UNKNOWN_KEY });
  const { signal } = new AbortController();
  const action = createNetworkAction(signal);
  const pressed = store().bookRide(now, signal);
  await later(2_000);
  expect((await pressed)?.id).toBe('other');
  expect(store()).toMatchObject({ activeRide: { id: 'other' }, bookedRideId: null });
  action.dispose();
});

test('a booking that still waits for its lost answer does not affect the next booking', async () => {
  scriptServer({ [BOOK]: ['lost', 'silent'], [RESULT]: 'silent' });
  const { signal } = new AbortController();
  const action = createNetworkAction(signal);
  const first = expect(store().bookRide(now, signal)).rejects.toThrow('Network Error');
  while (!store().bookingUnsettled) await later(100);
  const leaving = new AbortController();
  const second = store().bookRide(now, leaving.signal);
  await later(2_000);
  await first;
  expect(store().booking).toBe(true); // otherwise a third press could book again
  leaving.abort();
  await second;
  action.dispose();
});

test('a ride that was found through an event and then cancelled is not booked again', async () => {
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

test('a late answer about the booking does not bring back a ride that its driver has cancelled', async () => {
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
  ['the server is asked about the booking', 100],
  ['the outcome of the booking is still unknown', 30_000],
])('an accepted ride is shown at once while %s', async (_when, afterMs) => {
  const { server, tell } = followServer(booked(), { [BOOK]: { status: 502 }, [RESULT]: BUSY });
  const pressed = store().bookRide(now, new AbortController().signal);
  await later(afterMs);
  tell();
  await later(3_000);
  await pressed;
  expect(store()).toMatchObject({ activeRide: { id: 'booked' }, booking: false });
  expect(server.calls().filter((call) => call === BOOK)).toHaveLength(1);
});

test('an accepted ride is shown at once although the answer to the booking never comes', async () => {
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
  ['another ride of the rider', { dropoffLat: 10.9 }, 9_000],
])('an event about %s does not interrupt a booking that is answered in time', async (_which, ride, afterMs) => {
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
])('another ride of the rider (%s) is shown, but the booking stays open and keeps its key', async (_which, ride) => {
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

test('events about rides that have ended do not settle the booking', async () => {
  const { tell } = followServer(booked(), { [BOOK]: 'silent', [RESULT]: BUSY, 'GET /rides/open': { data: null } });
  await pressAndLeave(now);
  tell(booked({ status: 'CANCELLED' }));
  tell(booked({ status: 'COMPLETED' }));
  await later(3_000);
  expect(store()).toMatchObject({ activeRide: null, cancelledRideId: null, bookingUnsettled: true });
});
