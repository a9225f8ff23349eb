/*
 * Tests the delivery hub of riders and drivers by rendering the screens against a scripted server,
 * with fake timers standing in for every delay. A test calls theServer() for the default answers,
 * then openAs() to sign in and open the hub, and changes single answers afterwards to play what
 * happens next on the server. The checks look at the texts, the navigation and the calls that
 * reached the server. The delivery store is shared between the tests, so it is cleared before each
 * of them.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { later, openScreen, press, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import type { DeliveryOffer, DeliveryOrder } from '../model/deliveryRecords';
import { aCod, aDelivery, aDeliveryOffer, aDeliveryRun } from '../model/testDeliveries';
import { DeliveryRunScreen } from '../order/DeliveryRunScreen';
import { useDeliveryStore } from '../store/deliveryStore';
import { openWork } from '../store/openWork';
import { DriverDeliveriesScreen } from './DriverDeliveriesScreen';
import { RiderDeliveriesScreen } from './RiderDeliveriesScreen';

const HISTORY = 'GET /deliveries/history';
const RUN = 'GET /deliveries/driver/run';
const STATE = 'GET /deliveries/driver/state';
const ACCEPT = 'POST /deliveries/offers/offer-1/accept';

/**
 * Expires 60 seconds after the call, so it has to be a function: a constant would count from the
 * loading of the module.
 */
const offer = (fields: Partial<DeliveryOffer> = {}) =>
  aDeliveryOffer({ expiresAt: new Date(Date.now() + 60_000).toISOString(), ...fields });
/**
 * Has the id of the offered order, because the hub recognises a successful acceptance by finding
 * that id among the orders of the run.
 */
const theParcel = aDelivery({ id: offer().order.id, status: 'ACCEPTED', driverId: 'driver-1' });
const READ = `GET /deliveries/${theParcel.id}`;

const capabilities = { ready: true, available: true, maxWeightKg: 30, supportReady: true, levels: [], cod: null };
/**
 * Called without arguments, it describes a driver who takes parcels but has no offer at the
 * moment.
 */
const standing = (...offers: DeliveryOffer[]) => ({ data: { eligible: true, enabled: true, offers } });
const page = (items: DeliveryOrder[], nextCursor: string | null = null) => ({ data: { items, nextCursor } });

/**
 * `more` is spread last, so a test can replace any default answer by naming the same call.
 */
const theServer = (more: Parameters<typeof scriptServer>[0] = {}) =>
  scriptServer({
    'GET /deliveries/capabilities': { data: capabilities },
    'GET /deliveries/open': { data: null },
    [RUN]: { data: null },
    // A function, so that the 60 seconds of the offer start when the answer is made, not when the
    // server is set up.
    [STATE]: () => standing(offer()),
    [HISTORY]: page([]),
    ...more,
  });

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useDeliveryStore.getState().clear();
});

async function openAs(role: 'rider' | 'driver') {
  // The session comes before the screen, since accepting an offer does nothing without a profile
  // id.
  useAuthStore.setState({ token: 'token', role, profile: { id: `${role}-1`, role, phone: '0901234567' } });
  if (role === 'driver') {
    await openScreen('DriverDeliveries', DriverDeliveriesScreen, {
      leadsTo: ['DriverDeliveryRun', 'DriverDelivery', 'DriverRideRequest'],
    });
  } else {
    await openScreen('RiderDeliveries', RiderDeliveriesScreen, { leadsTo: ['RiderDeliveryBooking', 'RiderDelivery'] });
  }
  // Lets the first reads finish, so that tests start from a filled page unless they delay an
  // answer themselves.
  await later(100);
}

const button = (name: string) => screen.getByRole('button', { name });

/**
 * Goes through both steps of accepting: the button on the card, then the confirmation in the
 * dialog.
 */
async function accept() {
  await press('Nhận giao hàng');
  await act(async () => pressAlert('Nhận đơn'));
  await later(100);
}

