/*
 * Runs the parcel store with the components and hooks that feed or show it, against a scripted
 * server, a test socket and fake timers. Signing in and mounting the coordinator starts the reads,
 * socket events cause further ones, and the tests then look at the store, the alert or the
 * rendered text. The store lives outside the components and is shared by all tests, so it has to
 * be cleared before each one. Time moves only through `later`, which lets answers arrive and
 * offers expire.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, render, renderHook, screen } from '@testing-library/react-native';
import type { Socket } from 'socket.io-client';
import { scriptServer } from '@/core/api/scriptedServer';
import { holdSocket } from '@/core/api/socket';
import { testSocket } from '@/core/api/testSocket';
import { appIs, later, leaveScreen, OnScreen, openScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import type { DeliveryOffer, DeliveryOrder } from '../model/deliveryRecords';
import { aDelivery, aDeliveryOffer, aDeliveryRun } from '../model/testDeliveries';
import { DeliveryCoordinator } from './DeliveryCoordinator';
import { DeliveryEntry } from './DeliveryEntry';
import { DeliveryOfferHost } from './DeliveryOfferHost';
import { useDeliveryStore, useDriverLocation } from './deliveryStore';
import { useDeliveryOrder } from './useDeliveryOrder';

/**
 * Version 9 is the mark for the tests below: a copy with 8 has to lose against it, and copies with
 * 11 and 12 have to win.
 */
const ORDER = aDelivery({ status: 'ACCEPTED', version: 9 });
const store = () => useDeliveryStore.getState();

/**
 * The event is sent inside `act`, so that the state updates it causes are applied before the next
 * expectation.
 */
const emit = (event: string, payload?: object) => act(async () => void testSocket.emit(event, payload));
/**
 * The id stays `rider-1` unless another is given, so a second call with a new token is the same
 * account with renewed access. A null token also removes the profile, which is a sign-out.
 */
const signIn = (token: string | null, id = 'rider-1', role: 'rider' | 'driver' = 'rider') =>
  act(async () => useAuthStore.setState({ token, role, profile: token ? { id, role, name: 'Mai', phone: '' } : null }));

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  store().clear();
  // Puts the test socket in place of a real connection, so that `emit` reaches the code that
  // listens for events.
  holdSocket(testSocket as unknown as Socket, 'token');
});

/**
 * Gives the same order as the open parcel and under its own path. A test that needs a different
 * answer later replaces just that route.
 */
function startServer(order: DeliveryOrder | null = ORDER) {
  return scriptServer({
    'GET /deliveries/capabilities': { data: { ready: true, available: true, levels: [], cod: null } },
    'GET /deliveries/open': { data: order },
    [`GET /deliveries/${ORDER.id}`]: { data: order },
    'GET /deliveries/driver/run': { data: null },
    'GET /deliveries/driver/state': { data: { eligible: true, enabled: true, offers: [] } },
  });
}

test('the store is refreshed in the foreground, and emptied for another account, but not for a new phone number', async () => {
  const server = startServer();
  // Counts only reads of the open parcel, since a refresh asks for other things too.
  const reads = () => server.calls().filter((call) => call.endsWith('/open')).length;
  await signIn('token');
  await render(<DeliveryCoordinator />);
  await later(10);
  expect(store().active).toMatchObject({ version: 9 });

  // An event in the background causes no read, so the count stays at 1. Coming back to the
  // foreground makes it 2, which also picks up what the event was about.
  await appIs('background');
  await emit('delivery:updated', { deliveryId: ORDER.id });
  expect(reads()).toBe(1);
  await appIs('active');
  await later(10);
  expect(reads()).toBe(2);

  store().patchDraft({ description: 'Sách' });
  // The new token causes a third read but must leave the half-filled form alone, as the account is
  // the same.
  await signIn('renewed token');
  await later(10);
  expect([store().draft.description, reads()]).toEqual(['Sách', 3]);

  // The refresh is deliberately not awaited: the sign-out happens while it is under way. Its late
  // answer must not fill the store again, and so `loaded` is still false after ten seconds.
  void store().refresh('rider');
  await signIn(null);
  expect(store()).toMatchObject({ active: null, refreshing: false, draft: { description: '' } });
  await later(10_000);
  expect(store().loaded).toBe(false);
});

