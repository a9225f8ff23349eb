import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { setApiAuthToken } from '@/core/api/apiToken';
import { connectSocket } from '@/core/api/connectSocket';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { createNetworkAction } from '@/core/network/networkAction';
import { testDevice } from '@/platform/testDevice';
import { useRideNoticeStore } from '../live/rideNoticeStore';
import type { RideCreateRequest } from '../record/bookingTypes';
import type { Ride, RideStatus } from '../record/ride';
import { aPlace, aRide } from '../record/testRides';
import { useBookingStore } from './bookingDraft';
import { useRideStore } from './rideStore';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const { id } = aRide();
const BOOK = 'POST /rides/';
const RESULT = 'GET /rides/create-result';
const OPEN = 'GET /rides/open';
const ALL = 'GET /rides/';
const READ = `GET /rides/${id}`;
const CANCEL = `POST /rides/${id}/cancel`;

const booking: RideCreateRequest = { vehicleType: 'BIKE', pickup: aPlace(), dropoff: aPlace({ lat: 10.81 }) };
const store = () => useRideStore.getState();
const draft = () => useBookingStore.getState();
const notice = () => useRideNoticeStore.getState().notice?.message;
const pushed = (ride: Partial<Ride>) => testSocket.emit('ride:updated', aRide(ride));
const accepted = (ride: Partial<Ride> = {}) => aRide({ status: 'ACCEPTED', driverId: 'driver-1', ...ride });

/** An answer that comes when the test says so. */
function later() {
  let come: (answer: ScriptedAnswer) => void = () => {};
  const answer = new Promise<ScriptedAnswer>((resolve) => {
    come = resolve;
  });
  return { answer: () => answer, come };
}
const sent = () => new Promise(setImmediate);

const reconnect = () => {
  testSocket.emit('disconnect', 'transport close');
  testSocket.emit('connect');
  jest.advanceTimersByTime(2_000);
};

beforeEach(() => {
  jest.useFakeTimers({ doNotFake: ['setImmediate'] });
  connectSocket('token');
  store().clear();
  useRideNoticeStore.getState().reset();
  useBookingStore.setState(useBookingStore.getInitialState(), true);
  store().subscribeRealtime();
});

afterEach(() => {
  jest.useRealTimers();
  store().unsubscribeRealtime();
});

// --- booking ---

test('a ride under way blocks another booking, a reservation does not', async () => {
  const server = scriptServer({ [BOOK]: { data: { ride: aRide({ id: 'new' }), candidates: [] } } });
  useRideStore.setState({ activeRide: aRide() });
  expect(await store().bookRide(booking)).toBeNull();
  expect(store().error).toBe('Bạn đang có chuyến chưa kết thúc. Hoàn tất chuyến hiện tại rồi mới đặt chuyến khác.');
  expect(server.requests).toHaveLength(0);

  useRideStore.setState({ activeRide: aRide({ status: 'RESERVED', scheduledPhase: 'OWNER_HELD' }) });
  const pressedTwice = await Promise.all([store().bookRide(booking), store().bookRide(booking)]);
  expect(pressedTwice.map((ride) => ride?.id)).toEqual(['new', undefined]);
  expect(store()).toMatchObject({ activeRide: { id: 'new' }, booking: false, error: null });
});

test('a search that ends with the booking tells so and leaves no ride', async () => {
  const ride = aRide({ status: 'CANCELLED', cancelReason: 'NO_DRIVER_FOUND' });
  scriptServer({ [BOOK]: { data: { ride, candidates: [] } } });
  expect(await store().bookRide(booking)).toEqual(ride);
  expect(store()).toMatchObject({ activeRide: null, cancelledRideId: id });
  expect(notice()).toBe('Các bác tài đang bận mong bạn vui lòng thử lại sau ít phút');

  scriptServer({ [BOOK]: { data: { ride: aRide({ id: 'next' }), candidates: [] } } });
  await store().bookRide(booking);
  expect(notice()).toBeUndefined(); // it would contradict the new search
});

test('whoever stops the search of a ride that was found again has its trip in the booking form', async () => {
  const ride = aRide({ riderNote: 'Cổng sau', intermediateDestinationLat: 10.78, intermediateDestinationLng: 106.69 });
  const cancelled = { data: { ...ride, status: 'CANCELLED', cancelledBy: 'RIDER' } };
  scriptServer({ [BOOK]: 'lost', [RESULT]: { data: { ride, candidates: [] } }, [CANCEL]: cancelled });
  await store().bookRide(booking);
  await store().cancelActive('Khách huỷ', { confirmedSearching: true });
  expect(draft()).toMatchObject({
    riderNote: 'Cổng sau',
    dropoff: { address: ride.dropoffAddress },
    intermediateDestination: { address: '10.780000, 106.690000' },
  });
});

test('a ride whose answer was lost is looked for as soon as the connection broke', async () => {
  scriptServer({ [BOOK]: 'lost', [RESULT]: { data: { ride: aRide(), candidates: [] } } });
  const { signal } = new AbortController();
  const action = createNetworkAction(signal);
  const pressed = store().bookRide(booking, signal);
  await jest.advanceTimersByTimeAsync(100);
  expect(store().activeRide?.id).toBe(id);
  await pressed;
  action.dispose();
});

