import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { TextInput } from 'react-native';
import { type ReceivedRequest, type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { appIs, later, openScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { publishResolvedStyle } from '@/maps/map/mapStyleService';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { appInfo } from '@/platform/appInfo';
import { testDevice } from '@/platform/testDevice';
import type { DeliveryOrder } from '../model/deliveryRecords';
import type { DeliveryCommand } from '../model/deliveryRequests';
import { aDelivery, aDeliveryRun } from '../model/testDeliveries';
import { useDeliveryStore } from '../store/deliveryStore';
import { DeliveryDetailsScreen } from './DeliveryDetailsScreen';

const UNCONFIRMED = 'Thao tác chưa được xác nhận. Tải lại hoặc thử lại.';
const { id } = aDelivery();
const COMMAND = `POST /deliveries/${id}/commands`;
const NEXT: Record<string, Partial<DeliveryOrder>> = {
  ARRIVE_PICKUP: { status: 'ARRIVED_PICKUP' },
  PICKUP: { status: 'PICKED_UP' },
  CANCEL: { status: 'CANCELLED' },
};

/** A server with one order. It carries out each key once, and only commands for the current version. */
function startServer(start: Partial<DeliveryOrder>) {
  const held = { order: aDelivery({ version: 3, ...start }) };
  const done = new Set<string>();
  const run = () => {
    const { order } = held;
    return { data: aDeliveryRun([order], { version: order.runVersion ?? 1 }) };
  };
  const take = ({ body }: ReceivedRequest): ScriptedAnswer => {
    const { key, action, expectedVersion, cashCollected } = body as DeliveryCommand;
    if (done.has(key)) return { data: held.order };
    if (expectedVersion !== held.order.version) return { status: 409, data: { error: 'Đơn vừa thay đổi.' } };
    done.add(key);
    change({ ...NEXT[action], ...(cashCollected && { cashCollectedAt: '2026-01-31T02:00:00.000Z' }) });
    return { data: held.order };
  };
  const change = (changes: Partial<DeliveryOrder>) => {
    const { version, runVersion } = held.order;
    held.order = { ...held.order, ...changes, version: version + 1, runVersion: runVersion && runVersion + 1 };
  };
  const server = scriptServer({
    'GET /deliveries/capabilities': { data: { ready: true, available: true, levels: [], cod: null } },
    'GET /deliveries/driver/state': { data: { eligible: true, enabled: true, offers: [] } },
    'GET /deliveries/driver/run': run,
    'GET /deliveries/open': () => ({ data: held.order }),
    [`GET /deliveries/${id}`]: () => ({ data: held.order }),
    [COMMAND]: take,
  });
  const sent = () => server.requests.filter(({ call }) => call === COMMAND).map(({ body }) => body as DeliveryCommand);
  return { held, server, take, change, sent };
}

async function openAs(role: 'rider' | 'driver') {
  useAuthStore.setState({ token: 'token', role });
  const name = role === 'driver' ? 'DriverDelivery' : 'RiderDelivery';
  await openScreen(name, DeliveryDetailsScreen, { params: { deliveryId: id }, leadsTo: ['DriverDeliveryRun'] });
  await later(1_000);
}

const swipe = async (step: string) => {
  const thumb = screen.getByRole('button', { name: step });
  const track = { nativeEvent: { layout: { width: 300, height: 52 } } };
  if (thumb.parent) await fireEvent(thumb.parent, 'layout', track);
  await fireEvent(thumb, 'click', { nativeEvent: { detail: 0 } });
  await later(100);
};
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  appInfo.settings.environment = 'local';
  useDeliveryStore.getState().clear();
  publishResolvedStyle({ version: 8, sources: {}, layers: [{ id: 'streets' }] }, 0);
});

test('a step without an answer was carried out, and the driver is not told that it failed', async () => {
  const { server, take, sent } = startServer({ status: 'ARRIVED_PICKUP', runId: 'run-1', runVersion: 5 });
  await openAs('driver');
  server.answer(COMMAND, (request) => {
    take(request);
    return 'lost';
  });
  await swipe('Đã nhận hàng và thu cước');
  await later(30_000);
  expect(sent()).toHaveLength(1);
  expect(screen.queryByText(UNCONFIRMED)).toBeNull();
  expect(screen.getByRole('button', { name: 'Đã đến điểm giao' })).toBeTruthy();
});