test('a form that was changed after its booking is emptied once the parcel is delivered', async () => {
  const server = startServer();
  // The result of the booking takes five seconds, so the form is emptied only when this answer
  // arrives, not as soon as the open parcel is gone.
  server.answer('GET /deliveries/create-result', { data: { ...ORDER, status: 'DELIVERED' }, afterMs: 5_000 });
  await signIn('token');
  await render(<DeliveryCoordinator />);
  await later(10);
  // `noteSent` keeps the form as it was booked. The change on the next line makes the present form
  // differ from it, and the form must be emptied even so.
  store().noteSent({ booking: '{}', key: 'key', draft: store().draft });
  store().patchDraft({ description: 'Sách' });

  // The server no longer has an open parcel. The key of the booking is then what leads to the
  // delivered order, and the six seconds below leave room for the five that its answer takes.
  server.answer('GET /deliveries/open', { data: null });
  await emit('delivery:updated', { deliveryId: ORDER.id });
  await later(6_000);
  expect(store()).toMatchObject({ active: null, sent: null, draft: { description: '' } });
});

test("the driver's marker ignores older positions, and a new position changes nothing else", async () => {
  startServer({ ...ORDER, driverLocation: { lat: 10.7, lng: 106.7, observedAt: '2027-01-01T08:00:10.000Z' } });
  await signIn('token');
  await render(<DeliveryCoordinator />);
  await later(10);
  // The hook is rendered apart from the coordinator, so it shows that a position reaches a reader
  // through the store.
  const marker = await renderHook(() => useDriverLocation(store().active ?? ORDER));
  const { active } = store();

  // `second` goes into the time as it is, so it needs two digits. `lat` is unknown to let a test
  // send something that is no number.
  const move = (lat: unknown, second: number, deliveryId = ORDER.id) =>
    emit('delivery:driverLocation', { deliveryId, lat, lng: 106.7, observedAt: `2027-01-01T08:00:${second}.000Z` });
  // The order itself starts at second 10, so 20 is newer and moves the marker to 10.71. The three
  // that follow fail for their time, their latitude and their parcel, and the last two are newer,
  // so age alone would not stop them.
  await move(10.71, 20);
  await move(10.72, 15); // older than the last one
  await move('north', 30);
  await move(10.73, 40, 'another');
  expect(marker.result.current).toMatchObject({ lat: 10.71 });
  // Compares the object itself, not its contents: a new position must not replace the order, or
  // everything that shows the order would render again.
  expect(store().active).toBe(active);
});

test('a driver gets one alert for each offer that comes first, and it closes when the offer ends', async () => {
  // The end is counted from the fake clock at the time of the call, so an offer made later in the
  // test also ends later.
  const anOffer = (id: string, seconds: number, offer: Partial<DeliveryOffer> = {}) =>
    aDeliveryOffer({ id, expiresAt: new Date(Date.now() + seconds * 1_000).toISOString(), ...offer });
  const offers = (...next: DeliveryOffer[]) =>
    act(async () => {
      useDeliveryStore.setState({ available: true, driverState: { eligible: true, enabled: true, offers: next } });
    });
  await openScreen('DriverDashboard', DeliveryOfferHost, { leadsTo: ['DriverDeliveries'] });
  // An offer that ended a second ago must not raise an alert.
  await offers(anOffer('late', -1));
  await later(100);
  expect(shownAlert()).toBeNull();

  const [first, second] = [anOffer('first', 60), anOffer('second', 60, { runId: 'run-1' })];
  await offers(first, second);
  await later(100);
  // The unescaped dot before ₫ accepts whichever kind of space the number format puts there.
  expect(shownAlert()?.message).toMatch(/^Có lời mời giao hàng\nThu nhập dự kiến 25\.600.₫ · 1\.5 kg$/);
  // With the first offer gone its alert gives way to the second, whose `runId` makes it a parcel
  // to be added to a run. After 60 more seconds that offer has ended too, and its alert closes
  // without a press.
  await offers(second); // somebody else took it
  await later(1_000);
  expect(shownAlert()?.message).toMatch('Có đơn ghép cùng tuyến');
  await later(60_000);
  expect(shownAlert()).toBeNull();

  await offers(anOffer('third', 60));
  await later(100);
  await act(async () => pressAlert('Xem đơn'));
  expect(screen.getByText('DriverDeliveries')).toBeTruthy();
  // The first offer has already had its alert, and the driver is now on the page of parcels, so
  // its return shows nothing.
  await offers(first);
  await later(100);
  expect(shownAlert()).toBeNull();
});

