import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { setApiAuthToken } from '@/core/api/apiToken';
import { type ReceivedRequest, type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { appIs, later, leaveScreen, OnScreen, press, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { writeText } from '@/platform/files';
import { testDevice } from '@/platform/testDevice';
import type { CodEvidence, CodState } from '../model/codRecords';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { aCod, aCodIntent, aDelivery } from '../model/testDeliveries';
import { useDeliveryStore } from '../store/deliveryStore';
import { useDeliveryOrder } from '../store/useDeliveryOrder';
import { DeliveryCodCard } from './DeliveryCodCard';
import { createLastingKey } from './lastingKey';

const { id } = aDelivery();
const READ = `GET /deliveries/${id}`;
const PREPARE = `POST /deliveries/${id}/cod/intents`;
const CONFIRM = `${PREPARE}/intent-1/confirm`;
const CANCEL = `${PREPARE}/intent-1/cancel`;
const UPLOAD = `POST /deliveries/${id}/cod/evidence`;
const UNCLEAR = 'Chưa xác định kết quả thao tác tiền. Tải lại để đối chiếu; không trao tiền lần nữa.';

/** The order as the server has it: 500,000 dong to be advanced to the sender. */
let order: DeliveryOrder;

function change(cod: Partial<CodState>, fields: Partial<DeliveryOrder> = {}) {
  const before = order.cod ?? aCod();
  const changed = { ...before, version: before.version + 1, ...cod };
  order = { ...order, version: order.version + 1, cod: changed, ...fields };
}

const isoIn = (ms: number) => new Date(Date.now() + ms).toISOString();
const pending = (fields = {}) => aCodIntent({ createdAt: isoIn(0), expiresAt: isoIn(900_000), ...fields });
const advanced = (vnd: number): Partial<CodState> => ({
  pending: null,
  advancedVnd: vnd,
  outstandingVnd: vnd,
  state: 'AWAITING_RECOVERY',
  instructions: { ...aCod().instructions, pickup: { paySenderVnd: 500_000 - vnd } },
});

/** An operator has found out that another amount changed hands. */
function settle(actualAmountVnd: number) {
  const found = { intentId: 'intent-1', plannedAmountVnd: 500_000, actualAmountVnd, createdAt: isoIn(0) };
  change({ ...advanced(actualAmountVnd), actualResolutions: [found] });
}

const photo = (fields: Partial<CodEvidence> = {}): CodEvidence => ({
  id: 'photo-1',
  kind: 'ADVANCE',
  actorRole: 'driver',
  createdAt: isoIn(1_000),
  redactedAt: null,
  ...fields,
});

const theServer = (more: Parameters<typeof scriptServer>[0] = {}) =>
  scriptServer({
    [READ]: () => ({ data: order }),
    [PREPARE]: () => {
      const intent = pending();
      change({ pending: intent });
      return { data: { intent, order } };
    },
    [UPLOAD]: () => {
      const stored = photo();
      order = { ...order, cod: { ...(order.cod ?? aCod()), evidence: [stored] } };
      return { data: stored };
    },
    [CONFIRM]: () => {
      change(advanced(500_000));
      return { data: order };
    },
    ...more,
  });

function OrderPage({ driver = true }) {
  const { order: shown, setOrder, refresh } = useDeliveryOrder(id);
  return (
    shown && (
      <DeliveryCodCard
        order={shown}
        driver={driver}
        canOperate={driver}
        disabled={false}
        onOrder={setOrder}
        refresh={refresh}
      />
    )
  );
}

async function openOrder(as: { driver?: boolean } = {}) {
  const page = await render(<OnScreen>{<OrderPage {...as} />}</OnScreen>);
  await later(100);
  return page;
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useDeliveryStore.getState().clear();
  useAuthStore.setState({
    token: 'token',
    role: 'driver',
    profile: { id: 'driver-1', role: 'driver', phone: '0901234567' },
  });
  order = aDelivery({ status: 'ARRIVED_PICKUP', runId: 'run-1', runVersion: 3, cod: aCod() });
});

const button = (name: string | RegExp) => screen.getByRole('button', { name });
async function answer(text: string) {
  await act(async () => pressAlert(text));
  await later(100);
}
const isEnabled = (name: string | RegExp) =>
  !button(name).props.accessibilityState?.disabled && !button(name).props['aria-disabled'];

test('the driver pays the sender once, although the connection is poor and the app goes to the background', async () => {
  const server = theServer();
  await openOrder();
  await press(/^Ứng tiền/);
  await answer('Chuẩn bị trao tiền');
  expect(screen.getByText('Nếu đã trao tiền, không trao lần nữa.')).toBeTruthy();
  expect(isEnabled(/^Đã trao\/nhận/)).toBe(false);

  // The answer to the upload is lost while the app is in the background.
  server.answer(UPLOAD, 'lost', () => ({ data: photo() }));
  await fireEvent.press(button('Chụp chứng từ'));
  await appIs('background');
  await later(20_000);
  await appIs('active');
  await later(1_000);
  expect(isEnabled(/^Đã trao\/nhận/)).toBe(true);

  // The driver opens another app while the confirmation is being sent.
  server.answer(CONFIRM, async () => {
    await new Promise((resolve) => setTimeout(resolve, 3_000));
    change(advanced(500_000));
    return { data: order };
  });
  await press(/^Đã trao\/nhận/);
  await answer('Đã trao/nhận đủ số này');
  await appIs('background');
  await later(5_000);
  await appIs('active');
  await later(100);
  expect(screen.queryByText('Nếu đã trao tiền, không trao lần nữa.')).toBeNull();
  expect(screen.queryByRole('alert')).toBeNull();
  const writes = server.calls().filter((call) => call === PREPARE || call === CONFIRM);
  expect(writes).toEqual([PREPARE, CONFIRM]);
});

interface Lost {
  call: string;
  /** Whether the server has carried out the write. */
  wasDone: boolean;
  press: () => Promise<void>;
  done: () => void;
}
const prepareAdvance = async () => {
  await press(/^Ứng tiền/);
  await answer('Chuẩn bị trao tiền');
};
const cancelStep = async () => {
  await fireEvent.changeText(screen.getByLabelText('Lý do nếu chưa trao tiền'), 'Người gửi đi vắng');
  await press('Chưa trao tiền — hủy bước này');
  await answer('Chưa trao tiền');
};

test.each<[string, Lost]>([
  [
    'a preparation that arrived',
    { call: PREPARE, wasDone: true, press: prepareAdvance, done: () => change({ pending: pending() }) },
  ],
  ['a preparation that did not', { call: PREPARE, wasDone: false, press: prepareAdvance, done: () => {} }],
  [
    'a cancellation that arrived',
    { call: CANCEL, wasDone: true, press: cancelStep, done: () => change({ pending: null }) },
  ],
  ['a cancellation that did not', { call: CANCEL, wasDone: false, press: cancelStep, done: () => {} }],
])(
  'after a write without an answer, the order shows whether it was carried out: %s',
  async (_, { call, wasDone, press: pressAll, done }) => {
    if (call === CANCEL) change({ pending: pending() });
    const lose = (): ScriptedAnswer => {
      done();
      return 'lost';
    };
    theServer({ [call]: lose });
    await openOrder();
    await pressAll();
    await later(60_000);
    expect(Boolean(screen.queryByText(UNCLEAR))).toBe(!wasDone);
    expect(Boolean(screen.queryByText('Nếu đã trao tiền, không trao lần nữa.'))).toBe(order.cod?.pending !== null);
  },
);

test('an unanswered preparation is repeated with its key, even after a restart; another amount gets a new key', async () => {
  const busy = { error: 'Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.' };
  const server = theServer({ [PREPARE]: { status: 503, data: busy } });
  await openOrder();
  const keys = () => server.requests.filter(({ call }) => call === PREPARE).map(keyOf);
  const keyOf = ({ body }: ReceivedRequest) => (body as { key: string }).key;
  await prepareAdvance();
  await later(40_000);
  expect(screen.getByText(UNCLEAR)).toBeTruthy();
  expect(screen.queryByText(/^Cần ứng người gửi/)).toBeNull();
  expect(isEnabled(/^Ứng tiền/)).toBe(false);
  await press('Tải lại trạng thái');
  expect(screen.queryByRole('alert')).toBeNull();
  await prepareAdvance();
  await later(40_000);
  await press('Tải lại trạng thái');
  await press('Số tiền khác');
  await fireEvent.changeText(screen.getByLabelText('Số tiền thực tế'), '300.000');
  await fireEvent.changeText(screen.getByLabelText('Lý do trao một phần'), 'Người gửi bớt hàng');
  await prepareAdvance();
  const [first, second, third] = keys();
  expect(second).toBe(first);
  expect(third).not.toBe(first);

  const { body } = server.requests.filter(({ call }) => call === PREPARE)[2];
  const { key, ...request } = body as { key: string };
  expect(request).toMatchObject({ amountVnd: 300_000, exception: true, expectedVersion: 1, expectedRunVersion: 3 });
  const afterRestart = createLastingKey('delivery_cod_step_key_v1');
  await expect(afterRestart.keyFor({ id, ...request })).resolves.toBe(key);
});

test('nothing is sent if the order has changed while the dialog was open', async () => {
  const server = theServer();
  await openOrder();
  await press(/^Ứng tiền/);
  change({}, { runVersion: 4 });
  await appIs('background');
  await appIs('active');
  await later(100);
  await answer('Chuẩn bị trao tiền');
  expect(screen.getByText('Đơn đã cập nhật. Kiểm tra lại bước tiền.')).toBeTruthy();
  expect(server.calls()).not.toContain(PREPARE);
});

test('a refusal that comes while the driver is on another screen is shown when they return', async () => {
  change({ pending: pending(), evidence: [photo()] });
  theServer({ [CONFIRM]: { status: 409, data: { error: 'Bước tiền đã hết hạn.' }, afterMs: 2_000 } });
  await openOrder();
  await press('Dùng ảnh đã kiểm tra');
  await press(/^Đã trao\/nhận/);
  await answer('Đã trao/nhận đủ số này');
  await leaveScreen();
  await later(3_000);
  await returnToScreen();
  await later(100);
  expect(screen.getByText('Bước tiền đã hết hạn.')).toBeTruthy();
});

test.each([
  ['recorded', () => change(advanced(500_000)), undefined],
  ['not recorded', () => {}, `Đơn 5E6F7A8B: ${UNCLEAR}`],
  ['recorded with another amount', () => settle(450_000), `Đơn 5E6F7A8B: ${UNCLEAR}`],
])(
  'the answer to a confirmation is lost, the driver has left the order, and the money was %s',
  async (_, done, told) => {
    change({ pending: pending(), evidence: [photo()] });
    const lose = (): ScriptedAnswer => {
      done();
      return 'lost';
    };
    theServer({ [CONFIRM]: lose, [`GET /deliveries/${id}/cod/intents/intent-1`]: { status: 503 } });
    const { unmount } = await openOrder();
    await press('Dùng ảnh đã kiểm tra');
    await press(/^Đã trao\/nhận/);
    await answer('Đã trao/nhận đủ số này');
    await unmount();
    await later(60_000);
    expect(shownAlert()?.message).toBe(told);
    if (told) await answer('Đóng');
    await later(1_000); // the pause before the next alert
  },
);

test('if an operator has settled a step with another amount, the driver reads so until the next step fails', async () => {
  change({ pending: pending() });
  theServer({ [PREPARE]: { status: 409, data: { error: 'Đơn đang được đối soát.' } } });
  await openOrder();
  expect(screen.queryByText(/^Cần ứng người gửi/)).toBeNull();
  settle(450_000);
  await appIs('background');
  await appIs('active');
  await later(100);
  expect(screen.getByText('Bước tiền đã được xác minh 450.000đ. Số dự kiến là 500.000đ.')).toBeTruthy();
  expect(screen.getByText('Cần ứng người gửi 50.000 ₫')).toBeTruthy();
  await prepareAdvance();
  expect(screen.getByRole('alert').props.children).toBe('Đơn đang được đối soát.');
});

test('a driver who opens the app after a correction reads why more money is due, but only at that stop', async () => {
  const came = (toStatus: string, ms: number) => ({ id: toStatus, toStatus, createdAt: isoIn(ms), note: null });
  const found = { intentId: 'intent-1', plannedAmountVnd: 500_000, actualAmountVnd: 450_000, createdAt: isoIn(0) };
  const correction = /^Bước tiền đã được xác minh/;
  change({ ...advanced(450_000), actualResolutions: [found] }, { events: [came('ARRIVED_PICKUP', -60_000)] });
  theServer();
  const { unmount } = await openOrder();
  expect(screen.getByText(correction)).toBeTruthy();
  await unmount();
  change({}, { status: 'ARRIVED_DROPOFF', events: [...order.events, came('ARRIVED_DROPOFF', 60_000)] });
  await openOrder();
  expect(button(/^Thu COD/)).toBeTruthy();
  expect(screen.queryByText(correction)).toBeNull();
});

test('while a recovery is pending, the driver sees only the rest, and the sender the whole amount that they owe', async () => {
  const kind = 'RECOVER';
  change({ ...advanced(500_000), pending: pending({ kind, amountVnd: 100_000 }) }, { status: 'RETURNING' });
  theServer();
  const owed = () => screen.queryByText(/^Người gửi cần trả lại tiền ứng/)?.props.children;
  const { unmount } = await openOrder();
  expect(owed()).toContain('400.000');
  change({ pending: pending({ kind }) });
  await appIs('background');
  await appIs('active');
  await later(100);
  expect(owed()).toBeUndefined();
  await unmount();
  await openOrder({ driver: false });
  expect(owed()).toContain('500.000');
});

test('a screen reader announces what is left to collect, and that the photo is stored', async () => {
  const toCollect = (vnd: number) => ({
    instructions: { ...aCod().instructions, dropoff: { collectCodVnd: vnd, collectFeeVnd: 0, totalVnd: vnd } },
  });
  const said = () => testDevice.records('announcedTexts').map((text) => text.replace(/\s₫/, ' ₫'));
  const step = pending({ kind: 'COLLECT', amountVnd: 450_000 });
  const state = 'PENDING_CONFIRMATION';
  change({ ...advanced(500_000), ...toCollect(500_000), pending: step, state }, { status: 'ARRIVED_DROPOFF' });
  theServer({
    [CONFIRM]: () => {
      change({ ...advanced(50_000), ...toCollect(50_000) });
      return { data: order };
    },
  });
  await openOrder();
  await press('Chụp chứng từ');
  await later(1_000);
  await press(/^Đã trao\/nhận/);
  await answer('Đã trao/nhận đủ số này');
  const result = ['Đã ứng, còn chờ thu hồi', 'Còn thu người nhận: 50.000 ₫'];
  expect(said()).toEqual(['Chờ xác nhận thao tác tiền', 'Đã lưu ảnh', ...result]);
});

test('an expired step waits for an operator, but the driver can still add photos', async () => {
  change({ pending: pending({ expiresAt: isoIn(60_000) }), evidence: [photo()] });
  const server = theServer();
  await openOrder();
  await press('Dùng ảnh đã kiểm tra');
  await later(60_000);
  await press(/^Đã trao\/nhận/);
  await answer('Đã trao/nhận đủ số này');
  expect(screen.getByText('Khoản này đang chờ vận hành đối chiếu.')).toBeTruthy();
  expect(screen.getByText('Chờ vận hành đối chiếu')).toBeTruthy();
  expect(screen.queryByRole('button', { name: /^Đã trao\/nhận/ })).toBeNull();
  expect(server.calls()).not.toContain(CONFIRM);

  order = { ...order, cod: { ...(order.cod ?? aCod()), evidence: [] } };
  await press('Bổ sung chứng từ');
  await later(1_000);
  expect(button(/^Xem ảnh đã lưu/)).toBeTruthy();
});

test.each<[string, ScriptedAnswer, string]>([
  ['no answer', 'lost', 'Chưa gửi được ảnh.'],
  ['a busy server', { status: 429, data: { error: 'Bạn thao tác quá nhanh.' } }, 'Bạn thao tác quá nhanh.'],
  ['a refusal without a text', { status: 413 }, 'Chưa gửi được ảnh.'],
])(
  'a photo whose upload has failed can be sent again, even after the driver has left the order: %s',
  async (_, fault, told) => {
    change({ pending: pending() });
    const server = theServer({ [UPLOAD]: fault });
    const { unmount } = await openOrder();
    await press('Chụp chứng từ');
    await later(60_000);
    expect(screen.getByRole('alert').props.children).toBe(told);
    expect(screen.queryByRole('button', { name: 'Tải lại trạng thái' })).toBeNull();
    await unmount();
    await openOrder();
    testDevice.set('camera', 'fail');
    server.answer(UPLOAD, () => ({ data: photo() }));
    await press('Gửi lại ảnh');
    await later(1_000);
    expect(isEnabled(/^Đã trao\/nhận/)).toBe(true);
    expect(screen.queryByRole('button', { name: 'Gửi lại ảnh' })).toBeNull();
  },
);

test('a driver who leaves the order during an upload can go on at once, and the photo is sent once', async () => {
  change({ pending: pending() });
  const server = theServer({ [UPLOAD]: () => ({ data: photo(), afterMs: 10_000 }) });
  await writeText('memory:/cache/photo.jpg#jpeg', 'the money');
  const { unmount } = await openOrder();
  await press('Chụp chứng từ');
  await later(1_000);
  await unmount();
  await openOrder();
  await later(1_000);
  expect(screen.queryByRole('button', { name: 'Gửi lại ảnh' })).toBeNull();
  expect(isEnabled('Chụp chứng từ')).toBe(true);
  expect(screen.getByText('Ảnh đang được gửi…')).toBeTruthy();
  change({ evidence: [photo()] });
  await later(10_000);
  expect(screen.queryByText('Ảnh đang được gửi…')).toBeNull();
  await press('Dùng ảnh đã kiểm tra');
  expect(isEnabled(/^Đã trao\/nhận/)).toBe(true);
  expect(server.calls().filter((call) => call === UPLOAD)).toHaveLength(1);
});

test('if the phone ends the app while the camera is open, the photo proves the step after the restart', async () => {
  change({ pending: pending() });
  const server = theServer();
  const { unmount } = await openOrder();
  testDevice.set('camera', 'hang');
  await press('Chụp chứng từ');
  await later(1_000);
  await unmount();
  testDevice.set('photoTakenBefore', { uri: 'memory:/cache/before.jpg', width: 4_000, height: 3_000 });
  await openOrder();
  await later(1_000);
  expect(server.calls()).toContain(UPLOAD);
  expect(isEnabled(/^Đã trao\/nhận/)).toBe(true);
  expect(shownAlert()).toBeNull();
});

test('a photo whose upload has failed is kept if the phone ends the app', async () => {
  change({ pending: pending() });
  const server = theServer({ [UPLOAD]: 'lost' });
  await writeText('memory:/cache/photo.jpg#jpeg', 'the money');
  const { unmount } = await openOrder();
  await press('Chụp chứng từ');
  await later(60_000);
  await unmount();
  setApiAuthToken('of the next run'); // another session: the photos in memory no longer count
  testDevice.set('camera', 'fail');
  server.answer(UPLOAD, () => ({ data: photo() }));
  for (const isSent of [false, true]) {
    const page = await openOrder();
    await later(1_000);
    expect(screen.queryByRole('button', { name: 'Gửi lại ảnh' }) === null).toBe(isSent);
    if (!isSent) await press('Gửi lại ảnh');
    await later(1_000);
    await page.unmount();
  }
});