test.each([
  ['this request', true, false],
  ['the request of somebody else, and this one was refused', false, true],
])('a request for help gets no answer, and the order has an issue from %s', async (_, isCarriedOut, isToldToFail) => {
  const { server, take, change } = startServer({ status: 'PICKED_UP' });
  await openAs('rider');
  const loseAnswer = (request: ReceivedRequest): ScriptedAnswer => {
    if (isCarriedOut) take(request);
    change({ issueOpen: true });
    return 'lost';
  };
  server.answer(COMMAND, loseAnswer, take);
  await press('Hỗ trợ');
  await fireEvent.changeText(screen.getByLabelText('Nội dung'), 'Hàng ướt');
  await press('Gửi yêu cầu');
  await later(30_000);
  expect(screen.queryAllByText(UNCONFIRMED)).toHaveLength(isToldToFail ? 1 : 0);
  expect(screen.getByLabelText('Nội dung').props.value).toBe(isToldToFail ? 'Hàng ướt' : '');
});

test('on a poor connection the next step is available as soon as the order has moved on', async () => {
  const { server, take, sent } = startServer({ status: 'ARRIVED_PICKUP', runId: 'run-1', runVersion: 5 });
  await openAs('driver');
  server.answer(COMMAND, (request) => {
    take(request);
    return 'silent';
  });
  await swipe('Đã nhận hàng và thu cước');
  expect(screen.getByRole('button', { name: 'Đã nhận hàng và thu cước' }).props['aria-busy']).toBe(true);
  await act(async () => void useDeliveryStore.getState().refresh('driver')); // like an event from the server
  await later(1_000);
  expect(screen.getByRole('button', { name: 'Đã đến điểm giao', busy: false })).toBeTruthy();
  await later(60_000);
  expect(screen.queryByText(UNCONFIRMED)).toBeNull();
  expect(sent()).toHaveLength(1);
});

test('if the event about a changed run was lost, the driver still sees their next step soon', async () => {
  const { held, server } = startServer({ status: 'ACCEPTED', runId: 'run-1', runVersion: 5 });
  const [order, other] = [held.order, aDelivery({ id: 'other', runVersion: 5 })];
  server.answer('GET /deliveries/driver/run', { data: aDeliveryRun([other, order], { version: 5 }) });
  await openAs('driver');
  expect(screen.getByText('Đơn này chưa đến lượt lấy/giao. Xem điểm hiện tại trong chuyến.')).toBeTruthy();

  held.order = { ...order, runVersion: 6 }; // the other parcel was cancelled, and the event was lost
  server.answer('GET /deliveries/driver/run', { data: aDeliveryRun([held.order], { version: 6 }) });
  await appIs('background');
  await appIs('active'); // the page reads its order
  await later(5_000);
  expect(screen.getByRole('button', { name: 'Đã đến lấy hàng' })).toBeTruthy();
  await act(async () => useDeliveryStore.getState().acceptOrder(order)); // an outdated answer
  expect(screen.getByRole('button', { name: 'Đã đến lấy hàng' })).toBeTruthy();
});

test('while the run cannot be read, the driver sees the address, and the spinner stays on the step that was sent', async () => {
  const { server } = startServer({ status: 'ACCEPTED', runId: 'run-1', runVersion: 5 });
  await openAs('driver');
  server.answer('GET /deliveries/driver/run', 'silent');
  await swipe('Đã đến lấy hàng');
  await later(1_000);
  expect(screen.getByText('Tài xế đã đến lấy hàng')).toBeTruthy();
  expect(screen.getByRole('button', { name: 'Đã đến lấy hàng', busy: true })).toBeTruthy();
  await later(2_000);
  expect(screen.getByText(/^Đang đồng bộ điểm tiếp theo/)).toBeTruthy();
  expect(screen.getByText('Điểm lấy hàng')).toBeTruthy();
  expect(screen.getByRole('button', { name: 'Tải lại trạng thái', disabled: false })).toBeTruthy();
});