test('if the user leaves while the history is loading, it is there when they return', async () => {
  // The first read takes 60 seconds and the second answers at once. The test waits far less than
  // that, so the parcel can appear only if returning starts a new read.
  theServer({ [HISTORY]: [{ ...page([]), afterMs: 60_000 }, page([aDelivery({ status: 'DELIVERED' })])] });
  await openAs('rider');
  await press('Đặt giao hàng');
  await act(async () => rootNavigationRef.goBack());
  await later(100);
  screen.getByText('Đã giao hàng');
  expect(screen.queryByText('Chưa có đơn giao hàng.')).toBeNull();
});

test('a rider with a parcel under way can open it, and cannot book another', async () => {
  theServer({ 'GET /deliveries/open': { data: aDelivery() } });
  await openAs('rider');
  // This press must do nothing. If it opened the booking screen, the parameters checked below
  // would not be those of the parcel.
  await press('Đặt giao hàng');
  await fireEvent.press(screen.getByText('Xem đơn đang thực hiện ›'));
  expect(shownParams()).toEqual({ deliveryId: aDelivery().id });
});

test('the booking button is disabled until it is known whether a parcel is under way', async () => {
  // The answer is that no parcel is under way, but it takes 3 seconds. Until then the button may
  // not assume it.
  theServer({ 'GET /deliveries/open': { data: null, afterMs: 3_000 } });
  await openAs('rider');
  expect(button('Đặt giao hàng')).toBeDisabled();
  await later(3_000);
  expect(button('Đặt giao hàng')).toBeEnabled();
});

test('when a parcel is delivered, the history is read again by itself', async () => {
  const server = theServer({ 'GET /deliveries/open': { data: aDelivery() } });
  await openAs('rider');
  // The parcel leaves the open order and turns up in the history. The count of parcels under way
  // falls from 1 to 0, which is what makes the hub read the history again.
  server.answer('GET /deliveries/open', { data: null });
  server.answer(HISTORY, page([aDelivery({ status: 'DELIVERED' })]));
  // Refreshes the store alone; the test never asks for the history itself.
  await act(() => useDeliveryStore.getState().refresh('rider'));
  await later(100);
  screen.getByText('Đã giao hàng');
});

test('while the service is not ready, the page does not say that there were no deliveries', async () => {
  const server = theServer({ 'GET /deliveries/capabilities': { data: { ...capabilities, ready: false } } });
  await openAs('driver');
  screen.getByText('Giao hàng chưa sẵn sàng.');
  expect(screen.queryByText('Chưa có đơn giao hàng.')).toBeNull();
  // Without a ready service the list has no subject, so the history is not even requested.
  expect(server.calls()).not.toContain(HISTORY);
});

test('the history is read by itself once the service answers again', async () => {
  theServer({
    'GET /deliveries/capabilities': [{ data: {} }, { data: capabilities }],
    [HISTORY]: page([aDelivery({ status: 'DELIVERED' })]),
  });
  await openAs('rider');
  screen.getByText('Chưa tải được giao hàng.');
  // The test only lets time pass here, so the second, complete answer must be fetched without any
  // action by the user.
  await later(12_000);
  screen.getByText('Đã giao hàng');
});

// The last column is the text of the failure. Null stands for an acceptance that counts, after
// which the run must open.
test.each<[string, Record<string, ScriptedAnswer>, string | null]>([
  ['is accepted', { [ACCEPT]: { data: theParcel } }, null],
  ['is accepted, but the answer is lost', { [ACCEPT]: 'lost', [READ]: { data: theParcel } }, null],
  [
    'went to somebody else',
    { [ACCEPT]: { status: 409, data: { error: 'Đơn đã có tài xế khác nhận.' } }, [READ]: { status: 404 } },
    'Đơn đã có tài xế khác nhận.',
  ],
  ['is refused without a reason', { [ACCEPT]: { status: 400 } }, 'Chưa thực hiện được.'],
])('a parcel that %s', async (_how, answers, failure) => {
  const server = theServer(answers);
  await openAs('driver');
  // The offer is gone from the server in all four cases. The card must disappear after a refusal
  // too, because the hub reads the store again whatever the outcome.
  server.answer(STATE, standing());
  // The run holds the parcel only where the driver got it; otherwise the hub would take the
  // refusal for a success.
  if (!failure) server.answer(RUN, { data: aDeliveryRun([theParcel]) });
  await accept();
  await later(15_000);
  if (failure) screen.getByText(failure);
  else screen.getByText('DriverDeliveryRun');
  expect(screen.queryByText('Lời mời giao hàng')).toBeNull();
});

