import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { appIs, later, OnScreen, openScreen, press } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { publishResolvedStyle } from '@/maps/map/mapStyleService';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { appInfo } from '@/platform/appInfo';
import { writeText } from '@/platform/files';
import { secureStorage } from '@/platform/secureStorage';
import { testDevice } from '@/platform/testDevice';
import type { CodException } from '../model/codExceptionRecords';
import type { CodDriverState, CodEvidence } from '../model/codRecords';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { aCod, aDelivery } from '../model/testDeliveries';
import { DeliveryDetailsScreen } from '../order/DeliveryDetailsScreen';
import { useDeliveryStore } from '../store/deliveryStore';
import { DeliveryCodDriverSettings } from './DeliveryCodDriverSettings';
import { DeliveryCodExceptions } from './DeliveryCodExceptions';
import { useCodExceptionForm } from './useCodExceptionForm';

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useDeliveryStore.getState().clear();
  useAuthStore.setState({
    token: 'token',
    role: 'driver',
    profile: { id: 'driver-1', role: 'driver', phone: '0901234567' },
  });
});

const button = (name: string | RegExp) => screen.getByRole('button', { name });
const isLocked = (name: string | RegExp) => Boolean(button(name).props.accessibilityState?.disabled);
async function answer(text?: string) {
  await act(async () => pressAlert(text));
  await later(100);
}
const enter = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text);

const photo = (id: string): CodEvidence => ({
  id,
  kind: 'INCIDENT',
  actorRole: 'driver',
  createdAt: `2026-01-31T01:30:0${id.slice(-1)}.000Z`, // all within one minute
  redactedAt: null,
});
const report = (fields: Partial<CodException> = {}): CodException => ({
  id: 'report-1',
  category: 'MONEY_UNCERTAIN',
  state: 'OPEN',
  createdAt: '2026-01-31T01:30:00.000Z',
  actorRole: 'driver',
  moneyStep: null,
  counterparty: 'UNKNOWN',
  handover: 'UNKNOWN',
  principalVnd: null,
  freightVnd: 0,
  extraVnd: null,
  reason: 'Người nhận nói đã trả',
  reviewNote: '',
  resolution: null,
  evidenceIds: ['photo-1'],
  reviewEvidenceIds: ['photo-1', 'photo-2'],
  ...fields,
});

function Reports({ order }: { order: DeliveryOrder }) {
  const form = useCodExceptionForm(order, '', () => {});
  return <DeliveryCodExceptions order={order} form={form} />;
}

test('a report without an answer is sent again unchanged, and then the form is empty', async () => {
  const order = aDelivery({ cod: aCod({ evidence: [1, 2, 3, 4, 5, 6].map((n) => photo(`photo-${n}`)) }) });
  const REPORTS = `/deliveries/${order.id}/cod/exceptions`;
  const reports: CodException[] = [];
  const server = scriptServer({
    [`GET ${REPORTS}`]: () => ({ data: { items: reports, nextCursor: null } }),
    [`POST ${REPORTS}`]: [
      { status: 503 },
      () => {
        reports.push(report());
        return { data: report() };
      },
    ],
  });
  await render(<OnScreen>{<Reports order={order} />}</OnScreen>);
  await later(100);
  expect(screen.getByText('Chưa có báo cáo COD.')).toBeTruthy();
  await press('Báo vấn đề COD');

  await enter('Cước (đ)', '3000000000');
  await press('Gửi báo cáo');
  expect(shownAlert()?.message).toBe(
    '• Mô tả diễn biến thực tế ít nhất 3 ký tự.\n• Cước phải là số nguyên VND hợp lệ.',
  );
  await answer();
  await enter('Cước (đ)', '0');
  await enter('Sự việc và thời điểm', 'Người nhận nói đã trả');
  for (const second of [6, 5, 4, 3, 2]) await press(`Ảnh 08:30:0${second}`);
  expect([isLocked('Ảnh 08:30:01'), isLocked('Ảnh 08:30:02'), isLocked('Chụp ảnh sự việc')]).toEqual([
    true,
    false,
    true,
  ]);

  await press('Gửi báo cáo');
  await later(60_000);
  expect(screen.getByText('Chưa xác nhận kết quả. Tải lại báo cáo trước khi gửi lại.')).toBeTruthy();
  await press('Gửi báo cáo');
  await later(1_000);
  expect(shownAlert()?.title).toBe('Đã gửi báo cáo');
  const [first, second] = server.requests.filter(({ call }) => call === `POST ${REPORTS}`).map(({ body }) => body);
  expect(second).toEqual(first);
  expect(first).toMatchObject({
    principalVnd: null,
    freightVnd: 0,
    evidenceIds: [2, 3, 4, 5, 6].map((n) => `photo-${n}`),
  });

  expect(screen.getByLabelText('Sự việc và thời điểm').props.value).toBe('');
  expect(screen.getByText('Theo khai báo: COD Chưa rõ · Cước 0 ₫ · Chênh lệch Chưa rõ')).toBeTruthy();
  expect(screen.getAllByRole('button', { name: /^Xem chứng từ/ })).toHaveLength(2);
});