test('a press on "reload" reads at once, even during the pause between two retries', async () => {
  const { held, server } = startServer({ status: 'ARRIVED_PICKUP', runId: 'run-1', runVersion: 5 });
  await openAs('driver');
  const busy = { status: 503 };
  server.answer('GET /deliveries/driver/run', busy, busy, busy, busy, () => ({
    data: aDeliveryRun([held.order], { version: 6 }),
  }));
  await swipe('Đã nhận hàng và thu cước');
  await later(5_000);
  await press('Tải lại trạng thái');
  await later(100);
  expect(screen.getByRole('button', { name: 'Đã đến điểm giao' })).toBeTruthy();
});

test('after the pickup, neither the page nor an open dialog leads back to the sender', async () => {
  const { server, take } = startServer({ status: 'ARRIVED_PICKUP', runId: 'run-1', runVersion: 5 });
  await openAs('driver');
  server.answer('GET /deliveries/driver/run', 'silent');
  server.answer(COMMAND, (request) => ({ ...(take(request) as object), afterMs: 1_000 }));
  await swipe('Đã nhận hàng và thu cước');
  await press('Chỉ đường đến điểm này');
  expect(shownAlert()).toBeTruthy();
  await later(1_000);
  expect(screen.getByText('Đang giao hàng')).toBeTruthy();
  expect(shownAlert()).toBeNull();
  expect(screen.getByText('Điểm giao hàng')).toBeTruthy();
  expect(screen.queryByText('Điểm lấy hàng')).toBeNull();
  expect(screen.getByRole('button', { name: 'Đã nhận hàng và thu cước', busy: true })).toBeTruthy();
});

test('a cancellation that could not be read is shown once the server answers again', async () => {
  const { server, held, change } = startServer({ status: 'ACCEPTED', runId: 'run-1', runVersion: 5 });
  await openAs('driver');
  change({ status: 'CANCELLED' });
  server.answer('GET /deliveries/driver/run', { data: null });
  server.answer(`GET /deliveries/${id}`, { status: 503 });
  await act(async () => void useDeliveryStore.getState().refresh('driver')); // like an event from the server
  await later(60_000);
  expect(screen.getByText(/^Đang đồng bộ điểm tiếp theo/)).toBeTruthy();
  server.answer(`GET /deliveries/${id}`, () => ({ data: held.order }));
  await later(15_000);
  expect(screen.getByText('Đã hủy đơn')).toBeTruthy();
});

test('a step that never arrived is reported as unconfirmed, and keeps its key for the second try', async () => {
  const { server, take, sent } = startServer({ status: 'ARRIVED_PICKUP', runId: 'run-1', runVersion: 5 });
  await openAs('driver');
  server.answer(COMMAND, 'lost', take);
  await swipe('Đã nhận hàng và thu cước');
  await later(30_000);
  expect(screen.getByText(UNCONFIRMED)).toBeTruthy();
  expect(shownAlert()).toBeNull();
  await swipe('Đã nhận hàng và thu cước');
  await later(1_000);
  expect(screen.queryByText(UNCONFIRMED)).toBeNull();
  const [first, second] = sent();
  expect(second).toEqual(first);
  expect(second).toMatchObject({ expectedVersion: 3, expectedRunVersion: 5, cashCollected: true });
});

test('nothing is sent if the order has changed while the dialog was open', async () => {
  const { change, server, sent } = startServer({ status: 'SEARCHING' });
  await openAs('rider');
  await press('Hỗ trợ');
  await fireEvent.changeText(screen.getByLabelText('Nội dung'), 'Đổi ý');
  await press('Hủy đơn trước khi nhận hàng');
  change({ status: 'ACCEPTED', driver: { name: 'Hùng', phone: '0907654321' } });
  await act(async () => void useDeliveryStore.getState().refresh('rider')); // like an event from the server
  await later(1_000);
  await act(async () => pressAlert('Hủy đơn'));
  await later(1_000);
  expect(screen.getByText('Đơn đã cập nhật. Kiểm tra lại.')).toBeTruthy();
  expect(sent()).toEqual([]);
  expect(server.calls()).not.toContain(COMMAND);

  await press('Hủy đơn trước khi nhận hàng');
  await act(async () => pressAlert('Hủy đơn'));
  await later(1_000);
  expect(screen.getByText('Đã hủy đơn')).toBeTruthy();
  expect(sent()).toMatchObject([{ action: 'CANCEL', reason: 'Đổi ý', expectedVersion: 4 }]);
  expect(sent()[0]).not.toHaveProperty('expectedRunVersion');
});