test('a ride booked by somebody who has signed out meanwhile stays out of the next account', async () => {
  const answer = later();
  scriptServer({ [BOOK]: answer.answer });
  setApiAuthToken('former');
  const pressed = store().bookRide(booking);
  await sent();
  setApiAuthToken('next');
  store().clear();
  answer.come({ data: { ride: aRide(), candidates: [] } });
  expect(await pressed).toBeNull();
  expect(store().activeRide).toBeNull();
});

test('a booking that is not settled stays the same one while the rider looks at an earlier reservation', async () => {
  const reserved = aRide({ status: 'RESERVED', scheduledPhase: 'OWNER_HELD' });
  const server = scriptServer({
    [BOOK]: 'lost',
    [RESULT]: { status: 404 },
    [OPEN]: { data: reserved },
    [READ]: { data: reserved },
  });
  await store().bookRide(booking);
  await store().restoreOpenRide();
  expect(store().bookingUnsettled).toBe(true);
  await store().bookRide(booking);
  const keys = server.requests.filter(({ call }) => call === BOOK).map(({ headers }) => headers['Idempotency-Key']);
  expect(keys).toEqual([keys[0], keys[0]]);
});

test('a refusal is kept for the screen, a lost connection is told by its action', async () => {
  const refusal = { code: 'RIDE_FARE_CHANGED', error: 'Giá vừa thay đổi.' };
  scriptServer({ [BOOK]: [{ status: 409, data: refusal }, 'lost'], [RESULT]: { status: 404 } });
  expect(await store().bookRide(booking)).toBeNull();
  expect(store()).toMatchObject({ bookingErrorCode: refusal.code, error: refusal.error, booking: false });

  const { signal } = new AbortController();
  const action = createNetworkAction(signal);
  const pressed = expect(store().bookRide(booking, signal)).rejects.toThrow('Network Error');
  await jest.advanceTimersByTimeAsync(60_000);
  await pressed;
  action.dispose();
  expect(store().booking).toBe(false);
});

test('a booking that the server took without naming its ride is looked up, and never leaves the button busy', async () => {
  const nameless = { data: {} };
  const server = scriptServer({
    [BOOK]: nameless,
    [RESULT]: [nameless, { data: { ride: aRide(), candidates: null } }],
  });
  expect(await store().bookRide(booking)).toBeNull();
  expect(store()).toMatchObject({ booking: false, error: expect.stringContaining('Chưa xác nhận được kết quả') });
  expect((await store().bookRide(booking))?.id).toBe(id);
  expect(store()).toMatchObject({ booking: false, activeRide: { id } });
  const keys = server.requests.map(({ headers }) => headers['Idempotency-Key']).filter(Boolean);
  expect(new Set(keys).size).toBe(1); // all of it was one booking
});

test('a reservation found again and cancelled does not stand in for the one booked anew', async () => {
  const reservation = (ride: Partial<Ride>) => aRide({ status: 'RESERVED', scheduledPhase: 'OWNER_HELD', ...ride });
  const cancelled = reservation({ status: 'CANCELLED', cancelledBy: 'RIDER' });
  let lost = true;
  let firstKey: unknown;
  const server = scriptServer({
    [BOOK]: ({ headers }) => {
      firstKey ??= headers['Idempotency-Key'];
      if (lost) return 'lost';
      const ride = headers['Idempotency-Key'] === firstKey ? cancelled : reservation({ id: 'anew' });
      return { data: { ride, candidates: [] } };
    },
    [RESULT]: 'lost',
    [OPEN]: { data: reservation({}) },
    [READ]: { data: reservation({}) },
    [CANCEL]: { data: cancelled },
  });
  const pressed = store().bookRide(booking);
  await jest.advanceTimersByTimeAsync(60_000);
  await pressed;
  await store().restoreOpenRide();
  expect((await store().cancelActive('Khách hủy lịch đặt trước'))?.status).toBe('CANCELLED');
  lost = false;
  expect((await store().bookRide(booking))?.id).toBe('anew');
  expect(server.calls().filter((call) => call === BOOK)).toHaveLength(3);
});

// --- finding the ride again ---

test('screens that open together share one read of the open ride', async () => {
  const server = scriptServer({ [OPEN]: { data: accepted() } });
  const found = await Promise.all([store().restoreOpenRide(), store().restoreOpenRide()]);
  expect(found.map((ride) => ride?.id)).toEqual([id, id]);
  expect(server.calls().filter((call) => call === OPEN)).toHaveLength(1);
});

test.each([
  ['an event that names it', () => pushed({})],
  ['an event that says nothing', () => testSocket.emit('ride:updated', {})],
])('a ride made while the app looks for one is found by %s', async (_name, announce) => {
  const answer = later();
  scriptServer({ [OPEN]: [answer.answer, { data: accepted() }], [READ]: { data: accepted() } });
  const looking = store().restoreOpenRide();
  await sent();
  announce();
  answer.come({ data: null });
  expect(await looking).toBeNull();
  await sent();
  expect(store().activeRide?.id).toBe(id);
});

test.each<[string, Ride | null, RideStatus | undefined]>([
  ['whose driver cancels', null, undefined],
  ['whose driver arrives', accepted({ status: 'ARRIVED' }), 'ARRIVED'],
])('a ride %s while the app looks for it is looked for again', async (_name, open, shown) => {
  const late = later();
  scriptServer({ [OPEN]: [late.answer, { data: open }] });
  const looking = store().restoreOpenRide();
  await sent();
  pushed(open ?? accepted({ status: 'CANCELLED', cancelledBy: 'DRIVER' }));
  await sent();
  late.come({ data: accepted() });
  await looking;
  expect(store().activeRide?.status).toBe(shown);
});

