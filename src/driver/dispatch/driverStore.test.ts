import type { EventEmitter } from 'node:events';
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { connectSocket } from '@/core/api/connectSocket';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { getSocket } from '@/core/api/socket';
import { useAuthStore } from '@/core/session/authStore';
import { useRideNoticeStore } from '@/rides/live/rideNoticeStore';
import type { DispatchOffer, Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { useDriverStore } from './driverStore';

// `testSocket` is one socket for all sessions; here each session needs its own.
jest.mock('socket.io-client', () => {
  const { EventEmitter } = jest.requireActual<typeof import('node:events')>('node:events');
  const newSocket = () =>
    Object.assign(new EventEmitter(), { io: new EventEmitter(), connected: true, disconnect() {} });
  return { io: newSocket };
});

const ME = 'driver-1';
const OFFERS = 'GET /drivers/me/offers';
const RIDES = 'GET /rides/';

const store = () => useDriverStore.getState();
const notice = () => useRideNoticeStore.getState().notice?.message ?? null;
const settled = () => new Promise(setImmediate);
const after = async (ms: number) => {
  await jest.advanceTimersByTimeAsync(ms);
  await settled();
};

const anOffer = (id: string, seconds = 15, offer: Partial<DispatchOffer> = {}): DispatchOffer =>
  aRide({
    id,
    offerId: `offer ${id}`,
    offerExpiresAt: new Date(Date.now() + seconds * 1_000).toISOString(),
    source: 'NEARBY',
    ...offer,
  });
const anInvitation = (id: string) =>
  anOffer(id, 7_200, { status: 'RESERVED', source: 'OWNER', scheduledAt: new Date(Date.now() + 9e6).toISOString() });
const myRide = (id: string, status: Ride['status'], ride: Partial<Ride> = {}) =>
  aRide({ id, status, driverId: ME, ...ride });

/** The server's side: what it would answer now, and its events. */
let open: DispatchOffer[];
let rides: Ride[];
let server: ReturnType<typeof scriptServer>;
const tell = (event: string, payload: unknown) => (getSocket() as unknown as EventEmitter).emit(event, payload);
const offer = (next: DispatchOffer) => {
  open.push(next);
  tell('ride:new', next);
};
const withdraw = (id: string, event: string | null = 'ride:taken', more: object = {}) => {
  open = open.filter((one) => one.id !== id);
  if (event) tell(event, { rideId: id, offerId: `offer ${id}`, ...more });
};
const knowRide = (ride: Ride) => {
  rides = [ride, ...rides.filter(({ id }) => id !== ride.id)];
  server.answer(`GET /rides/${ride.id}`, () => ({ data: rides.find(({ id }) => id === ride.id) }));
};
const change = (ride: Ride) => {
  knowRide(ride);
  tell('ride:updated', ride);
};

/** The pages that offers have opened. */
let pages: string[];
let closeHost = () => {};
function openHost() {
  closeHost = useDriverStore.subscribe(({ incomingRequest, skippingOfferKey, acceptingRideId }) => {
    if (!incomingRequest || skippingOfferKey || acceptingRideId) return;
    if (pages.at(-1) !== incomingRequest.id) pages.push(incomingRequest.id);
    store().markOfferPresented(incomingRequest.id);
  });
}

beforeEach(async () => {
  jest.useFakeTimers({ doNotFake: ['setImmediate'] });
  open = [];
  rides = [];
  pages = [];
  server = scriptServer({
    [OFFERS]: () => ({ data: { offers: open } }),
    [RIDES]: () => ({ data: rides }),
  });
  useAuthStore.setState({ token: 'token', role: 'driver', profile: { id: ME, role: 'driver' } as never });
  connectSocket('token');
  store().reset();
  useRideNoticeStore.getState().reset();
  openHost();
  store().subscribe();
  await settled();
});

afterEach(() => {
  closeHost();
  store().reset();
  jest.useRealTimers();
});

// --- offers ---

test('of three offers the newest is on screen, no sync changes that, and when it ends, the next one opens', async () => {
  offer(anOffer('a', 12));
  offer(anOffer('b', 14));
  offer(anOffer('c', 13));
  store().clearPresentedOffer('b'); // the page of an earlier offer closes late
  expect(pages).toEqual(['a', 'b', 'c']);
  for (let sync = 0; sync < 3; sync += 1) await store().syncOffers();
  expect(pages).toEqual(['a', 'b', 'c']);

  withdraw('c');
  expect(pages.at(-1)).toBe('a');
  withdraw('a', 'ride:offerExpired');
  expect(pages.at(-1)).toBe('b');
  expect(notice()).toBe('Yêu cầu chuyến đã hết hạn.');
});

test('offers that lapsed while they waited do not block new ones, even if the events of their end were lost', async () => {
  closeHost(); // nothing opens for now
  offer(anOffer('a', 5));
  offer(anOffer('b', 10, { offerExpiresAt: null }));
  expect(store().incomingRequest?.id).toBe('a');
  open = [];
  await after(11_000);
  offer(anOffer('c'));
  expect(store().incomingRequest?.id).toBe('c');
  expect(Object.keys(store().offerCache)).toEqual(['c']);

  store().setActiveRide(myRide('mine', 'ON_RIDE'));
  offer(anOffer('next', 5, { source: 'RELAY' }));
  await after(6_000);
  offer(anOffer('later', 20, { source: 'RELAY' }));
  expect(store().pendingRelayOffer?.id).toBe('later');
});

test('offers made while the phone was offline open afterwards, if they can still be accepted', async () => {
  offer(anOffer('came too late', 0));
  expect(pages).toEqual([]);
  open.push(anOffer('a'));
  tell('connect', undefined);
  await settled();
  expect(pages).toEqual(['a']);
});

test('an offer that was accepted, taken, refused or withdrawn during a sync does not come back with its answer', async () => {
  let answer: (offers: ScriptedAnswer) => void = () => {};
  for (const id of ['accepted', 'taken', 'withdrawn', 'refused', 'again']) offer(anOffer(id));
  const stale = [...open];
  server.answer(OFFERS, () => new Promise<ScriptedAnswer>((resolve) => (answer = resolve)));
  const sync = store().syncOffers();
  await settled();
  const answerFirst = answer;
  server.answer(OFFERS, () => ({ data: { offers: open } }));

  store().beginAcceptance('accepted');
  store().setActiveRide(myRide('accepted', 'ACCEPTED'));
  store().endAcceptance('accepted');
  store().releaseCancelledRide('accepted'); // the rider has cancelled it
  withdraw('taken');
  withdraw('withdrawn', 'ride:offerExpired', { reason: 'ADMIN_CANCELLED' });
  store().dismissOfferLocally('refused', 'offer refused');
  withdraw('again');
  open = [anOffer('again', 15, { offerId: 'second offer' })];
  tell('ride:new', open[0]);
  answerFirst({ data: { offers: stale } });
  await sync;
  expect(Object.values(store().offerCache).map(({ offerId }) => offerId)).toEqual(['second offer']);
});

test('an invitation opens by itself once, lives on in the queue, and goes when the server no longer has it', async () => {
  offer(anInvitation('later'));
  expect(pages).toEqual(['later']);
  await store().syncOffers(); // still on screen
  expect(store().presentedOfferId).toBe('later');

  store().clearPresentedOffer('later');
  await after(60_000);
  await store().syncOffers();
  expect(pages).toEqual(['later']);
  expect(store().offerCache).toHaveProperty('later');

  offer(anOffer('now'));
  expect(pages).toEqual(['later', 'now']);
  withdraw('now');
  withdraw('later', null);
  await store().syncOffers();
  expect(store().offerCache).toEqual({});

  offer(anInvitation('later'));
  expect(pages).toEqual(['later', 'now']);
  offer({ ...anInvitation('later'), offerId: 'asked again' });
  expect(pages).toEqual(['later', 'now', 'later']);
});

test('a notice tells of an offer that the operator withdraws, but not of the end of a refused one', async () => {
  offer(anOffer('a'));
  withdraw('a', 'ride:offerExpired', { reason: 'ADMIN_CANCELLED' });
  expect(notice()).toBe('Chuyến đã được huỷ.');
  offer(anOffer('a', 90));
  expect(store().offerCache).toEqual({});
  await after(60_001);
  await store().syncOffers();
  expect(store().presentedOfferId).toBe('a');

  useRideNoticeStore.getState().reset();
  store().markSelfSkipped('a');
  withdraw('a', 'ride:offerExpired');
  expect(notice()).toBeNull();
  expect(store().isSelfSkipped('a')).toBe(true);
  await after(5_001);
  expect(store().isSelfSkipped('a')).toBe(false);
});

test('a refused offer is gone at once, the next one waits for the answer, and a failed refusal brings it back', async () => {
  const skip = 'POST /rides/a/skip';
  server.answer(skip, { status: 500, afterMs: 100 }, { data: null, afterMs: 100 });
  offer(anOffer('a'));
  const failing = store().skipOffer('a');
  failing.catch(() => {});
  offer(anOffer('b'));
  expect(store()).toMatchObject({ presentedOfferId: null, incomingRequest: { id: 'b' } });
  expect(pages).toEqual(['a']);
  await after(100);
  await expect(failing).rejects.toMatchObject({ response: { status: 500 } });
  expect(pages).toEqual(['a', 'b']);
  expect(store().offerCache).toHaveProperty('a');

  const skipping = store().skipOffer('a', 'offer a');
  await after(100);
  await skipping;
  await store().syncOffers();
  expect(server.requests.filter(({ call }) => call === skip).map(({ body }) => body)).toEqual([
    { offerId: 'offer a' },
    { offerId: 'offer a' },
  ]);
  expect(Object.keys(store().offerCache)).toEqual(['b']);
});

test('the next offer waits a second at most for the answer to a refusal', async () => {
  server.answer('POST /rides/a/skip', { data: { skipped: true }, afterMs: 12_000 });
  offer(anOffer('b'));
  offer(anOffer('a'));
  const skipping = store().skipOffer('a');
  await after(900);
  expect(pages).toEqual(['b', 'a']);
  await after(100);
  expect(pages).toEqual(['b', 'a', 'b']);
  await after(11_000);
  await skipping;
  expect(store().presentedOfferId).toBe('b');
});

test('while the driver accepts, another offer waits and no sync takes the page', async () => {
  offer(anOffer('a'));
  store().beginAcceptance('a');
  open = [anOffer('b')]; // the service has given the first one to the driver
  await store().syncOffers();
  expect(store().presentedOfferId).toBe('a');
  change(myRide('a', 'ACCEPTED'));
  await settled();
  expect(server.calls()).not.toContain(RIDES);

  store().setActiveRide(myRide('a', 'ACCEPTED'));
  store().endAcceptance('a');
  expect(store()).toMatchObject({ activeRide: { id: 'a' }, incomingRequest: null, acceptingRideId: null });
  expect(pages).toEqual(['a']);
});

test('malformed events and answers are ignored', async () => {
  for (const event of ['ride:new', 'ride:taken', 'ride:offerExpired', 'ride:updated']) {
    for (const payload of [undefined, null, 'a', {}, { id: 7, rideId: 7 }]) tell(event, payload);
  }
  open = [{ id: 'no places' } as never, null as never, anOffer('a', 15, { offerExpiresAt: 7 as never })];
  await store().syncOffers();
  expect(pages).toEqual(['a']);
  server.answer(OFFERS, { data: 'none' });
  await store().syncOffers();
  expect(store().incomingRequest).toBeNull();
});

// --- rides ---

test('a relay offer waits beside the ride, is held once accepted, and follows when the ride ends', async () => {
  store().setActiveRide(myRide('first', 'ON_RIDE'));
  knowRide(myRide('first', 'ON_RIDE'));
  offer(anOffer('next', 20, { source: 'RELAY' }));
  offer(anOffer('nearby'));
  expect(store()).toMatchObject({ pendingRelayOffer: { id: 'next' }, incomingRequest: null });
  store().setActiveRide(myRide('first', 'ON_RIDE', { dropoffChangeCount: 1 })); // the ride screen tells of a change
  expect(store().pendingRelayOffer?.id).toBe('next');

  store().setActiveRide(myRide('next', 'ACCEPTED'));
  expect(store()).toMatchObject({
    activeRide: { id: 'first' },
    heldRelayRide: { id: 'next' },
    pendingRelayOffer: null,
  });
  knowRide(myRide('next', 'ACCEPTED'));
  change(myRide('first', 'COMPLETED', { dropoffChangeCount: 1 }));
  expect(store()).toMatchObject({ activeRide: { id: 'next' }, heldRelayRide: null, presentedOfferId: 'next' });
  expect(pages).toEqual([]);
});

test('a driver who holds a next ride is offered no other one, until it is cancelled', async () => {
  store().setActiveRide(myRide('first', 'ON_RIDE'));
  knowRide(myRide('first', 'ON_RIDE'));
  offer(anOffer('next', 20, { source: 'RELAY' }));
  offer(anOffer('other', 20, { source: 'RELAY' }));
  open = open.filter(({ id }) => id === 'other');
  store().setActiveRide(myRide('next', 'ACCEPTED'));
  await store().syncOffers();
  expect(store()).toMatchObject({ heldRelayRide: { id: 'next' }, pendingRelayOffer: null });

  change(myRide('next', 'CANCELLED', { cancelledBy: 'RIDER' }));
  await settled();
  expect(store()).toMatchObject({ heldRelayRide: null, pendingRelayOffer: { id: 'other' } });
});

test('a ride that the service accepted for the driver is found by its event or after a reconnection', async () => {
  offer(anOffer('a'));
  open = [];
  change(myRide('a', 'ACCEPTED'));
  await settled();
  expect(store()).toMatchObject({ activeRide: { id: 'a' }, presentedOfferId: 'a' });

  change(myRide('a', 'COMPLETED'));
  await settled();
  expect(store()).toMatchObject({ activeRide: null, presentedOfferId: null });
  knowRide(aRide({ id: 'foreign', status: 'ON_RIDE', driverId: 'driver-2' }));
  knowRide(myRide('b', 'ACCEPTED'));
  tell('connect', undefined);
  await settled();
  expect(store().activeRide?.id).toBe('b');
});

test('a ride cancelled while the phone was offline ends with the same notice as with an event', async () => {
  store().setActiveRide(myRide('a', 'ACCEPTED'));
  knowRide(myRide('a', 'CANCELLED', { cancelledBy: 'RIDER' }));
  tell('connect', undefined);
  await settled();
  expect(notice()).toBe('Khách đã huỷ chuyến.');
  expect(store()).toMatchObject({ activeRide: null, presentedOfferId: null });
});

test.each<[string, Ride[], string | null, string | null]>([
  ['none', [myRide('over', 'COMPLETED')], null, null],
  ['at the drop-off, and the next', [myRide('b', 'ACCEPTED'), myRide('a', 'ARRIVED_DROPOFF')], 'a', 'b'],
  [
    'to the pickup, and a locked schedule',
    [myRide('a', 'ARRIVED'), myRide('b', 'RESERVED', { scheduledPhase: 'OWNER_LOCKED' })],
    'a',
    null,
  ],
  [
    'with a rider, and a locked schedule',
    [myRide('b', 'RESERVED', { scheduledPhase: 'OWNER_LOCKED' }), myRide('a', 'ON_RIDE')],
    'a',
    'b',
  ],
  ['only a locked schedule', [myRide('b', 'RESERVED', { scheduledPhase: 'OWNER_LOCKED' })], null, 'b'],
])('the rides of a restarted app: %s', async (_name, history, active, held) => {
  for (const ride of [...history].reverse()) knowRide(ride);
  expect((await store().restoreOpenRide())?.id ?? null).toBe(active);
  expect(store().activeRide?.id ?? null).toBe(active);
  expect(store().heldRelayRide?.id ?? null).toBe(held);
});

test('a next ride accepted in its notification is held, even if the active ride is read again at the same time', async () => {
  knowRide(myRide('a', 'ON_RIDE'));
  await store().restoreOpenRide();
  offer(anOffer('b', 20, { source: 'RELAY' }));
  open = [];
  knowRide(myRide('b', 'ACCEPTED'));
  server.answer(RIDES, () => ({ data: rides, afterMs: 50 }));
  const restoring = store().restoreOpenRide();
  await store().syncOffers(); // the app has come to the front
  await after(50);
  await restoring;
  expect(store()).toMatchObject({ activeRide: { id: 'a' }, heldRelayRide: { id: 'b' }, pendingRelayOffer: null });
  expect(notice()).toBe('Đã giữ chuyến nối.');
  change(myRide('b', 'CANCELLED', { cancelledBy: 'RIDER' }));
  expect(notice()).toBe('Chuyến nối đã bị huỷ.');
});

test('reading the rides does not undo what the driver did during it, even if the records have no history', async () => {
  const atDropoff = myRide('a', 'ARRIVED_DROPOFF');
  const published = { ...atDropoff, paymentSummaryReadyAt: '2026-01-31T02:00:00.000Z' };
  store().setActiveRide(atDropoff);
  server.answer(RIDES, { data: [atDropoff] });
  server.answer('GET /rides/a', { data: atDropoff, afterMs: 50 }, { data: published, afterMs: 50 });
  const restoring = store().restoreOpenRide();
  await settled();
  store().setActiveRide(published);
  await after(50);
  await restoring;
  expect(store().activeRide).toMatchObject(published);
});

test('after a restart, no notice announces the next ride, even if the page of the active one opened first', async () => {
  knowRide(myRide('a', 'ON_RIDE'));
  knowRide(myRide('b', 'ACCEPTED'));
  server.answer(RIDES, () => ({ data: rides, afterMs: 50 }));
  const restoring = store().restoreOpenRide();
  store().setActiveRide(myRide('a', 'ON_RIDE')); // a tapped notification has opened its page
  await after(50);
  await after(50);
  await restoring;
  expect(store()).toMatchObject({ activeRide: { id: 'a' }, heldRelayRide: { id: 'b' } });
  expect(notice()).toBeNull();
});

test.each(['RESERVED', 'ACCEPTED'] as const)(
  'on the way to a rider, the driver keeps a reservation that is %s for afterwards, also after a reconnection',
  async (status) => {
    knowRide(myRide('a', 'ARRIVED'));
    store().setActiveRide(myRide('a', 'ARRIVED'));
    change(myRide('b', status, { scheduledPhase: 'OWNER_LOCKED' }));
    tell('connect', undefined);
    await settled();
    expect(store()).toMatchObject({ activeRide: { id: 'a' }, heldRelayRide: { id: 'b' }, foundRideId: null });
  },
);

test('a next ride given to the driver while the phone was offline is found, and the open offer stays', async () => {
  knowRide(myRide('a', 'ON_RIDE'));
  store().setActiveRide(myRide('a', 'ON_RIDE'));
  offer(anOffer('c', 20, { source: 'RELAY' }));
  store().markOfferPresented('c');
  knowRide(myRide('b', 'ACCEPTED'));
  tell('connect', undefined);
  await settled();
  expect(store()).toMatchObject({ heldRelayRide: { id: 'b' }, pendingRelayOffer: { id: 'c' }, presentedOfferId: 'c' });
});

test('a reservation that fell due while the phone was offline is held, and no notice announces it', async () => {
  knowRide(myRide('a', 'ON_RIDE'));
  await store().restoreOpenRide();
  knowRide(myRide('b', 'ACCEPTED', { scheduledPhase: 'OWNER_LOCKED' }));
  tell('connect', undefined);
  await settled();
  expect(store()).toMatchObject({ activeRide: { id: 'a' }, heldRelayRide: { id: 'b' } });
  expect(notice()).toBeNull();
});

test('a next ride that was cancelled while the app read the rides is not held', async () => {
  knowRide(myRide('b', 'CANCELLED'));
  knowRide(myRide('a', 'ON_RIDE'));
  server.answer(RIDES, { data: [myRide('a', 'ON_RIDE'), myRide('b', 'ACCEPTED')] });
  await store().restoreOpenRide();
  expect(store()).toMatchObject({ activeRide: { id: 'a' }, heldRelayRide: null });
});

test.each<[string, ScriptedAnswer]>([
  ['refused', { status: 500 }],
  ['answered without a list', { data: '' }],
])('if the request for the rides is %s, it is repeated until it succeeds', async (_, failure) => {
  server.answer(RIDES, failure, failure, () => ({ data: rides }));
  knowRide(myRide('a', 'ACCEPTED'));
  tell('connect', undefined);
  await settled();
  expect(store()).toMatchObject({ activeRide: null, isActiveRideRead: false });
  await after(5_000);
  await after(5_000);
  expect(store()).toMatchObject({ activeRide: { id: 'a' }, isActiveRideRead: true, foundRideId: 'a' });
  const reads = server.calls().filter((call) => call === RIDES).length;
  await after(60_000);
  expect(server.calls().filter((call) => call === RIDES)).toHaveLength(reads);
});

test('if the active ride ends while the rides are read, they are read again; not after a reset', async () => {
  store().setActiveRide(myRide('a', 'ON_RIDE'));
  knowRide(myRide('b', 'ACCEPTED'));
  server.answer(RIDES, { data: [myRide('a', 'ON_RIDE')], afterMs: 50 }, () => ({ data: rides }));
  const restoring = store().restoreOpenRide();
  store().setActiveRide(null);
  await after(50);
  expect((await restoring)?.id).toBe('b');
  expect(store().activeRide?.id).toBe('b');

  server.answer(RIDES, { status: 500, afterMs: 50 });
  const dropped = store().restoreOpenRide();
  store().reset();
  await after(60_000);
  expect(await dropped).toBeNull();
  expect(server.calls().filter((call) => call === RIDES)).toHaveLength(3);
});

test.each([
  ['that the service accepts for the driver', {}],
  ['whose reserved time has come', { scheduledPhase: 'OWNER_LOCKED' }],
] as const)('when a ride %s begins, the notice says that the previous one was cancelled', async (_, next) => {
  store().setActiveRide(myRide('a', 'ACCEPTED'));
  change(myRide('a', 'CANCELLED', { cancelledBy: 'RIDER' }));
  expect(notice()).toBe('Khách đã huỷ chuyến.');
  change(myRide('b', 'ACCEPTED', next));
  await settled();
  expect([store().activeRide?.id, notice()]).toEqual(['b', 'Chuyến trước đã bị huỷ.']);
});

test('the ride was cancelled and the driver was given another while the phone was offline', async () => {
  store().setActiveRide(myRide('a', 'ACCEPTED'));
  knowRide(myRide('a', 'CANCELLED', { cancelledBy: 'RIDER' }));
  knowRide(myRide('b', 'ACCEPTED'));
  tell('connect', undefined);
  await settled();
  expect(notice()).toBe('Chuyến trước đã bị huỷ.');
  expect(store()).toMatchObject({ activeRide: { id: 'b' }, foundRideId: 'b' });
});

test('after a reconnection, the rides are read until the app knows that the active one is over', async () => {
  store().setActiveRide(myRide('a', 'ACCEPTED'));
  knowRide(myRide('a', 'CANCELLED'));
  knowRide(myRide('b', 'ACCEPTED'));
  server.answer('GET /rides/a', { status: 500 });
  server.answer(RIDES, { status: 500 }, { status: 500 }, () => ({ data: rides }));
  tell('connect', undefined);
  await settled();
  expect(store().activeRide?.id).toBe('a');
  await after(5_000);
  await after(5_000);
  expect(store()).toMatchObject({ activeRide: { id: 'b' }, foundRideId: 'b' });
  const { length } = server.calls();
  await after(60_000);
  expect(server.calls()).toHaveLength(length);
});

test('if the next ride was cancelled while the phone was offline, the notice says that it was that one', async () => {
  knowRide(myRide('a', 'ON_RIDE'));
  store().setActiveRide(myRide('a', 'ON_RIDE'));
  store().setActiveRide(myRide('b', 'ACCEPTED'));
  knowRide(myRide('b', 'CANCELLED', { cancelledBy: 'RIDER' }));
  tell('connect', undefined);
  await settled();
  expect(notice()).toBe('Chuyến nối đã bị huỷ.');
  expect(store()).toMatchObject({ activeRide: { id: 'a' }, heldRelayRide: null });
});

test('a failed restore changes nothing; an outdated one returns what the newer one finds', async () => {
  store().setActiveRide(myRide('a', 'ARRIVED'));
  const before = store();
  server.answer(RIDES, { status: 500 });
  expect(await store().restoreOpenRide()).toBeNull();
  expect(store()).toEqual(before);

  store().setActiveRide(null);
  server.answer(RIDES, { data: [], afterMs: 50 }, { data: [myRide('b', 'ACCEPTED')] });
  const restores = [store().restoreOpenRide(), store().restoreOpenRide()];
  await after(50);
  expect((await Promise.all(restores)).map((ride) => ride?.id)).toEqual(['b', 'b']);
});

test('while the rides are read, a new ride stays and a cancelled reservation does not come back', async () => {
  const scheduledAt = new Date(Date.now() + 9e6).toISOString();
  const reservation = myRide('later', 'RESERVED', { scheduledAt, scheduledPhase: 'OWNER_HELD' });
  store().keepReservation(reservation);
  store().setActiveRide(myRide('a', 'ACCEPTED'));
  knowRide(myRide('b', 'ACCEPTED'));
  server.answer(RIDES, { data: [reservation], afterMs: 50 }, () => ({ data: rides }));
  server.answer('GET /rides/a', { status: 404, afterMs: 50 });
  const restoring = store().restoreOpenRide();
  change({ ...reservation, status: 'CANCELLED' });
  await after(50);
  store().setActiveRide(myRide('b', 'ACCEPTED'));
  await after(150);
  expect((await restoring)?.id).toBe('b');
  expect(store()).toMatchObject({ activeRide: { id: 'b' }, homeScheduledRides: [] });
});

test.each([
  ['tells of it', 'CANCELLED'],
  ['is outdated', 'ACCEPTED'],
] as const)('a cancellation whose event was lost shows its notice if the list of rides %s', async (_, listed) => {
  store().setActiveRide(myRide('a', 'ACCEPTED'));
  knowRide(myRide('a', 'CANCELLED', { cancelledBy: 'RIDER' }));
  server.answer(RIDES, { data: [myRide('a', listed, { cancelledBy: 'RIDER' })] });
  await store().restoreOpenRide();
  expect([store().activeRide, notice()]).toEqual([null, 'Khách đã huỷ chuyến.']);
});

test('a list without the active ride does not end it, unless the driver has lost it', async () => {
  const trip = myRide('a', 'ON_RIDE');
  store().setActiveRide(trip);
  knowRide(trip);
  server.answer(RIDES, { data: [] });
  expect((await store().restoreOpenRide())?.id).toBe('a');
  server.answer('GET /rides/a', { status: 400 });
  expect((await store().restoreOpenRide())?.id).toBe('a');
  for (const lost of [{ status: 404 }, { data: { ...trip, driverId: 'driver-2' } }]) {
    store().setActiveRide(trip);
    server.answer('GET /rides/a', lost, { status: 404 });
    expect(await store().restoreOpenRide()).toBeNull();
    expect(store().activeRide).toBeNull();
  }
});

test('a ride that goes back to the search or to its schedule leaves the driver free', async () => {
  for (const status of ['SEARCHING', 'RESERVED'] as const) {
    store().setActiveRide(myRide('a', 'ACCEPTED'));
    change(aRide({ id: 'a', status }));
    expect(store()).toMatchObject({ activeRide: null, presentedOfferId: null });
    await settled();
  }
  store().setActiveRide(myRide('a', 'ON_RIDE', { dropoffChangeCount: 2 }));
  tell('ride:updated', myRide('a', 'ON_RIDE', { dropoffChangeCount: 1 }));
  expect(store().activeRide?.dropoffChangeCount).toBe(2);
});

test('reservations: taken, listed for the home, locked as the next ride, given back', () => {
  const scheduledAt = new Date(Date.now() + 9e6).toISOString();
  const held = myRide('a', 'RESERVED', { scheduledAt, scheduledPhase: 'OWNER_HELD' });
  offer(anInvitation('a'));
  store().clearPresentedOffer('a');
  store().keepReservation(held);
  tell('ride:taken', { rideId: 'a' });
  expect(store()).toMatchObject({ offerCache: { a: held }, homeScheduledRides: [held], incomingRequest: null });

  change({ ...held, scheduledPhase: 'OWNER_LOCKED' });
  expect(store()).toMatchObject({ activeRide: null, heldRelayRide: { id: 'a' } });
  change(aRide({ id: 'a', status: 'RESERVED', scheduledAt }));
  expect(store()).toMatchObject({ offerCache: {}, homeScheduledRides: [], heldRelayRide: null });
});

test.each([true, false])('when a reservation begins (locked before: %s), the home is told to open it', (isLocked) => {
  const scheduledPhase = 'OWNER_LOCKED';
  const scheduledAt = new Date(Date.now() + 1.8e6).toISOString();
  if (isLocked) change(myRide('a', 'RESERVED', { scheduledAt, scheduledPhase }));
  expect(store().foundRideId).toBeNull();
  change(myRide('a', 'ACCEPTED', { scheduledAt, scheduledPhase }));
  expect(store()).toMatchObject({ activeRide: { id: 'a' }, heldRelayRide: null, foundRideId: 'a' });
});

test.each([true, false])('a reservation due during a ride waits behind it (locked before: %s)', async (isLocked) => {
  const reserved = { scheduledPhase: 'OWNER_LOCKED', scheduledAt: new Date(Date.now() + 1.8e6).toISOString() } as const;
  knowRide(myRide('running', 'ON_RIDE'));
  store().setActiveRide(myRide('running', 'ON_RIDE'));
  if (isLocked) change(myRide('a', 'RESERVED', reserved));
  change(myRide('a', 'ACCEPTED', reserved));
  await settled();
  change(myRide('b', 'RESERVED', reserved)); // a later reservation does not take its place
  await settled();
  expect(store()).toMatchObject({ activeRide: { id: 'running' }, heldRelayRide: { id: 'a' }, foundRideId: null });
});

test.each([
  ['held', 'OWNER_HELD', 'Lịch đặt trước đã huỷ.', 'Lịch đặt trước đã huỷ.'],
  ['locked', 'OWNER_LOCKED', 'Lịch đặt trước đã huỷ.', 'Chuyến nối đã bị huỷ.'],
] as const)(
  'the notice of a cancelled %s reservation says which ride it was',
  (_, scheduledPhase, told, toldDuringRide) => {
    const scheduledAt = new Date(Date.now() + 9e6).toISOString();
    const loseReservation = (id: string) => {
      const reservation = myRide(id, 'RESERVED', { scheduledAt, scheduledPhase });
      change(reservation);
      change({ ...reservation, status: 'CANCELLED', cancelledBy: 'RIDER' });
      return notice();
    };
    expect(loseReservation('a')).toBe(told);
    store().setActiveRide(myRide('running', 'ON_RIDE'));
    expect(loseReservation('b')).toBe(toldDuringRide);
  },
);

test('the reservations of an offline driver are read, although the home unsubscribes meanwhile', async () => {
  store().unsubscribe();
  const scheduledAt = new Date(Date.now() + 9e6).toISOString();
  knowRide(myRide('a', 'RESERVED', { scheduledAt, scheduledPhase: 'OWNER_HELD' }));
  const restoring = store().restoreOpenRide();
  store().unsubscribe(); // the home does this whenever it opens for an offline driver
  await restoring;
  expect(store().homeScheduledRides.map(({ id }) => id)).toEqual(['a']);
});

// --- sessions ---

test('a renewed token brings another socket and keeps everything; another account begins with nothing', async () => {
  store().setActiveRide(myRide('a', 'ON_RIDE'));
  knowRide(myRide('a', 'ON_RIDE'));
  const former = getSocket() as unknown as EventEmitter;
  connectSocket('renewed');
  tell('connect', undefined);
  offer(anOffer('next', 20, { source: 'RELAY' }));
  expect(store()).toMatchObject({ activeRide: { id: 'a' }, pendingRelayOffer: { id: 'next' } });
  expect(former.listenerCount('ride:new')).toBe(0);
  await settled();

  let answer: (offers: ScriptedAnswer) => void = () => {};
  server.answer(OFFERS, () => new Promise<ScriptedAnswer>((resolve) => (answer = resolve)));
  const sync = store().syncOffers();
  store().scheduleOfferSyncBurst();
  await settled();
  store().reset();
  answer({ data: { offers: [anOffer('of the former driver')] } });
  await sync;
  tell('ride:new', anOffer('b'));
  expect(store()).toMatchObject({ activeRide: null, pendingRelayOffer: null, offerCache: {}, subscribed: false });
  expect(jest.getTimerCount()).toBe(0);
});

test('a day of 200 offers leaves memory, listeners and timers where they began', async () => {
  const socket = getSocket() as unknown as EventEmitter;
  const footprint = () => ({
    listeners: socket.eventNames().map((event) => socket.listenerCount(event)),
    timers: jest.getTimerCount(),
    state: JSON.stringify(store()),
  });
  const before = footprint();
  for (let count = 0; count < 200; count += 1) {
    const id = `ride-${count}`;
    offer(anOffer(id));
    if (count % 5 === 0) withdraw(id);
    if (count % 5 === 1) withdraw(id, null); // the event of its end is lost
    if (count % 5 === 2) {
      server.answer(`POST /rides/${id}/skip`, { data: { skipped: true } });
      await store().skipOffer(id);
      store().clearPresentedOffer(id);
    }
    if (count % 5 === 3) {
      store().dismissOfferLocally(id);
      store().scheduleOfferSyncBurst();
    }
    if (count % 5 === 4) {
      store().setActiveRide(myRide(id, 'ACCEPTED'));
      change(myRide(id, 'COMPLETED'));
    }
    open = [];
    await after(60_000);
  }
  await store().syncOffers();
  const { state, ...rest } = footprint();
  expect(rest).toEqual({ listeners: before.listeners, timers: before.timers });
  expect(state.length).toBeLessThan(before.state.length + 200); // the marks of the last few offers
});