test('the entry to the parcels shows their status', async () => {
  // Clears the store first, so that no state is left from the call before. The second text is the
  // status line, and undefined means that the entry shows fewer than two texts.
  const says = async (driver: boolean, state: object) => {
    store().clear();
    useDeliveryStore.setState(state);
    const { unmount } = await render(<DeliveryEntry driver={driver} onPress={() => {}} />);
    const texts = screen.queryAllByText(/./).map(({ props }) => props.children);
    await unmount();
    return texts[1];
  };
  const driverState = { eligible: true, enabled: true, offers: [aDeliveryOffer()] };
  // One of the three orders is delivered, so two count as open. The last expectation sets an
  // offer, a run and an active order together and shows that the run wins.
  const run = aDeliveryRun([
    ORDER,
    aDelivery({ id: 'b', status: 'PICKED_UP' }),
    aDelivery({ id: 'c', status: 'DELIVERED' }),
  ]);
  expect(await says(false, {})).toBe('Đặt gửi hàng và theo dõi đơn');
  expect(await says(false, { active: ORDER })).toBe('Tài xế đang đến lấy hàng');
  expect(await says(true, { driverState: { ...driverState, eligible: false } })).toBeUndefined();
  expect(await says(true, { driverState })).toBe('Có lời mời giao hàng');
  expect(await says(true, { driverState, run, active: ORDER })).toBe('2 đơn đang giao');
});

test('the page of an order keeps the newest copy, and reads again after an event during a read', async () => {
  const server = startServer();
  const reads = () => server.calls().filter((call) => call === `GET /deliveries/${ORDER.id}`).length;
  await signIn('token');
  const page = await renderHook(() => useDeliveryOrder(ORDER.id), { wrapper: OnScreen });
  await later(10);
  expect(page.result.current).toMatchObject({ order: { version: 9 }, loading: false, error: '' });

  // Version 8 is older than the 9 on the page, and version 99 belongs to another order. Neither
  // may replace what is shown, so a high version counts only for the same id.
  await act(async () => page.result.current.setOrder({ ...ORDER, version: 8 }));
  await act(async () => page.result.current.setOrder(aDelivery({ id: 'another', version: 99 })));
  expect(page.result.current.order?.version).toBe(9);
  // A newer copy accepted by the store reaches the page without a read of its own.
  await act(async () => store().acceptOrder({ ...ORDER, version: 11, status: 'PICKED_UP' }));
  expect(page.result.current.order?.version).toBe(11);

  // The first answer is slow and old, the second has version 12. The event that arrives during the
  // slow read must cause one more read, or the page would stay at 11. With the read on opening
  // that makes three, as the event for the other order adds none.
  server.answer(`GET /deliveries/${ORDER.id}`, { data: ORDER, afterMs: 1_000 }, { data: { ...ORDER, version: 12 } });
  await emit('delivery:updated', { deliveryId: ORDER.id });
  await emit('delivery:updated', { deliveryId: ORDER.id });
  await emit('delivery:updated', { deliveryId: 'another' });
  await later(2_000);
  expect([page.result.current.order?.version, reads()]).toEqual([12, 3]);

  // An event while the screen is left causes no read. The return does, and its refusal shows the
  // server's text while the last readable order stays on the page.
  server.answer(`GET /deliveries/${ORDER.id}`, { status: 403, data: { error: 'Đơn không còn của bạn.' } });
  await leaveScreen();
  await emit('delivery:updated', { deliveryId: ORDER.id });
  expect(reads()).toBe(3);
  await returnToScreen();
  await later(10);
  expect(page.result.current).toMatchObject({ order: { version: 12 }, error: 'Đơn không còn của bạn.' });
});
