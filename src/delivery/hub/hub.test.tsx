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

const offer = (fields: Partial<DeliveryOffer> = {}) =>
  aDeliveryOffer({ expiresAt: new Date(Date.now() + 60_000).toISOString(), ...fields });
const theParcel = aDelivery({ id: offer().order.id, status: 'ACCEPTED', driverId: 'driver-1' });
const READ = `GET /deliveries/${theParcel.id}`;

const capabilities = { ready: true, available: true, maxWeightKg: 30, supportReady: true, levels: [], cod: null };
const standing = (...offers: DeliveryOffer[]) => ({ data: { eligible: true, enabled: true, offers } });
const page = (items: DeliveryOrder[], nextCursor: string | null = null) => ({ data: { items, nextCursor } });

const theServer = (more: Parameters<typeof scriptServer>[0] = {}) =>
  scriptServer({
    'GET /deliveries/capabilities': { data: capabilities },
    'GET /deliveries/open': { data: null },
    [RUN]: { data: null },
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
  useAuthStore.setState({ token: 'token', role, profile: { id: `${role}-1`, role, phone: '0901234567' } });
  if (role === 'driver') {
    await openScreen('DriverDeliveries', DriverDeliveriesScreen, {
      leadsTo: ['DriverDeliveryRun', 'DriverDelivery', 'DriverRideRequest'],
    });
  } else {
    await openScreen('RiderDeliveries', RiderDeliveriesScreen, { leadsTo: ['RiderDeliveryBooking', 'RiderDelivery'] });
  }
  await later(100);
}

const button = (name: string) => screen.getByRole('button', { name });

async function accept() {
  await press('Nhận giao hàng');
  await act(async () => pressAlert('Nhận đơn'));
  await later(100);
}

test('whoever leaves while the history is still coming finds it on the way back', async () => {
  theServer({ [HISTORY]: [{ ...page([]), afterMs: 60_000 }, page([aDelivery({ status: 'DELIVERED' })])] });
  await openAs('rider');
  await press('Đặt giao hàng');
  await act(async () => rootNavigationRef.goBack());
  await later(100);
  screen.getByText('Đã giao hàng');
  expect(screen.queryByText('Chưa có đơn giao hàng.')).toBeNull();
});

test('a parcel under way is there to be opened, and keeps its rider from booking another', async () => {
  theServer({ 'GET /deliveries/open': { data: aDelivery() } });
  await openAs('rider');
  await press('Đặt giao hàng');
  await fireEvent.press(screen.getByText('Xem đơn đang thực hiện ›'));
  expect(shownParams()).toEqual({ deliveryId: aDelivery().id });
});

test('nobody begins a booking before it is known whether a parcel is under way', async () => {
  theServer({ 'GET /deliveries/open': { data: null, afterMs: 3_000 } });
  await openAs('rider');
  expect(button('Đặt giao hàng')).toBeDisabled();
  await later(3_000);
  expect(button('Đặt giao hàng')).toBeEnabled();
});

test('a parcel that ends goes into the history by itself', async () => {
  const server = theServer({ 'GET /deliveries/open': { data: aDelivery() } });
  await openAs('rider');
  server.answer('GET /deliveries/open', { data: null });
  server.answer(HISTORY, page([aDelivery({ status: 'DELIVERED' })]));
  await act(() => useDeliveryStore.getState().refresh('rider'));
  await later(100);
  screen.getByText('Đã giao hàng');
});

test('while there are no deliveries, nobody is told that they have had none', async () => {
  const server = theServer({ 'GET /deliveries/capabilities': { data: { ...capabilities, ready: false } } });
  await openAs('driver');
  screen.getByText('Giao hàng chưa sẵn sàng.');
  expect(screen.queryByText('Chưa có đơn giao hàng.')).toBeNull();
  expect(server.calls()).not.toContain(HISTORY);
});

test('the history comes by itself once the service can be asked again', async () => {
  theServer({
    'GET /deliveries/capabilities': [{ data: {} }, { data: capabilities }],
    [HISTORY]: page([aDelivery({ status: 'DELIVERED' })]),
  });
  await openAs('rider');
  screen.getByText('Chưa tải được giao hàng.');
  await later(12_000);
  screen.getByText('Đã giao hàng');
});

test.each<[string, Record<string, ScriptedAnswer>, string | null]>([
  ['is accepted', { [ACCEPT]: { data: theParcel } }, null],
  ['is accepted, and the answer lost', { [ACCEPT]: 'lost', [READ]: { data: theParcel } }, null],
  [
    'went to somebody else',
    { [ACCEPT]: { status: 409, data: { error: 'Đơn đã có tài xế khác nhận.' } }, [READ]: { status: 404 } },
    'Đơn đã có tài xế khác nhận.',
  ],
  ['is refused without a reason', { [ACCEPT]: { status: 400 } }, 'Chưa thực hiện được.'],
])('a parcel that %s', async (_how, answers, failure) => {
  const server = theServer(answers);
  await openAs('driver');
  server.answer(STATE, standing());
  if (!failure) server.answer(RUN, { data: aDeliveryRun([theParcel]) });
  await accept();
  await later(15_000);
  if (failure) screen.getByText(failure);
  else screen.getByText('DriverDeliveryRun');
  expect(screen.queryByText('Lời mời giao hàng')).toBeNull();
});

test('on a poor line a driver is led to the accepted parcel before its run is known', async () => {
  const server = theServer({ [ACCEPT]: { data: theParcel } });
  await openAs('driver');
  server.answer(RUN, 'silent');
  await accept();
  await later(3_000);
  expect(shownParams()).toEqual({ deliveryId: theParcel.id });
});

test('an acceptance that nobody confirms is called so until the run shows the parcel', async () => {
  const server = theServer({ [ACCEPT]: 'lost', [READ]: { status: 400 } });
  await openAs('driver');
  await accept();
  await later(15_000);
  screen.getByText(/^Chưa xác nhận được kết quả nhận đơn/);
  server.answer(RUN, { data: aDeliveryRun([theParcel]) });
  await act(() => useDeliveryStore.getState().refresh('driver'));
  expect(screen.queryByText(/^Chưa xác nhận được kết quả nhận đơn/)).toBeNull();
});

test('a question that was open for too long accepts nothing', async () => {
  const server = theServer();
  await openAs('driver');
  await press('Nhận giao hàng');
  await later(61_000);
  await act(async () => pressAlert('Nhận đơn'));
  screen.getByText('Lời mời đã hết hạn. Tải lại để kiểm tra.');
  expect(button('Nhận giao hàng')).toBeDisabled();

  server.answer(STATE, { data: { eligible: true, enabled: false, offers: [] } });
  await act(() => useDeliveryStore.getState().refresh('driver'));
  expect(screen.queryByText('Lời mời giao hàng')).toBeNull();
  expect(server.calls()).not.toContain(ACCEPT);
});

test('a driver whose rights cannot be read is not told that they have none', async () => {
  theServer({ [STATE]: { status: 403, data: { error: 'Chưa đọc được quyền.' } } });
  await openAs('driver');
  screen.getByText('Chưa đọc được quyền.');
  expect(screen.queryByText(/^Nhận đơn dành cho tài xế/)).toBeNull();
});

test('the switch shows what the server took, also before the news of it, and goes back when it refused', async () => {
  const server = theServer({
    'PATCH /deliveries/driver/state': [{}, { status: 403, data: { error: 'Chưa mở quyền.' } }],
  });
  await openAs('driver');
  server.answer(STATE, 'silent');
  const theSwitch = () => screen.getAllByLabelText('Nhận giao hàng')[0].props; // above the button of the offer
  const turn = async (value: boolean) => {
    await act(async () => void theSwitch().onChange({ nativeEvent: { value } }));
    await later(3_500);
    return theSwitch().on;
  };
  expect(theSwitch().on).toBe(true);
  expect(await turn(false)).toBe(false);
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
])('a %s whose answer was lost is not called undone when the server has it so', async (_what, call, doIt) => {
  const server = theServer({ [call]: 'lost' });
  await openAs('driver');
  server.answer(STATE, { data: { eligible: true, enabled: false, offers: [] } });
  await doIt();
  await later(20_000);
  expect(screen.queryByText('Chưa thực hiện được.')).toBeNull();
  expect(screen.queryByText('Lời mời giao hàng')).toBeNull();
});

test('however often a driver goes between their parcels, the way home stays short', async () => {
  theServer({ [RUN]: { data: aDeliveryRun([theParcel]) }, [HISTORY]: page([aDelivery({ status: 'DELIVERED' })]) });
  await openAs('driver');
  const stack = () => rootNavigationRef.getRootState()?.routes.map(({ name }) => name);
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

  await act(async () => rootNavigationRef.navigate('DriverRideRequest', { rideId: 'r1' }));
  await act(async () => openWork('DriverDeliveries'));
  await act(async () => rootNavigationRef.goBack());
  expect(stack()?.at(-1)).toBe('DriverRideRequest');
});

test('a driver who has left the page hears that the parcel is not theirs', async () => {
  theServer({
    [ACCEPT]: { status: 409, data: { error: 'Đơn đã có tài xế khác nhận.' }, afterMs: 5_000 },
    [READ]: { status: 404 },
    [HISTORY]: page([aDelivery({ status: 'DELIVERED' })]),
  });
  await openAs('driver');
  await accept();
  await fireEvent.press(screen.getByText('Đã giao hàng'));
  await later(10_000);
  expect(shownAlert()?.message).toBe('Đơn đã có tài xế khác nhận.');
  await act(async () => pressAlert('Đóng'));
});

test('a stop of a kind that the app does not know costs its caption, not the page with all stops', async () => {
  const run = aDeliveryRun([{ ...theParcel, cod: aCod() }]);
  const stop = { ...run.stops[0], kind: 'SOMETHING_NEW' };
  theServer({ [RUN]: { data: { ...run, stops: [stop, run.stops[1]], currentStop: stop } } });
  useAuthStore.setState({ token: 'token', role: 'driver', profile: { id: 'driver-1', role: 'driver', phone: '' } });
  await openScreen('DriverDeliveryRun', DeliveryRunScreen, { leadsTo: ['DriverDelivery'] });
  await later(100);
  screen.getByRole('button', { name: /^1\. Điểm giao nhận · / });
  screen.getByRole('button', { name: /^2\. Giao hàng · / });
  expect(screen.queryByText(/undefined/)).toBeNull();
});