test('a cancellation needs a reason', async () => {
  const { sent } = startServer({ status: 'SEARCHING' });
  await openAs('rider');
  await press('Hỗ trợ');
  await press('Hủy đơn trước khi nhận hàng');
  await act(async () => pressAlert('Hủy đơn'));
  await later(1_000);
  expect(shownAlert()?.message).toBe('Nhập lý do ở ô hỗ trợ.');
  await act(async () => pressAlert('Đóng'));
  await later(1_000);
  expect(sent()).toEqual([]);
});

test('support does not move while the driver writes there, and moves up once their request is sent', async () => {
  const { change } = startServer({ status: 'PICKED_UP', runId: 'run-1', runVersion: 5 });
  await openAs('driver');
  await press('Hỗ trợ');
  const field = screen.getByLabelText('Nội dung');
  await fireEvent.changeText(field, 'Kẹt');
  change({ issueOpen: true });
  await act(async () => void useDeliveryStore.getState().refresh('driver')); // like an event from the server
  await later(1_000);
  expect(screen.getByText('Đơn cần hỗ trợ')).toBeTruthy();
  expect(screen.getByLabelText('Nội dung')).toBe(field);

  await fireEvent.changeText(field, 'Kẹt xe');
  await press('Gửi yêu cầu');
  await later(1_000);
  expect(screen.getByText('Hỗ trợ đơn giao hàng')).toBeTruthy();
  expect(testDevice.records('announcedTexts').slice(-2)).toEqual(['Đơn cần hỗ trợ', 'Đã gửi yêu cầu']);
});

test('support does not move while its field has the focus', async () => {
  const { change } = startServer({ status: 'PICKED_UP', runId: 'run-1', runVersion: 5 });
  await openAs('driver');
  await press('Hỗ trợ');
  const focused = jest.spyOn(TextInput.State, 'currentlyFocusedInput');
  focused.mockReturnValue(screen.getByLabelText('Nội dung') as never);
  change({ issueOpen: true });
  // like an event from the server
  const readAgain = () => act(async () => void useDeliveryStore.getState().refresh('driver'));
  await readAgain();
  await later(1_000);
  expect(screen.getByText('Đơn cần hỗ trợ')).toBeTruthy();
  expect(screen.queryByText('Hỗ trợ đơn giao hàng')).toBeNull();
  focused.mockRestore();
  change({});
  await readAgain();
  await later(1_000);
  expect(screen.getByText('Hỗ trợ đơn giao hàng')).toBeTruthy();
});

test('a driver who has left the page gets an alert that their step was not done', async () => {
  const { server } = startServer({ status: 'ARRIVED_PICKUP', runId: 'run-1', runVersion: 5 });
  await openAs('driver');
  server.answer(COMMAND, { status: 409, data: { error: 'Trạng thái đơn vừa thay đổi.' }, afterMs: 3_000 });
  await swipe('Đã nhận hàng và thu cước');
  await act(async () => rootNavigationRef.navigate('DriverDeliveryRun'));
  await later(10_000);
  expect(shownAlert()?.message).toBe('Đơn 5E6F7A8B: Trạng thái đơn vừa thay đổi.');
  await act(async () => pressAlert('Đóng'));
  await returnToScreen();
  await later(1_000);
  expect(screen.getByRole('button', { name: 'Đã nhận hàng và thu cước' })).toBeTruthy();
});

test('a screen reader tells the rider each step of the parcel once, and the name of the driver', async () => {
  const { change } = startServer({ status: 'SEARCHING', driver: null });
  await openAs('rider');
  const hear = async (news: Partial<DeliveryOrder>) => {
    change(news);
    await act(async () => useDeliveryStore.getState().refresh('rider'));
  };
  await hear({ status: 'ACCEPTED', driver: { name: 'Trần Văn Hùng', phone: '0907654321' } });
  await hear({ status: 'ACCEPTED' });
  await hear({ status: 'PICKED_UP' });
  expect(testDevice.records('announcedTexts')).toEqual([
    'Đang tìm tài xế',
    'Tài xế đang đến lấy hàng, Trần Văn Hùng',
    'Đang giao hàng',
  ]);
});