test('a driver who has accepted is seen although an earlier question has no answer', async () => {
  scriptServer({ [OPEN]: ['silent', { data: accepted() }] });
  void store().restoreOpenRide();
  await sent();
  pushed(accepted());
  await sent();
  expect(store().activeRide?.id).toBe(id);
});

test.each<[string, Ride | null]>([
  ['is looking for the ride', null],
  ['is reading the ride', aRide()],
])('a driver who accepts while the app %s and its socket has yet to connect is seen', async (_name, known) => {
  const answer = later();
  const answers = [answer.answer, { data: accepted() }];
  scriptServer({ [OPEN]: answers, [READ]: answers });
  useRideStore.setState({ activeRide: known });
  const looking = known ? store().refreshActive() : store().restoreOpenRide();
  await sent();
  testSocket.emit('connect');
  answer.come({ data: known });
  await looking;
  await jest.advanceTimersByTimeAsync(2_000);
  await store().refreshActive(); // as the recovery does
  expect(store().activeRide?.status).toBe('ACCEPTED');
});

test('a ride made while another app was in front is found on the way back', async () => {
  scriptServer({ [OPEN]: { data: accepted() }, [READ]: { data: accepted() } });
  testDevice.set('appState', 'background');
  testDevice.set('appState', 'active');
  await sent();
  expect(store().activeRide?.id).toBe(id);
});

test('what the socket brings during a restore counts more than its answer', async () => {
  const answer = later();
  scriptServer({ [OPEN]: answer.answer, [READ]: { data: accepted() } });
  useRideStore.setState({ activeRide: accepted() });
  const restoring = store().restoreOpenRide();
  pushed({ status: 'ARRIVED', driverId: 'driver-1' });
  answer.come({ data: accepted() });
  expect((await restoring)?.status).toBe('ARRIVED');
  expect(store().activeRide?.status).toBe('ARRIVED');
});

test('without an answer about the open ride, the list of rides tells it', async () => {
  const rides = [aRide({ id: 'old', status: 'COMPLETED' }), accepted(), aRide({ id: 'later', status: 'RESERVED' })];
  scriptServer({ [OPEN]: { status: 404 }, [ALL]: { data: rides }, [READ]: { status: 404 } });
  expect((await store().restoreOpenRide())?.id).toBe(id);
});

test.each<[string, Partial<Ride> | number, RideStatus | undefined]>([
  ['was paid meanwhile', { status: 'COMPLETED' }, 'COMPLETED'],
  ['was cancelled meanwhile', { status: 'CANCELLED', cancelledBy: 'DRIVER' }, undefined],
  ['is unknown to the server', 404, undefined],
  ['is kept from the rider', 403, undefined],
])('a ride that %s and is not open any more', async (_name, ride, left) => {
  const answer = typeof ride === 'number' ? { status: ride } : { data: accepted(ride) };
  scriptServer({ [OPEN]: { data: null }, [READ]: answer });
  useRideStore.setState({ activeRide: accepted() });
  for (let look = 0; look < 2; look += 1) {
    await store().restoreOpenRide({ isOffScreen: true });
    expect(store().activeRide?.status).toBe(left);
  }
});

test('a ride that has ended stays until the rider can be told how', async () => {
  const cancelled = accepted({ status: 'CANCELLED', cancelledByAdmin: true });
  scriptServer({ [OPEN]: { data: null }, [READ]: [{ status: 500 }, { data: cancelled }] });
  useRideStore.setState({ activeRide: accepted() });
  expect((await store().restoreOpenRide())?.id).toBe(id);
  await store().refreshActive(); // as the recovery does
  expect(store().activeRide).toBeNull();
  expect(notice()).toBe('zuvo đã huỷ chuyến.');
});

test('the ride at hand that was paid since the server named it as open is shown as paid', async () => {
  scriptServer({ [OPEN]: { data: accepted() }, [READ]: { data: accepted({ status: 'COMPLETED' }) } });
  useRideStore.setState({ activeRide: accepted() });
  expect((await store().restoreOpenRide())?.status).toBe('COMPLETED');
});

test('a search that has failed since the server named it is told', async () => {
  const failed = aRide({ status: 'CANCELLED', cancelReason: 'NO_DRIVER_FOUND' });
  scriptServer({ [OPEN]: { data: aRide() }, [READ]: { data: failed } });
  await store().restoreOpenRide();
  await store().refreshActive(); // as the recovery does
  expect(store().activeRide).toBeNull();
  expect(notice()).toBe('Các bác tài đang bận mong bạn vui lòng thử lại sau ít phút');
});

test('a ride that is found leaves the booking alone that the rider puts together', async () => {
  scriptServer({ [OPEN]: { data: aRide({ status: 'RESERVED', vehicleType: 'CAR_GAS_6' }) } });
  await store().restoreOpenRide();
  expect([store().activeRide?.id, draft().vehicleType]).toEqual([id, 'BIKE']);
});