test('on a poor connection the accepted parcel opens before its run is known', async () => {
  const server = theServer({ [ACCEPT]: { data: theParcel } });
  await openAs('driver');
  // The refresh after the acceptance now gets no answer for the run. The hub waits at most 3,000
  // ms for it and then opens the parcel; accept() has already used 100 ms, so the 3,000 below are
  // enough.
  server.answer(RUN, 'silent');
  await accept();
  await later(3_000);
  expect(shownParams()).toEqual({ deliveryId: theParcel.id });
});

test('an unconfirmed acceptance is reported until the run shows the parcel', async () => {
  // The acceptance gets no answer and the parcel cannot be read either, so the hub knows neither
  // success nor refusal.
  const server = theServer({ [ACCEPT]: 'lost', [READ]: { status: 400 } });
  await openAs('driver');
  await accept();
  await later(15_000);
  screen.getByText(/^Chưa xác nhận được kết quả nhận đơn/);
  // The failure keeps its own test for success. Once the run lists the parcel, that test passes
  // and the message goes without being dismissed.
  server.answer(RUN, { data: aDeliveryRun([theParcel]) });
  await act(() => useDeliveryStore.getState().refresh('driver'));
  expect(screen.queryByText(/^Chưa xác nhận được kết quả nhận đơn/)).toBeNull();
});

test('an offer that has expired while the dialog was open is not accepted', async () => {
  const server = theServer();
  await openAs('driver');
  await press('Nhận giao hàng');
  // One second more than the offer lasts. Expiry is checked when the dialog is confirmed, not when
  // it opens.
  await later(61_000);
  await act(async () => pressAlert('Nhận đơn'));
  screen.getByText('Lời mời đã hết hạn. Tải lại để kiểm tra.');
  expect(button('Nhận giao hàng')).toBeDisabled();

  server.answer(STATE, { data: { eligible: true, enabled: false, offers: [] } });
  await act(() => useDeliveryStore.getState().refresh('driver'));
  expect(screen.queryByText('Lời mời giao hàng')).toBeNull();
  // The refusal comes from the check in the app, before any request is sent.
  expect(server.calls()).not.toContain(ACCEPT);
});

test('if the rights of a driver cannot be read, they are not told that they have none', async () => {
  // The state stays null after this refusal, which must read as unknown and not as a driver
  // without rights.
  theServer({ [STATE]: { status: 403, data: { error: 'Chưa đọc được quyền.' } } });
  await openAs('driver');
  screen.getByText('Chưa đọc được quyền.');
  expect(screen.queryByText(/^Nhận đơn dành cho tài xế/)).toBeNull();
});

test('the switch shows a change before the store has read it, and goes back if the server refuses', async () => {
  const server = theServer({
    'PATCH /deliveries/driver/state': [{}, { status: 403, data: { error: 'Chưa mở quyền.' } }],
  });
  await openAs('driver');
  // From here on the store keeps the old state with offers switched on, so a switch that shows off
  // can only be showing the driver's own change.
  server.answer(STATE, 'silent');
  const theSwitch = () => screen.getAllByLabelText('Nhận giao hàng')[0].props; // above the button of the offer
  const turn = async (value: boolean) => {
    await act(async () => void theSwitch().onChange({ nativeEvent: { value } }));
    // Outlasts the 3 seconds that the action waits for the store, so the change has been settled
    // before the switch is read.
    await later(3_500);
    return theSwitch().on;
  };
  expect(theSwitch().on).toBe(true);
  expect(await turn(false)).toBe(false);
  // Switching on is refused, so the switch returns to the earlier change, off, and not to the
  // outdated value in the store.
  expect(await turn(true)).toBe(false);
  screen.getByText('Chưa mở quyền.');
});