test('a chosen photo that is deleted before the report is sent makes room for another, and is not sent', async () => {
  const photos = [1, 2, 3, 4, 5, 6].map((n) => photo(`photo-${n}`));
  const order = aDelivery({ cod: aCod({ evidence: photos }) });
  const SEND = `POST /deliveries/${order.id}/cod/exceptions`;
  const server = scriptServer({ [SEND]: { data: report() } });
  const page = (evidence: CodEvidence[]) => (
    <OnScreen>{<Reports order={{ ...order, cod: aCod({ evidence }) }} />}</OnScreen>
  );
  const { rerender } = await render(page(photos));
  await press('Báo vấn đề COD');
  await enter('Sự việc và thời điểm', 'Người nhận nói đã trả');
  for (const second of [1, 2, 3, 4, 5]) await press(`Ảnh 08:30:0${second}`);
  await rerender(page(photos.map((one) => (one.id === 'photo-1' ? { ...one, redactedAt: one.createdAt } : one))));
  await press('Ảnh 08:30:06');
  await press('Gửi báo cáo');
  await later(1_000);
  expect(server.requests.find(({ call }) => call === SEND)?.body).toMatchObject({
    evidenceIds: [2, 3, 4, 5, 6].map((n) => `photo-${n}`),
  });
});

test('a report stays while the rider requests support, and counts as sent even if the order cannot be read afterwards', async () => {
  appInfo.settings.environment = 'local';
  publishResolvedStyle({ version: 8, sources: {}, layers: [{ id: 'streets' }] }, 0);
  useAuthStore.setState({ role: 'rider' });
  let order = aDelivery({ cod: aCod({ exceptionsReady: true }) });
  const path = `/deliveries/${order.id}`;
  const server = scriptServer({
    [`GET ${path}`]: () => ({ data: order }),
    [`POST ${path}/cod/exceptions`]: { data: report() },
    [`GET ${path}/cod/exceptions`]: { data: { items: [], nextCursor: null } },
    [`POST ${path}/cod/issues`]: () => {
      order = { ...order, version: order.version + 1, issueOpen: true };
      return { data: order };
    },
  });
  await openScreen('RiderDelivery', DeliveryDetailsScreen, { params: { deliveryId: order.id } });
  await later(1_000);
  await press('Hỗ trợ');
  await press('Báo vấn đề COD');
  await enter('Sự việc và thời điểm', 'Thiếu 50.000 lúc 9 giờ');
  await enter('Nội dung', 'Cần giúp');
  await press('Gửi yêu cầu');
  await later(1_000);
  expect(screen.getByText('Đơn cần hỗ trợ')).toBeTruthy();
  expect(screen.getByLabelText('Sự việc và thời điểm').props.value).toBe('Thiếu 50.000 lúc 9 giờ');

  server.answer(`GET ${path}`, { status: 500 }, () => ({ data: order }));
  await press('Gửi báo cáo');
  const unread = () => screen.queryByText('Đã gửi báo cáo. Chưa tải lại được.');
  expect(unread()).toBeTruthy();
  await later(15_000);
  expect(unread()).toBeNull();

  server.answer(`GET ${path}`, { status: 500 });
  await appIs('background');
  await appIs('active');
  await later(1_000);
  expect([screen.getAllByRole('alert').length, unread()]).toEqual([1, null]); // the order has been read since
});