test.each<[string, Partial<Ride>, Partial<Ride> | null, Partial<Ride>]>([
  ['brings news', { status: 'ARRIVED' }, null, { status: 'ARRIVED' }],
  ['knows fewer changes of the drop-off', { status: 'ON_RIDE', dropoffChangeCount: 1 }, null, { status: 'ACCEPTED' }],
  ['is slower than an event', { status: 'ACCEPTED' }, { status: 'ARRIVED' }, { status: 'ARRIVED' }],
  [
    'says that the ride is over',
    { status: 'COMPLETED', dropoffChangeCount: 2 },
    { status: 'ARRIVED' },
    { status: 'COMPLETED' },
  ],
])('a refresh that %s', async (_name, answered, event, shown) => {
  const answer = later();
  const server = scriptServer({ [READ]: answer.answer });
  useRideStore.setState({ activeRide: accepted({ dropoffChangeCount: 2 }) });
  const refreshing = [store().refreshActive(), store().refreshActive()];
  if (event) pushed({ dropoffChangeCount: 2, ...event });
  answer.come({ data: accepted({ dropoffChangeCount: 2, ...answered }) });
  await Promise.all(refreshing);
  expect(store().activeRide).toMatchObject(shown);
  expect(server.requests).toHaveLength(1);
});

test('a refresh tells when the ride has still to be read', async () => {
  const server = scriptServer({ [READ]: { status: 500 } });
  useRideStore.setState({ activeRide: accepted() });
  expect(await store().refreshActive()).toBe(false);
  server.answer(READ, { data: accepted() });
  expect(await store().refreshActive()).toBe(true);
});

test('a late word that the ride before was paid does not take the next one off the screen', async () => {
  const answer = later();
  scriptServer({ [READ]: answer.answer });
  useRideStore.setState({ activeRide: accepted() });
  const refreshing = store().refreshActive();
  useRideStore.setState({ activeRide: accepted({ id: 'next' }) });
  answer.come({ data: accepted({ status: 'COMPLETED' }) });
  await refreshing;
  expect(store().activeRide?.id).toBe('next');
});

test('whoever asks again because of an answer gets a newer one', async () => {
  const server = scriptServer({
    [READ]: [{ data: accepted({ status: 'ARRIVED' }) }, { data: accepted({ status: 'ON_RIDE' }) }],
  });
  useRideStore.setState({ activeRide: accepted() });
  const stopWatching = useRideStore.subscribe(({ activeRide }) => {
    if (activeRide?.status === 'ARRIVED') void store().refreshActive(); // as the recovery does at each new status
  });
  await store().refreshActive();
  await sent();
  stopWatching();
  expect(server.requests).toHaveLength(2);
  expect(store().activeRide?.status).toBe('ON_RIDE');
});

test('whoever asks after another record has come is not given the read that began before it', async () => {
  const late = later();
  const server = scriptServer({ [READ]: [late.answer, { data: accepted({ status: 'ARRIVED' }) }] });
  useRideStore.setState({ activeRide: accepted() });
  const reading = store().refreshActive();
  await sent();
  pushed(accepted());
  await store().refreshActive();
  late.come({ data: accepted() });
  await reading;
  expect(server.requests).toHaveLength(2);
  expect(store().activeRide?.status).toBe('ARRIVED');
});

test.each<[string, Ride | null, string, () => Promise<unknown>]>([
  ['the ride at hand', accepted(), READ, () => store().refreshActive()],
  ['the open ride', null, OPEN, () => store().restoreOpenRide()],
])(
  '%s is read anew once the connection is back, whatever hangs since it was lost',
  async (_which, atHand, call, read) => {
    const arrived = { data: accepted({ status: 'ARRIVED' }) };
    const server = scriptServer({ [OPEN]: arrived, [READ]: arrived });
    server.answer(call, 'silent', arrived);
    useRideStore.setState({ activeRide: atHand });
    void read();
    await sent();
    reconnect();
    await read();
    expect(store().activeRide?.status).toBe('ARRIVED');
  },
);

test('where the connection breaks more often than reads are answered, the rider still gets each answer', async () => {
  const [first, second, last] = [later(), later(), later()];
  scriptServer({ [READ]: [first.answer, second.answer, last.answer] });
  useRideStore.setState({ activeRide: accepted() });
  const reads: Promise<boolean>[] = [];
  for (let time = 0; time < 3; time++) {
    reads.push(store().refreshActive());
    await sent();
    reconnect();
  }
  first.come({ data: accepted({ status: 'ARRIVED' }) });
  await reads[0];
  expect(store().activeRide?.status).toBe('ARRIVED');
  last.come({ data: accepted({ status: 'ON_RIDE' }) });
  await reads[2];
  expect(store().activeRide?.status).toBe('ON_RIDE');
});

test('an answer that another one has overtaken does not take the ride back', async () => {
  const [first, second] = [later(), later()];
  scriptServer({ [READ]: [first.answer, second.answer] });
  useRideStore.setState({ activeRide: accepted() });
  const steps = (...statuses: RideStatus[]) => ({
    data: accepted({ status: statuses.at(-1), statusHistory: statuses.map((status) => ({ status })) }),
  });
  const reads = [store().refreshActive()];
  await sent();
  reconnect();
  reads.push(store().refreshActive());
  first.come(steps('SEARCHING', 'ACCEPTED', 'ARRIVED'));
  await reads[0];
  second.come(steps('SEARCHING', 'ACCEPTED'));
  await reads[1];
  expect(store().activeRide?.status).toBe('ARRIVED');
});