test.each<[string, string, () => Promise<unknown>]>([
  ['skipped offer', 'POST /deliveries/offers/offer-1/skip', () => press('Bỏ qua')],
  [
    'switch',
    'PATCH /deliveries/driver/state',
    () =>
      act(
        async () =>
          void screen.getAllByLabelText('Nhận giao hàng')[0].props.onChange({ nativeEvent: { value: false } }),
      ),
  ],
])('a %s without an answer is not reported as failed if the server has carried it out', async (_what, call, doIt) => {
  const server = theServer({ [call]: 'lost' });
  await openAs('driver');
  // One answer proves both actions: the empty list shows that the offer was skipped, and `enabled:
  // false` that the switch was turned.
  server.answer(STATE, { data: { eligible: true, enabled: false, offers: [] } });
  await doIt();
  await later(20_000);
  expect(screen.queryByText('Chưa thực hiện được.')).toBeNull();
  expect(screen.queryByText('Lời mời giao hàng')).toBeNull();
});

test('moving between the parcel screens does not add screens to the way back', async () => {
  theServer({ [RUN]: { data: aDeliveryRun([theParcel]) }, [HISTORY]: page([aDelivery({ status: 'DELIVERED' })]) });
  await openAs('driver');
  const stack = () => rootNavigationRef.getRootState()?.routes.map(({ name }) => name);
  // Goes back and forth between run and parcel. Simply adding a screen each time would leave four
  // above the hub instead of two.
  for (const [name, params] of [
    ['DriverDeliveryRun'],
    ['DriverDelivery', { deliveryId: 'a' }],
    ['DriverDeliveryRun'],
    ['DriverDelivery', { deliveryId: 'b' }],
  ] as const) {
    await act(async () => openWork(name, params));
  }
  expect(stack()).toEqual(['DriverDeliveries', 'DriverDeliveryRun', 'DriverDelivery']);
  expect(shownParams()).toEqual({ deliveryId: 'b' });

  // With a ride request on top, opening the hub must not drop that request, so going back has to
  // lead to it again.
  await act(async () => rootNavigationRef.navigate('DriverRideRequest', { rideId: 'r1' }));
  await act(async () => openWork('DriverDeliveries'));
  await act(async () => rootNavigationRef.goBack());
  expect(stack()?.at(-1)).toBe('DriverRideRequest');
});

test('a driver who has left the page is told that another driver got the parcel', async () => {
  theServer({
    [ACCEPT]: { status: 409, data: { error: 'Đơn đã có tài xế khác nhận.' }, afterMs: 5_000 },
    [READ]: { status: 404 },
    [HISTORY]: page([aDelivery({ status: 'DELIVERED' })]),
  });
  await openAs('driver');
  await accept();
  // Opens an order from the history while the acceptance is still waiting for its 5 seconds. The
  // hub is no longer the current screen when the refusal comes, so an alert has to carry the
  // message.
  await fireEvent.press(screen.getByText('Đã giao hàng'));
  await later(10_000);
  expect(shownAlert()?.message).toBe('Đơn đã có tài xế khác nhận.');
  await act(async () => pressAlert('Đóng'));
});

test('a stop of an unknown kind gets a general caption, and the page still shows all stops', async () => {
  const run = aDeliveryRun([{ ...theParcel, cod: aCod() }]);
  // The unknown kind is put into the current stop as well as the list, so both places that could
  // show a caption are covered.
  const stop = { ...run.stops[0], kind: 'SOMETHING_NEW' };
  theServer({ [RUN]: { data: { ...run, stops: [stop, run.stops[1]], currentStop: stop } } });
  // Signs in by hand, because openAs() would open the hub and this test needs the run screen.
  useAuthStore.setState({ token: 'token', role: 'driver', profile: { id: 'driver-1', role: 'driver', phone: '' } });
  await openScreen('DriverDeliveryRun', DeliveryRunScreen, { leadsTo: ['DriverDelivery'] });
  await later(100);
  screen.getByRole('button', { name: /^1\. Điểm giao nhận · / });
  // The second stop keeps its own caption, so the fallback applies to the unknown one alone.
  screen.getByRole('button', { name: /^2\. Giao hàng · / });
  expect(screen.queryByText(/undefined/)).toBeNull();
});