test('nothing of a report is lost if the phone ends the app while the camera is open', async () => {
  appInfo.settings.environment = 'local';
  publishResolvedStyle({ version: 8, sources: {}, layers: [{ id: 'streets' }] }, 0);
  let order = aDelivery({ cod: aCod({ exceptionsReady: true }) });
  const path = `/deliveries/${order.id}`;
  scriptServer({
    [`GET ${path}`]: () => ({ data: order }),
    [`GET ${path}/cod/exceptions`]: { data: { items: [], nextCursor: null } },
    [`POST ${path}/cod/evidence`]: () => {
      const evidence = [photo('photo-1')];
      order = { ...order, cod: aCod({ exceptionsReady: true, evidence }) };
      return { data: evidence[0] };
    },
  });
  const open = async () => {
    await openScreen('RiderDelivery', DeliveryDetailsScreen, { params: { deliveryId: order.id } });
    await later(1_000);
  };
  useAuthStore.setState({ role: 'rider' });
  await open();
  await press('Hỗ trợ');
  await press('Báo vấn đề COD');
  await enter('Sự việc và thời điểm', 'Thiếu 50.000 lúc 9 giờ');
  await enter('Cước (đ)', '45.000');
  testDevice.set('camera', 'hang');
  await press('Chụp ảnh sự việc');
  await later(1_000);
  await screen.unmount();

  testDevice.set('photoTakenBefore', { uri: 'memory:/cache/before.jpg', width: 4_000, height: 3_000 });
  await open();
  await later(1_000);
  expect(screen.getByLabelText('Sự việc và thời điểm').props.value).toBe('Thiếu 50.000 lúc 9 giờ');
  expect(screen.getByLabelText('Cước (đ)').props.value).toBe('45.000');
  expect(button('Ảnh 08:30:01')).toBeSelected();
});

test('at the next visit the form is open or closed as before, and its unsent photo is still there', async () => {
  const order = aDelivery({ cod: aCod() });
  scriptServer({ [`POST /deliveries/${order.id}/cod/evidence`]: { status: 400 } });
  await writeText('memory:/cache/photo.jpg#jpeg', 'the money');
  const visit = () => render(<OnScreen>{<Reports order={order} />}</OnScreen>);
  const { unmount } = await visit();
  await press('Báo vấn đề COD');
  await press('Chụp ảnh sự việc');
  await later(1_000);
  await enter('Sự việc và thời điểm', 'Thiếu 50.000 lúc 9 giờ');
  await press('Đóng mẫu');
  await unmount();
  const second = await visit();
  await later(1_000);
  await press('Báo vấn đề COD');
  await second.unmount();
  await visit();
  await later(1_000);
  expect(screen.getByLabelText('Sự việc và thời điểm').props.value).toBe('Thiếu 50.000 lúc 9 giờ');
  expect(button('Gửi lại ảnh')).toBeTruthy();
});