test('a ride that was cancelled is gone, although its rider was just changing it', async () => {
  const answer = later();
  scriptServer({ [READ]: [answer.answer, { status: 503 }], [`POST /rides/${id}/change-pickup`]: { status: 409 } });
  useRideStore.setState({ activeRide: accepted() });
  const reading = store().refreshActive();
  await sent();
  await expect(store().changeLocation('pickup', aPlace(), 'token', id)).rejects.toThrow();
  answer.come({ data: accepted({ status: 'CANCELLED' }) });
  await reading;
  expect(store().activeRide).toBeNull();
});

test('an open ride that cannot be read is no reason to drop the one at hand', async () => {
  scriptServer({ [OPEN]: { data: accepted({ pickupLat: undefined }) }, [ALL]: { data: [] }, [READ]: { status: 404 } });
  useRideStore.setState({ activeRide: accepted() });
  await store().restoreOpenRide();
  expect(store().activeRide?.id).toBe(id);
});

test.each<[string, Ride | null, Ride, () => Promise<unknown>]>([
  ['the ride at hand', accepted(), accepted(), () => store().refreshActive()],
  ['the open ride', null, accepted(), () => store().restoreOpenRide()],
  ['the ride at hand beside another', accepted(), accepted({ id: 'other' }), () => store().restoreOpenRide()],
])('what was asked of %s before a sign-out is not answered after it', async (_what, activeRide, open, read) => {
  const answer = later();
  setApiAuthToken('former');
  const server = scriptServer({ [OPEN]: activeRide ? { data: open } : answer.answer, [READ]: answer.answer });
  useRideStore.setState({ activeRide });
  const reading = read();
  await sent();
  setApiAuthToken('next');
  store().clear();
  server.answer(OPEN, { data: null });
  expect(await store().restoreOpenRide()).toBeNull(); // the next account does not wait for the former one's answer
  answer.come({ data: accepted() });
  await reading;
  expect(store().activeRide).toBeNull();
});

// --- several rides ---

const kept = aRide({ status: 'RESERVED', scheduledPhase: 'OWNER_HELD' });
const other = (ride: Partial<Ride>) => aRide({ id: 'other', vehicleType: 'CAR_GAS_4', ...ride });
const returnToApp = () => {
  testDevice.set('appState', 'background');
  testDevice.set('appState', 'active');
  void store().refreshActive(); // as the recovery does
};
const release = () => store().releaseCompletedRide(id);
const lookAtHome = () => void store().restoreOpenRide({ isOffScreen: true });

test.each<[string, Ride, Ride, () => void, string]>([
  ['a reservation gives way to a search', kept, other({}), () => pushed(other({})), 'other'],
  ['… to a driver', kept, other({ status: 'ACCEPTED' }), () => pushed(other({ status: 'ACCEPTED' })), 'other'],
  ['… told by an empty event', kept, other({ status: 'ARRIVED' }), () => testSocket.emit('ride:updated'), 'other'],
  ['… found on the return to the app', kept, other({ status: 'ON_RIDE' }), returnToApp, 'other'],
  ['… found when the connection is back', kept, other({ status: 'ACCEPTED' }), reconnect, 'other'],
  [
    '… although there is news of the reservation meanwhile',
    kept,
    other({ status: 'ACCEPTED' }),
    () => {
      lookAtHome();
      pushed({ ...kept });
    },
    'other',
  ],
  [
    'a reservation stays beside a nearer one',
    kept,
    { ...kept, id: 'other' },
    () => pushed({ ...kept, id: 'other' }),
    id,
  ],
  ['… on the return to the app, too', kept, { ...kept, id: 'other' }, returnToApp, id],
  ['… which the home shows', kept, { ...kept, id: 'other' }, lookAtHome, 'other'],
  ['a ride under way stays', accepted(), other({}), () => pushed(other({ status: 'ACCEPTED' })), id],
  ['… on the home, too', accepted({ status: 'ON_RIDE' }), other({ status: 'ACCEPTED' }), lookAtHome, id],
  ['a ride that is paid gives way', accepted({ status: 'COMPLETED' }), other({}), returnToApp, 'other'],
  ['… but to no reservation', accepted({ status: 'COMPLETED' }), { ...kept, id: 'other' }, returnToApp, id],
  ['… until the rider knows its total', accepted({ status: 'COMPLETED' }), { ...kept, id: 'other' }, release, 'other'],
])('of several rides: %s', async (_name, atHand, open, happen, followed) => {
  scriptServer({ [OPEN]: { data: open }, [READ]: { data: atHand }, 'GET /rides/other': { data: open } });
  useRideStore.setState({ activeRide: atHand });
  useBookingStore.setState({ dropoff: aPlace({ address: 'Sân bay' }) });
  happen();
  for (let turn = 0; turn < 5; turn++) await sent();
  expect(store().activeRide?.id).toBe(followed);
  if (atHand.status === 'COMPLETED') return;
  expect(draft()).toMatchObject({ vehicleType: 'BIKE', dropoff: { address: 'Sân bay' } }); // the rider is choosing places
});

test('a driver who is on the way does not wait for a read of the reservation that hangs', async () => {
  const next = { data: other({ status: 'ACCEPTED' }) };
  scriptServer({ [OPEN]: next, 'GET /rides/other': next, [READ]: 'silent' });
  useRideStore.setState({ activeRide: kept });
  pushed(next.data);
  await jest.advanceTimersByTimeAsync(2_000);
  await sent();
  expect(store().activeRide?.id).toBe('other');
});

