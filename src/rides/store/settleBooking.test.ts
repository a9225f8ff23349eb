import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { scriptServer } from '@/core/api/scriptedServer';
import { createNetworkAction } from '@/core/network/networkAction';
import { useRideNoticeStore } from '../live/rideNoticeStore';
import type { RideCreateRequest } from '../record/bookingTypes';
import { aPlace, aRide } from '../record/testRides';
import { useBookingStore } from './bookingDraft';
import { useRideStore } from './rideStore';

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
  const settling = store().settleBooking();
  await later(15_000);
  expect(await settling).toEqual(reservation);
  expect(store()).toMatchObject({ activeRide: reservation, bookedRideId: reservation.id, bookingUnsettled: false });
  expect(useBookingStore.getState().pendingVoucherCode).toBeNull(); // it was for this booking
  expect(new Set(server.requests.map(({ headers }) => headers['Idempotency-Key'])).size).toBe(1);
});

test('a booking that never reached the server is over after some seconds, and can be sent again', async () => {
  const server = scriptServer({ [BOOK]: ['silent', made], [RESULT]: UNKNOWN_KEY });
  await pressAndLeave(atSeven);
  const settling = store().settleBooking();
  await later(15_000);
  expect(await settling).toBeNull();
  expect(store()).toMatchObject({ activeRide: null, bookingUnsettled: false });
  const asked = server.requests.length;
  await store().settleBooking();
  expect(server.requests).toHaveLength(asked);
  expect((await store().bookRide(atSeven))?.id).toBe(reservation.id);
  const keys = server.requests.filter(({ call }) => call === BOOK).map(({ headers }) => headers['Idempotency-Key']);
  expect(keys).toEqual([keys[0], keys[0]]); // the first one may still be on its way
});

test('without a connection nothing is settled, and the next question finds the ride', async () => {
  scriptServer({ [BOOK]: 'silent', [RESULT]: { status: 400 } });
  await pressAndLeave(atSeven);
  const settling = store().settleBooking();
  await later(1);
  expect(await settling).toBeNull();
  expect(store().bookingUnsettled).toBe(true);
  scriptServer({ [RESULT]: made });
  const again = store().settleBooking();
  await later(1);
  expect((await again)?.id).toBe(reservation.id);
});

test('pressed again with another time, the ride that was made already is shown instead of a second one', async () => {
  const server = scriptServer({ [BOOK]: 'silent', [RESULT]: made });
  await pressAndLeave(atSeven);
  expect(await store().bookRide(atEight)).toEqual(reservation);
  expect(server.calls().filter((call) => call === BOOK)).toHaveLength(1);
  expect(useBookingStore.getState().scheduledAt?.toISOString()).toBe(atSeven.scheduledAt);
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

test('a reservation found while another ride is under way does not take its place', async () => {
  scriptServer({ [BOOK]: 'silent', [RESULT]: made });
  await pressAndLeave(atSeven);
  const underWay = aRide({ id: 'under-way', status: 'ON_RIDE' });
  useRideStore.setState({ activeRide: underWay });
  const settling = store().settleBooking();
  await later(1);
  expect(await settling).toBeNull();
  expect(store()).toMatchObject({ activeRide: underWay, bookingUnsettled: false });
});

test('a ride found beside a reservation for later is shown: its driver may be on the way', async () => {
  const ride = aRide({ id: 'now', status: 'ACCEPTED' });
  scriptServer({ [BOOK]: 'silent', [RESULT]: { data: { ride, candidates: [] } } });
  useRideStore.setState({ activeRide: aRide({ status: 'RESERVED', scheduledPhase: 'OWNER_HELD' }) });
  await pressAndLeave({ ...atSeven, scheduledAt: undefined });
  const settling = store().settleBooking();
  await later(1);
  expect((await settling)?.id).toBe('now');
  expect(store()).toMatchObject({ activeRide: { id: 'now' }, bookingUnsettled: false });
});

test('whoever signs in next does not get the ride', async () => {
  scriptServer({ [BOOK]: 'silent', [RESULT]: { ...made, afterMs: 500 } });
  await pressAndLeave(atSeven);
  const settling = store().settleBooking();
  await later(100);
  store().clear();
  await later(500);
  expect(await settling).toBeNull();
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