test('a photo that was uploaded after the form was closed is there at the next visit, with what was typed', async () => {
  const evidence = [photo('photo-1')];
  const order = aDelivery({ cod: aCod({ evidence }) });
  const server = scriptServer({
    [`POST /deliveries/${order.id}/cod/evidence`]: { data: evidence[0], afterMs: 10_000 },
  });
  await writeText('memory:/cache/photo.jpg#jpeg', 'the money');
  const visit = () => render(<OnScreen>{<Reports order={order} />}</OnScreen>);
  const { unmount } = await visit();
  await press('Báo vấn đề COD');
  await enter('Sự việc và thời điểm', 'Thiếu 50.000 lúc 9 giờ');
  await press('Chụp ảnh sự việc');
  await later(1_000);
  await press('Đóng mẫu');
  await unmount();
  await visit();
  await later(10_000);
  expect(screen.queryByLabelText('Sự việc và thời điểm')).toBeNull();
  await press('Báo vấn đề COD');
  expect(screen.getByLabelText('Sự việc và thời điểm').props.value).toBe('Thiếu 50.000 lúc 9 giờ');
  expect(button('Ảnh 08:30:01')).toBeSelected();
  expect(server.calls().filter((call) => call.startsWith('POST'))).toHaveLength(1);
});

test('a photo whose upload ends while the form is being closed is not offered again', async () => {
  const order = aDelivery({ cod: aCod() });
  scriptServer({ [`POST /deliveries/${order.id}/cod/evidence`]: { data: photo('photo-1'), afterMs: 10_000 } });
  await writeText('memory:/cache/photo.jpg#jpeg', 'the money');
  const visit = () => render(<OnScreen>{<Reports order={order} />}</OnScreen>);
  const { unmount } = await visit();
  await press('Báo vấn đề COD');
  await press('Chụp ảnh sự việc');
  await later(9_000);
  const read = secureStorage.get;
  jest.spyOn(secureStorage, 'get').mockImplementationOnce(async (key) => {
    const text = await read(key);
    await new Promise((resolve) => setTimeout(resolve, 1_500)); // a slow phone
    return text;
  });
  await press('Đóng mẫu');
  await later(3_000);
  await unmount();
  await visit();
  await later(1_000);
  await press('Báo vấn đề COD');
  expect(button('Chụp ảnh sự việc')).toBeTruthy();
  expect(screen.queryByRole('button', { name: 'Gửi lại ảnh' })).toBeNull();
});

const cash = (fields: Partial<CodDriverState> = {}): CodDriverState => ({
  eligible: true,
  enabled: true,
  cashBudgetVnd: 2_000_000,
  reservedVnd: 0,
  availableCashVnd: 2_000_000,
  outstandingVnd: 0,
  issueOpen: false,
  ...fields,
});
const SAVE = 'PATCH /deliveries/driver/cod';
const BUDGET = 'Tiền mặt hiện có (VND)';

test('the driver declares their cash; nothing is saved if the values have changed while the dialog was open', async () => {
  const server = scriptServer({ [SAVE]: {} });
  const page = (state: CodDriverState) => <OnScreen>{<DeliveryCodDriverSettings state={state} />}</OnScreen>;
  const { rerender } = await render(page(cash()));
  await enter(BUDGET, '100.000.001');
  await press('Lưu khả năng ứng tiền');
  await answer();
  await enter(BUDGET, '1.500.000');
  await press('Lưu khả năng ứng tiền');
  await rerender(page(cash({ cashBudgetVnd: 3_000_000 })));
  await answer('Lưu');
  expect(server.calls()).not.toContain(SAVE);
  expect(screen.getByLabelText(BUDGET).props.value).toBe('3.000.000');

  // A driver who may not take new orders can still correct the amount while money is reserved.
  await rerender(page(cash({ eligible: false, reservedVnd: 500_000 })));
  await enter(BUDGET, '');
  await press('Lưu khả năng ứng tiền');
  await answer();
  await enter(BUDGET, '0');
  await press('Lưu khả năng ứng tiền');
  await answer('Lưu');
  expect(server.requests.find(({ call }) => call === SAVE)?.body).toEqual({ enabled: false, cashBudgetVnd: 0 });

  await rerender(page(cash({ eligible: false })));
  expect(isLocked('Lưu khả năng ứng tiền')).toBe(true);
});