test.each<[string, () => Promise<unknown>, ScriptedAnswer]>([
  ['booked', () => store().bookRide(booking), { data: { ride: kept, candidates: [] } }],
  ['cancelled', () => expect(store().cancelActive('Khách huỷ')).rejects.toThrow(), { status: 400 }],
])(
  'a driver who sets off while a reservation for later is being %s is seen afterwards',
  async (_what, act, answered) => {
    const answer = later();
    const next = { data: other({ status: 'ACCEPTED' }) };
    scriptServer({
      [OPEN]: next,
      'GET /rides/other': next,
      [READ]: { data: kept },
      [BOOK]: answer.answer,
      [CANCEL]: answer.answer,
    });
    useRideStore.setState({ activeRide: kept });
    const acting = act();
    await sent();
    pushed(next.data);
    for (let turn = 0; turn < 3; turn++) await sent();
    answer.come(answered);
    await acting;
    for (let turn = 0; turn < 5; turn++) await sent();
    expect(store().activeRide?.id).toBe('other');
  },
);

test('a driver who sets off for the reservation at hand is seen after the next one has been booked', async () => {
  const answer = later();
  const due = aRide({ ...kept, status: 'ACCEPTED' });
  const booked = other({ status: 'RESERVED' });
  scriptServer({
    [OPEN]: { data: due },
    [READ]: { data: due },
    'GET /rides/other': { data: booked },
    [BOOK]: answer.answer,
  });
  useRideStore.setState({ activeRide: kept });
  const pressed = store().bookRide(booking);
  await sent();
  pushed(due);
  answer.come({ data: { ride: booked, candidates: [] } });
  expect((await pressed)?.id).toBe('other');
  for (let turn = 0; turn < 5; turn++) await sent();
  expect(store().activeRide).toMatchObject({ id, status: 'ACCEPTED' });
});

test('the home shows the next ride when the one under way has ended unheard', async () => {
  const cancelled = accepted({ status: 'CANCELLED', cancelledBy: 'DRIVER' });
  const next = { data: other({ status: 'ACCEPTED' }) };
  scriptServer({ [OPEN]: next, 'GET /rides/other': next, [READ]: { data: cancelled } });
  useRideStore.setState({ activeRide: accepted() });
  expect((await store().restoreOpenRide({ isOffScreen: true }))?.id).toBe('other');
  expect(notice()).toBe('Chuyến trước của bạn đã bị huỷ.'); // not the one that is shown
});

test('a rider whose ride was cancelled reads so, although the home goes on to their reservation', async () => {
  const reserved = { data: other({ status: 'RESERVED' }) };
  scriptServer({ [OPEN]: reserved, 'GET /rides/other': reserved });
  useRideStore.setState({ activeRide: accepted() });
  pushed(accepted({ status: 'CANCELLED', cancelledBy: 'DRIVER' }));
  await store().restoreOpenRide({ isOffScreen: true });
  expect(store().activeRide?.id).toBe('other');
  expect(notice()).toBe('Tài xế đã huỷ chuyến. Vui lòng đặt lại.');
});

test('once the reservation is due, the end of the ride before is not taken for its own', () => {
  const reserved = other({ status: 'RESERVED', scheduledPhase: 'OWNER_HELD' });
  useRideStore.setState({ activeRide: accepted() });
  pushed(accepted({ status: 'CANCELLED', cancelledByAdmin: true }));
  useRideStore.setState({ activeRide: reserved });
  expect(notice()).toBe('zuvo đã huỷ chuyến.');
  pushed({ ...reserved, scheduledPhase: 'OWNER_LOCKED' });
  expect(notice()).toBe('Chuyến trước của bạn đã bị huỷ.');
});

// --- events ---

test('a ride passes through its events; those of another or an older state change nothing', () => {
  const history = (...statuses: RideStatus[]) => ({
    status: statuses[statuses.length - 1],
    statusHistory: statuses.map((status) => ({ status })),
  });
  useRideStore.setState({ activeRide: aRide(history('SEARCHING')) });
  pushed({ id: 'another', status: 'CANCELLED' });
  pushed(history('SEARCHING', 'ACCEPTED', 'ARRIVED'));
  pushed(history('SEARCHING', 'ACCEPTED')); // held back on its way
  expect(store().activeRide?.status).toBe('ARRIVED');
  expect(notice()).toBeUndefined();

  pushed(history('SEARCHING', 'ACCEPTED', 'ARRIVED', 'SEARCHING'));
  expect(notice()).toBe('Đang tìm tài xế khác.');
  pushed(history('SEARCHING', 'ACCEPTED', 'ARRIVED', 'SEARCHING', 'ACCEPTED'));
  expect(notice()).toBeUndefined();
  pushed({
    ...history('SEARCHING', 'ACCEPTED', 'ARRIVED', 'SEARCHING', 'ACCEPTED', 'CANCELLED'),
    cancelledByAdmin: true,
  });
  expect(notice()).toBe('zuvo đã huỷ chuyến.');
  expect(store()).toMatchObject({ activeRide: null, cancelledRideId: id });
  store().consumeCancellation(id);
  expect(store().cancelledRideId).toBeNull();
});

