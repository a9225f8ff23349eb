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

test('if the search has already failed when the booking is answered, the rider is told and no ride is left', async () => {
  const ride = aRide({ status: 'CANCELLED', cancelReason: 'NO_DRIVER_FOUND' });
  scriptServer({ [BOOK]: { data: { ride, candidates: [] } } });
  expect(await store().bookRide(booking)).toEqual(ride);
  expect(store()).toMatchObject({ activeRide: null, cancelledRideId: id });
  expect(notice()).toBe('Các bác tài đang bận mong bạn vui lòng thử lại sau ít phút');

  scriptServer({ [BOOK]: { data: { ride: aRide({ id: 'next' }), candidates: [] } } });
  await store().bookRide(booking);
  expect(notice()).toBeUndefined(); // the notice would contradict the new search
});

test('if the rider stops the search of a ride that was found after a lost answer, the form has its trip again', async () => {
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

test('a booking whose answer was lost is looked up as soon as the connection breaks', async () => {
  scriptServer({ [BOOK]: 'lost', [RESULT]: { data: { ride: aRide(), candidates: [] } } });
  const { signal } = new AbortController();
  const action = createNetworkAction(signal);
  const pressed = store().bookRide(booking, signal);
  await jest.advanceTimersByTimeAsync(100);
  expect(store().activeRide?.id).toBe(id);
  await pressed;
  action.dispose();
});

test('a ride that was booked before a sign-out is not shown to the next account', async () => {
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

test('a booking without an answer keeps its key while the rider looks at an earlier reservation', async () => {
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

test('a refused booking leaves its text in the store; after a lost connection, the booking fails', async () => {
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

test('a booking answered without a ride is looked up, and the button does not stay busy', async () => {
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
  expect(new Set(keys).size).toBe(1); // all requests belong to one booking
});

test('after a reservation was found and cancelled, the same booking makes a new ride', async () => {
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
])('a ride made while the app looks for one is found through %s', async (_name, announce) => {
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
])('a ride %s while the app looks for it is read again', async (_name, open, shown) => {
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

test('an accepted ride is shown although an earlier request has no answer', async () => {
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
])('a ride accepted while the app %s and the socket is not connected is shown as accepted', async (_name, known) => {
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
  await store().refreshActive(); // as `useRideStatusRecovery` does
  expect(store().activeRide?.status).toBe('ACCEPTED');
});

test('a ride made while another app was in front is found on the return', async () => {
  scriptServer({ [OPEN]: { data: accepted() }, [READ]: { data: accepted() } });
  testDevice.set('appState', 'background');
  testDevice.set('appState', 'active');
  await sent();
  expect(store().activeRide?.id).toBe(id);
});

test('an event that arrives during a restore wins over the answer to the restore', async () => {
  const answer = later();
  scriptServer({ [OPEN]: answer.answer, [READ]: { data: accepted() } });
  useRideStore.setState({ activeRide: accepted() });
  const restoring = store().restoreOpenRide();
  pushed({ status: 'ARRIVED', driverId: 'driver-1' });
  answer.come({ data: accepted() });
  expect((await restoring)?.status).toBe('ARRIVED');
  expect(store().activeRide?.status).toBe('ARRIVED');
});

test('if the open ride cannot be read, it is found in the list of rides', async () => {
  const rides = [aRide({ id: 'old', status: 'COMPLETED' }), accepted(), aRide({ id: 'later', status: 'RESERVED' })];
  scriptServer({ [OPEN]: { status: 404 }, [ALL]: { data: rides }, [READ]: { status: 404 } });
  expect((await store().restoreOpenRide())?.id).toBe(id);
});

test.each<[string, Partial<Ride> | number, RideStatus | undefined]>([
  ['was paid', { status: 'COMPLETED' }, 'COMPLETED'],
  ['was cancelled', { status: 'CANCELLED', cancelledBy: 'DRIVER' }, undefined],
  ['is unknown to the server', 404, undefined],
  ['may not be read by the rider', 403, undefined],
  ['cannot be read at the moment', 500, undefined],
  ['has no pickup in its record', { pickupLat: undefined }, undefined],
])('the current ride, which %s and is no longer open', async (_name, ride, left) => {
  const answer = typeof ride === 'number' ? { status: ride } : { data: accepted(ride) };
  scriptServer({ [OPEN]: { data: null }, [READ]: answer });
  useRideStore.setState({ activeRide: accepted() });
  for (let look = 0; look < 2; look += 1) {
    void store().restoreOpenRide({ isOffScreen: true });
    await jest.advanceTimersByTimeAsync(10_000);
    expect(store().activeRide?.status).toBe(left);
  }
});

test('the rider learns how their ride has ended, although the home could not read it at once', async () => {
  const cancelled = { data: accepted({ status: 'CANCELLED', cancelledBy: 'DRIVER' }) };
  scriptServer({ [OPEN]: { data: null }, [READ]: [{ status: 500 }, cancelled] });
  useRideStore.setState({ activeRide: accepted() });
  void store().restoreOpenRide({ isOffScreen: true });
  await jest.advanceTimersByTimeAsync(10_000);
  expect([store().activeRide, notice()]).toEqual([null, 'Tài xế đã huỷ chuyến. Vui lòng đặt lại.']);
});

test('a ride that is no longer open stays until the app has read how it ended', async () => {
  const cancelled = accepted({ status: 'CANCELLED', cancelledByAdmin: true });
  scriptServer({ [OPEN]: { data: null }, [READ]: [{ status: 500 }, { data: cancelled }] });
  useRideStore.setState({ activeRide: accepted() });
  expect((await store().restoreOpenRide())?.id).toBe(id);
  await store().refreshActive(); // as `useRideStatusRecovery` does
  expect(store().activeRide).toBeNull();
  expect(notice()).toBe('zuvo đã huỷ chuyến.');
});

test('the current ride is shown as paid, although the server has just named it as open', async () => {
  scriptServer({ [OPEN]: { data: accepted() }, [READ]: { data: accepted({ status: 'COMPLETED' }) } });
  useRideStore.setState({ activeRide: accepted() });
  expect((await store().restoreOpenRide())?.status).toBe('COMPLETED');
});

test('the rider is told that a search has failed, although the server has just named it as open', async () => {
  const failed = aRide({ status: 'CANCELLED', cancelReason: 'NO_DRIVER_FOUND' });
  scriptServer({ [OPEN]: { data: aRide() }, [READ]: { data: failed } });
  await store().restoreOpenRide();
  await store().refreshActive(); // as `useRideStatusRecovery` does
  expect(store().activeRide).toBeNull();
  expect(notice()).toBe('Các bác tài đang bận mong bạn vui lòng thử lại sau ít phút');
});

test('finding a ride does not change the booking that the rider is preparing', async () => {
  scriptServer({ [OPEN]: { data: aRide({ status: 'RESERVED', vehicleType: 'CAR_GAS_6' }) } });
  await store().restoreOpenRide();
  expect([store().activeRide?.id, draft().vehicleType]).toEqual([id, 'BIKE']);
});

test.each<[string, Partial<Ride>, Partial<Ride> | null, Partial<Ride>]>([
  ['is newer', { status: 'ARRIVED' }, null, { status: 'ARRIVED' }],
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

test('a refresh answers whether the ride could be read', async () => {
  const server = scriptServer({ [READ]: { status: 500 } });
  useRideStore.setState({ activeRide: accepted() });
  expect(await store().refreshActive()).toBe(false);
  server.answer(READ, { data: accepted() });
  expect(await store().refreshActive()).toBe(true);
});

test('a late answer that an earlier ride was paid does not replace the current one', async () => {
  const answer = later();
  scriptServer({ [READ]: answer.answer });
  useRideStore.setState({ activeRide: accepted() });
  const refreshing = store().refreshActive();
  useRideStore.setState({ activeRide: accepted({ id: 'next' }) });
  answer.come({ data: accepted({ status: 'COMPLETED' }) });
  await refreshing;
  expect(store().activeRide?.id).toBe('next');
});

test('a refresh that is caused by an answer sends a new request', async () => {
  const server = scriptServer({
    [READ]: [{ data: accepted({ status: 'ARRIVED' }) }, { data: accepted({ status: 'ON_RIDE' }) }],
  });
  useRideStore.setState({ activeRide: accepted() });
  const stopWatching = useRideStore.subscribe(({ activeRide }) => {
    if (activeRide?.status === 'ARRIVED') void store().refreshActive(); // as `useRideStatusRecovery` does at each new status
  });
  await store().refreshActive();
  await sent();
  stopWatching();
  expect(server.requests).toHaveLength(2);
  expect(store().activeRide?.status).toBe('ON_RIDE');
});

test('a refresh after an event does not wait for a read that began before the event', async () => {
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
  ['the current ride', accepted(), READ, () => store().refreshActive()],
  ['the open ride', null, OPEN, () => store().restoreOpenRide()],
])(
  '%s is read again after a reconnection, even if an earlier read still hangs',
  async (_which, current, call, read) => {
    const arrived = { data: accepted({ status: 'ARRIVED' }) };
    const server = scriptServer({ [OPEN]: arrived, [READ]: arrived });
    server.answer(call, 'silent', arrived);
    useRideStore.setState({ activeRide: current });
    void read();
    await sent();
    reconnect();
    await read();
    expect(store().activeRide?.status).toBe('ARRIVED');
  },
);

test('if the connection breaks during each read, the answers of all reads still count', async () => {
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

test('an older answer that arrives later does not change the ride', async () => {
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

test('a cancelled ride disappears, even if a change of its pickup has just failed', async () => {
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

test('an open ride that cannot be read does not remove the current one', async () => {
  scriptServer({ [OPEN]: { data: accepted({ pickupLat: undefined }) }, [ALL]: { data: [] }, [READ]: { status: 404 } });
  useRideStore.setState({ activeRide: accepted() });
  await store().restoreOpenRide();
  expect(store().activeRide?.id).toBe(id);
});

test.each<[string, Ride | null, Ride, () => Promise<unknown>]>([
  ['the current ride', accepted(), accepted(), () => store().refreshActive()],
  ['the open ride', null, accepted(), () => store().restoreOpenRide()],
  ['the current ride beside another one', accepted(), accepted({ id: 'other' }), () => store().restoreOpenRide()],
])('the answer about %s is dropped if the account has signed out since', async (_what, activeRide, open, read) => {
  const answer = later();
  setApiAuthToken('former');
  const server = scriptServer({ [OPEN]: activeRide ? { data: open } : answer.answer, [READ]: answer.answer });
  useRideStore.setState({ activeRide });
  const reading = read();
  await sent();
  setApiAuthToken('next');
  store().clear();
  server.answer(OPEN, { data: null });
  expect(await store().restoreOpenRide()).toBeNull(); // the next account does not wait for the answer to the former one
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
  void store().refreshActive(); // as `useRideStatusRecovery` does
};
const release = () => store().releaseCompletedRide(id);
const lookAtHome = () => void store().restoreOpenRide({ isOffScreen: true });

test.each<[string, Ride, Ride, () => void, string]>([
  ['a search replaces a reservation', kept, other({}), () => pushed(other({})), 'other'],
  [
    '… and so does an accepted ride',
    kept,
    other({ status: 'ACCEPTED' }),
    () => pushed(other({ status: 'ACCEPTED' })),
    'other',
  ],
  [
    '… even if the event does not name it',
    kept,
    other({ status: 'ARRIVED' }),
    () => testSocket.emit('ride:updated'),
    'other',
  ],
  ['… found on the return to the app', kept, other({ status: 'ON_RIDE' }), returnToApp, 'other'],
  ['… found when the connection is back', kept, other({ status: 'ACCEPTED' }), reconnect, 'other'],
  [
    '… even if an event about the reservation comes at the same time',
    kept,
    other({ status: 'ACCEPTED' }),
    () => {
      lookAtHome();
      pushed({ ...kept });
    },
    'other',
  ],
  [
    'an earlier reservation does not replace a reservation',
    kept,
    { ...kept, id: 'other' },
    () => pushed({ ...kept, id: 'other' }),
    id,
  ],
  ['… not on the return to the app either', kept, { ...kept, id: 'other' }, returnToApp, id],
  ['… unless the home is shown', kept, { ...kept, id: 'other' }, lookAtHome, 'other'],
  ['nothing replaces a ride under way', accepted(), other({}), () => pushed(other({ status: 'ACCEPTED' })), id],
  ['… not on the home either', accepted({ status: 'ON_RIDE' }), other({ status: 'ACCEPTED' }), lookAtHome, id],
  ['a search replaces a ride that is paid', accepted({ status: 'COMPLETED' }), other({}), returnToApp, 'other'],
  ['… but a reservation does not', accepted({ status: 'COMPLETED' }), { ...kept, id: 'other' }, returnToApp, id],
  [
    '… until the rider has seen the total',
    accepted({ status: 'COMPLETED' }),
    { ...kept, id: 'other' },
    release,
    'other',
  ],
])('of several rides: %s', async (_name, current, open, happen, followed) => {
  scriptServer({ [OPEN]: { data: open }, [READ]: { data: current }, 'GET /rides/other': { data: open } });
  useRideStore.setState({ activeRide: current });
  useBookingStore.setState({ dropoff: aPlace({ address: 'Sân bay' }) });
  happen();
  for (let turn = 0; turn < 5; turn++) await sent();
  expect(store().activeRide?.id).toBe(followed);
  if (current.status === 'COMPLETED') return;
  expect(draft()).toMatchObject({ vehicleType: 'BIKE', dropoff: { address: 'Sân bay' } }); // the rider is choosing places
});

test('a ride whose driver is on the way is shown although the read of the reservation hangs', async () => {
  const next = { data: other({ status: 'ACCEPTED' }) };
  scriptServer({ [OPEN]: next, 'GET /rides/other': next, [READ]: 'silent' });
  useRideStore.setState({ activeRide: kept });
  pushed(next.data);
  await jest.advanceTimersByTimeAsync(2_000);
  await sent();
  expect(store().activeRide?.id).toBe('other');
});

test('a cancelled search does not come back when a slow answer about the reservation arrives', async () => {
  const [reservation, open] = [later(), later()];
  scriptServer({ [READ]: [reservation.answer, { data: kept }], [OPEN]: [open.answer, { data: kept }] });
  useRideStore.setState({ activeRide: kept });
  const restoring = store().restoreOpenRide();
  await jest.advanceTimersByTimeAsync(2_000); // now the open ride is requested, too
  useRideStore.setState({ activeRide: other({}) });
  pushed(other({ status: 'CANCELLED', cancelledBy: 'RIDER' }));
  useRideStore.setState({ activeRide: kept });
  reservation.come({ data: { ...kept, dropoffChangeCount: 1 } });
  await sent();
  open.come({ data: other({}) });
  expect((await restoring)?.id).toBe(id);
});

test.each<[string, () => Promise<unknown>, ScriptedAnswer]>([
  ['booked', () => store().bookRide(booking), { data: { ride: kept, candidates: [] } }],
  ['cancelled', () => expect(store().cancelActive('Khách huỷ')).rejects.toThrow(), { status: 400 }],
])(
  'an accepted ride that appears while a reservation is being %s is shown afterwards',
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

test('if the driver of the current reservation sets off during the next booking, their ride is shown after it', async () => {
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

test('the home shows the next ride if the end of the current one was missed', async () => {
  const cancelled = accepted({ status: 'CANCELLED', cancelledBy: 'DRIVER' });
  const next = { data: other({ status: 'ACCEPTED' }) };
  scriptServer({ [OPEN]: next, 'GET /rides/other': next, [READ]: { data: cancelled } });
  useRideStore.setState({ activeRide: accepted() });
  expect((await store().restoreOpenRide({ isOffScreen: true }))?.id).toBe('other');
  expect(notice()).toBe('Chuyến trước của bạn đã bị huỷ.'); // the text does not mean the ride on the screen
});

test('the rider reads that their ride was cancelled, although the home already shows their reservation', async () => {
  const reserved = { data: other({ status: 'RESERVED' }) };
  scriptServer({ [OPEN]: reserved, 'GET /rides/other': reserved });
  useRideStore.setState({ activeRide: accepted() });
  pushed(accepted({ status: 'CANCELLED', cancelledBy: 'DRIVER' }));
  await store().restoreOpenRide({ isOffScreen: true });
  expect(store().activeRide?.id).toBe('other');
  expect(notice()).toBe('Tài xế đã huỷ chuyến. Vui lòng đặt lại.');
});

test('once a reservation is due, a notice about the ride before it says which ride it means', () => {
  const reserved = other({ status: 'RESERVED', scheduledPhase: 'OWNER_HELD' });
  useRideStore.setState({ activeRide: accepted() });
  pushed(accepted({ status: 'CANCELLED', cancelledByAdmin: true }));
  useRideStore.setState({ activeRide: reserved });
  expect(notice()).toBe('zuvo đã huỷ chuyến.');
  pushed({ ...reserved, scheduledPhase: 'OWNER_LOCKED' });
  expect(notice()).toBe('Chuyến trước của bạn đã bị huỷ.');
});

// --- events ---

test('events change the ride, unless they are older or about another ride', () => {
  const history = (...statuses: RideStatus[]) => ({
    status: statuses[statuses.length - 1],
    statusHistory: statuses.map((status) => ({ status })),
  });
  useRideStore.setState({ activeRide: aRide(history('SEARCHING')) });
  pushed({ id: 'another', status: 'CANCELLED' });
  pushed(history('SEARCHING', 'ACCEPTED', 'ARRIVED'));
  pushed(history('SEARCHING', 'ACCEPTED')); // a delayed event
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

test('events change the ride, although the server has left steps out of its history', () => {
  const [searching, found] = [{ status: 'SEARCHING' }, { status: 'ACCEPTED' }] as const;
  useRideStore.setState({ activeRide: accepted({ statusHistory: [searching, found] }) });
  for (const status of ['ARRIVED', 'ON_RIDE'] as const) {
    pushed(accepted({ status, statusHistory: [searching] }));
    expect(store().activeRide?.status).toBe(status);
  }
});

test.each<[string, unknown]>([
  ['an empty event', undefined],
  ['an event without a coordinate', { ...accepted({ status: 'ARRIVED' }), pickupLat: undefined }],
])('after %s, the ride is read', async (_name, event) => {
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

test('a paid ride keeps its places if the last event has none', () => {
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
  expect(marker()).toBeNull(); // no driver has accepted yet
  pushed({ status: 'ACCEPTED', driver });
  expect(marker()).toEqual({ lat: 10.5, lng: 106.7, heading: null });
  moved(10.7, at(10));
  moved(10.6, at(5)); // arrives late
  pushed({ status: 'ARRIVED', driver }); // without a time, a record counts as old
  expect(marker()).toEqual({ lat: 10.7, lng: 106.7, heading: 0 });
  moved(10.69997, at(11)); // 3 m back: the driver is standing
  expect(marker()?.heading).toBe(0);
  moved(10.69994, at(12));
  expect(marker()?.heading).toBe(180);
  moved(10.65); // without a time, an event counts as new
  expect(marker()?.lat).toBe(10.65);
  pushed({ status: 'COMPLETED', driver });
  expect(marker()).toBeNull();
});

// --- cancelling ---

test('an event confirms a cancellation before its answer comes, or if the answer is lost', async () => {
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

test('a late answer from before the cancellation does not bring the ride back', async () => {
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

test('the notice about the search for another driver disappears when the rider stops the search', async () => {
  scriptServer({ [CANCEL]: { data: aRide({ status: 'CANCELLED', cancelledBy: 'RIDER' }) } });
  useRideStore.setState({ activeRide: accepted() });
  pushed({});
  expect(notice()).toBe('Đang tìm tài xế khác.');
  await store().cancelActive('Khách huỷ', { confirmedSearching: true });
  expect(notice()).toBeUndefined();
});

test('if a driver accepts before the cancellation arrives, the ride stays and the cancellation fails', async () => {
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

test('if that driver has already arrived, the older answer does not change the ride', async () => {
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
])('a cancellation that came too late (%s) answers the ride as it is', async (_name, answer, ride, left) => {
  scriptServer({ [CANCEL]: answer, [READ]: { data: accepted(ride) } });
  useRideStore.setState({ activeRide: accepted() });
  expect((await store().cancelActive('Khách huỷ'))?.status).toBe(ride.status);
  expect(store().activeRide?.status).toBe(left);
});

test('a cancellation that came too late does not reopen a completed trip', async () => {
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

test('a cancellation that cannot be confirmed leaves the ride as it was', async () => {
  scriptServer({ [CANCEL]: 'lost', [READ]: { status: 404 } });
  useRideStore.setState({ activeRide: accepted() });
  await expect(store().cancelActive('Khách huỷ', { rideId: 'another' })).resolves.toBeNull();
  await expect(store().cancelActive('Khách huỷ')).rejects.toThrow('Chưa xác nhận được kết quả');
  expect(store()).toMatchObject({ activeRide: { status: 'ACCEPTED' }, cancelling: false });
});

test('a ride whose cancellation could not be confirmed disappears once it can be read', async () => {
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

test('the pickup of a ride that is no longer on the screen cannot be changed', async () => {
  useRideStore.setState({ activeRide: accepted({ id: 'next' }) });
  await expect(store().changeLocation('pickup', place, undefined, id)).rejects.toThrow('Chuyến đang xem đã thay đổi.');
});

test('the last 100 rides that the rider did not want to rate are remembered', () => {
  for (let count = 0; count <= 100; count++) store().skipRatingPrompt(`ride-${count}`);
  store().skipRatingPrompt('ride-1');
  const skipped = Object.keys(store().ratingPromptSkippedIds);
  expect([skipped.length, skipped[0], skipped[99]]).toEqual([100, 'ride-1', 'ride-100']);
});