test.each<[string, unknown]>([
  ['an empty event', undefined],
  ['an event without a coordinate', { ...accepted({ status: 'ARRIVED' }), pickupLat: undefined }],
])('%s tells that there is news, and the ride is read', async (_name, event) => {
  scriptServer({ [READ]: { data: accepted({ status: 'ARRIVED' }) } });
  useRideStore.setState({ activeRide: accepted() });
  testSocket.emit('ride:updated', event);
  testSocket.emit('ride:driverLocation', event);
  await sent();
  expect(store()).toMatchObject({
    activeRide: { status: 'ARRIVED', pickupLat: aRide().pickupLat },
    driverLocation: null,
  });
});

test('a ride that is paid stays on the map, although its last event came without its places', () => {
  useRideStore.setState({ activeRide: accepted() });
  pushed({ status: 'COMPLETED', pickupLat: undefined, dropoffLng: undefined });
  const { pickupLat, dropoffLng } = aRide();
  expect(store().activeRide).toMatchObject({ status: 'COMPLETED', pickupLat, dropoffLng });
});

test('the marker follows the driver forward and points along their way', () => {
  const at = (second: number) => new Date(Date.now() + 300_000 + second * 1_000).toISOString(); // the phone's clock is slow
  const moved = (lat: number, observedAt?: string) =>
    testSocket.emit('ride:driverLocation', { rideId: id, lat, lng: 106.7, observedAt });
  const marker = () => store().driverLocation;
  const driver = { id: 'driver-1', currentLocation: { lat: 10.5, lng: 106.7 } };

  useRideStore.setState({ activeRide: aRide() });
  moved(10.7, at(0));
  expect(marker()).toBeNull(); // nobody has taken the ride
  pushed({ status: 'ACCEPTED', driver });
  expect(marker()).toEqual({ lat: 10.5, lng: 106.7, heading: null });
  moved(10.7, at(10));
  moved(10.6, at(5)); // late
  pushed({ status: 'ARRIVED', driver }); // without a time: perhaps an old one
  expect(marker()).toEqual({ lat: 10.7, lng: 106.7, heading: 0 });
  moved(10.69997, at(11)); // 3 m back: they stand
  expect(marker()?.heading).toBe(0);
  moved(10.69994, at(12));
  expect(marker()?.heading).toBe(180);
  moved(10.65); // without a time: an event is news
  expect(marker()?.lat).toBe(10.65);
  pushed({ status: 'COMPLETED', driver });
  expect(marker()).toBeNull();
});

// --- cancelling ---

test('a cancellation is settled by the socket, without waiting for an answer that is late or lost', async () => {
  const answer = later();
  scriptServer({ [CANCEL]: answer.answer, [READ]: { status: 404 } });
  useRideStore.setState({ activeRide: accepted() });
  const cancelling = store().cancelActive('Khách huỷ');
  expect(await store().cancelActive('Khách huỷ')).toBeNull();
  await sent();
  pushed({ status: 'CANCELLED', driverId: 'driver-1', cancelledBy: 'RIDER' });
  expect((await cancelling)?.status).toBe('CANCELLED');
  const settled = { activeRide: null, cancelledRideId: null, cancelling: false };
  expect(store()).toMatchObject(settled);
  answer.come('lost');
  await sent();
  expect(store()).toMatchObject(settled);
});

test('a cancelled ride does not come back with the answer to an earlier question', async () => {
  const answer = later();
  const cancelled = { data: aRide({ status: 'CANCELLED', cancelledBy: 'RIDER' }) };
  scriptServer({ [OPEN]: [answer.answer, { data: null }], [READ]: { data: aRide() }, [CANCEL]: cancelled });
  const looking = store().restoreOpenRide();
  await sent();
  useRideStore.setState({ activeRide: aRide() });
  await store().cancelActive('Khách huỷ', { confirmedSearching: true });
  answer.come({ data: aRide() });
  expect(await looking).toBeNull();
  expect(store().activeRide).toBeNull();
});

test('who stops the search for another driver does not go on reading that there is one', async () => {
  scriptServer({ [CANCEL]: { data: aRide({ status: 'CANCELLED', cancelledBy: 'RIDER' }) } });
  useRideStore.setState({ activeRide: accepted() });
  pushed({});
  expect(notice()).toBe('Đang tìm tài xế khác.');
  await store().cancelActive('Khách huỷ', { confirmedSearching: true });
  expect(notice()).toBeUndefined();
});

test('a driver who was faster than the rider keeps the ride, and the rider is asked again', async () => {
  scriptServer({
    [CANCEL]: { status: 409, data: { code: 'RIDE_CANCEL_STATE_CHANGED' } },
    [READ]: { data: accepted() },
  });
  useRideStore.setState({ activeRide: accepted() });
  pushed({});
  expect(notice()).toBe('Đang tìm tài xế khác.');
  await expect(store().cancelActive('Khách huỷ', { rideId: id, confirmedSearching: true })).rejects.toThrow();
  expect(store()).toMatchObject({ activeRide: { status: 'ACCEPTED' }, cancelling: false });
  expect(notice()).toBeUndefined();
});

test('the driver who was faster may have arrived before the rider’s app has read of them', async () => {
  const answer = later();
  scriptServer({ [CANCEL]: { status: 409, data: { code: 'RIDE_CANCEL_STATE_CHANGED' } }, [READ]: answer.answer });
  useRideStore.setState({ activeRide: aRide({ id }) });
  const cancelling = expect(store().cancelActive('Khách huỷ')).rejects.toThrow();
  await sent();
  pushed({ status: 'ARRIVED', driverId: 'driver-1' });
  answer.come({ data: accepted() });
  await cancelling;
  expect(store().activeRide?.status).toBe('ARRIVED');
});

test.each<[string, ScriptedAnswer, Partial<Ride>, RideStatus | undefined]>([
  ['the trip had begun', 'lost', { status: 'ON_RIDE' }, 'ON_RIDE'],
  [
    'the driver had cancelled',
    { status: 409, data: { code: 'RIDE_CANCEL_STATE_CHANGED' } },
    { status: 'CANCELLED', cancelledBy: 'DRIVER' },
    undefined,
  ],
])('a cancellation that came after %s ends with the ride as it stands', async (_name, answer, ride, left) => {
  scriptServer({ [CANCEL]: answer, [READ]: { data: accepted(ride) } });
  useRideStore.setState({ activeRide: accepted() });
  expect((await store().cancelActive('Khách huỷ'))?.status).toBe(ride.status);
  expect(store().activeRide?.status).toBe(left);
});

test('a cancellation that came too late does not bring back a trip that has ended meanwhile', async () => {
  const answer = later();
  const history = (...statuses: RideStatus[]) => ({ statusHistory: statuses.map((status) => ({ status })) });
  scriptServer({ [CANCEL]: 'lost', [READ]: answer.answer });
  useRideStore.setState({ activeRide: accepted(history('SEARCHING', 'ACCEPTED')) });
  const cancelling = store().cancelActive('Khách huỷ');
  await sent();
  pushed({ status: 'COMPLETED', ...history('SEARCHING', 'ACCEPTED', 'ARRIVED', 'ON_RIDE', 'COMPLETED') });
  answer.come({ data: accepted({ status: 'ON_RIDE', ...history('SEARCHING', 'ACCEPTED', 'ARRIVED', 'ON_RIDE') }) });
  await cancelling;
  expect(store().activeRide?.status).toBe('COMPLETED');
});

test('a cancellation that nobody can confirm leaves the ride as it was', async () => {
  scriptServer({ [CANCEL]: 'lost', [READ]: { status: 404 } });
  useRideStore.setState({ activeRide: accepted() });
  await expect(store().cancelActive('Khách huỷ', { rideId: 'another' })).resolves.toBeNull();
  await expect(store().cancelActive('Khách huỷ')).rejects.toThrow('Chưa xác nhận được kết quả');
  expect(store()).toMatchObject({ activeRide: { status: 'ACCEPTED' }, cancelling: false });
});

test('a ride that was cancelled although nobody could confirm it goes as soon as it can be read', async () => {
  const cancelled = accepted({ status: 'CANCELLED', cancelledBy: 'RIDER' });
  const whileCancelling = (): ScriptedAnswer => (store().cancelling ? { status: 404 } : { data: cancelled });
  scriptServer({ [CANCEL]: 'lost', [READ]: whileCancelling });
  useRideStore.setState({ activeRide: accepted() });
  await expect(store().cancelActive('Khách huỷ')).rejects.toThrow('Chưa xác nhận được kết quả');
  await sent();
  expect(store().activeRide).toBeNull();
});

// --- moving the pickup or the drop-off ---

const place = aPlace({ lat: 10.79 });

test.each<[string, 'pickup' | 'dropoff', Partial<Ride>, Partial<Ride> | null, 'answer' | 'event']>([
  ['a new pickup', 'pickup', {}, null, 'answer'],
  ['a new pickup after the trip began', 'pickup', {}, { status: 'ON_RIDE' }, 'event'],
  ['a new drop-off', 'dropoff', { dropoffChangeCount: 1 }, null, 'answer'],
  ['a new drop-off before the driver arrived', 'dropoff', { dropoffChangeCount: 1 }, { status: 'ARRIVED' }, 'answer'],
  ['a drop-off that the socket told first', 'dropoff', { dropoffChangeCount: 1 }, { dropoffChangeCount: 1 }, 'event'],
  ['a drop-off that was moved again', 'dropoff', { dropoffChangeCount: 1 }, { dropoffChangeCount: 2 }, 'event'],
  ['a drop-off of a ride that ended', 'dropoff', { dropoffChangeCount: 1 }, { status: 'COMPLETED' }, 'event'],
])('%s', async (_name, kind, change, event, shown) => {
  const answer = later();
  scriptServer({ [`POST /rides/${id}/change-${kind}`]: answer.answer });
  useRideStore.setState({ activeRide: accepted() });
  const changing = store().changeLocation(kind, place, 'quote', id);
  await sent();
  if (event) pushed({ status: 'ACCEPTED', riderNote: 'event', ...event });
  answer.come({ data: accepted({ riderNote: 'answer', ...change }) });
  expect((await changing).riderNote).toBe(shown);
  expect(store().activeRide?.riderNote).toBe(shown);
});

test('a place is not moved on a ride that the rider no longer looks at', async () => {
  useRideStore.setState({ activeRide: accepted({ id: 'next' }) });
  await expect(store().changeLocation('pickup', place, undefined, id)).rejects.toThrow('Chuyến đang xem đã thay đổi.');
});

test('the last 100 rides that the rider did not want to rate are remembered', () => {
  for (let count = 0; count <= 100; count++) store().skipRatingPrompt(`ride-${count}`);
  store().skipRatingPrompt('ride-1');
  const skipped = Object.keys(store().ratingPromptSkippedIds);
  expect([skipped.length, skipped[0], skipped[99]]).toEqual([100, 'ride-1', 'ride-100']);
});
