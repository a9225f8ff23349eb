import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { connectSocket } from '@/core/api/connectSocket';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { type ReceivedRequest, type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { appIs, later, openScreen, press, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import * as pictures from '@/platform/pictures';
import { testDevice } from '@/platform/testDevice';
import { SupportTicketDetailsScreen } from '../support/SupportTicketDetailsScreen';
import type { SupportTicket } from '../support/supportRecords';
import { SupportCenterScreen } from './SupportCenterScreen';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const RIDE = '1a2b3c4d-0000-4000-8000-000000000001';
const QUESTION = 'Tài xế thu hơn 15.000 đồng.';
const LIST = 'GET /support';
const SEND = 'POST /support';
const READ = 'GET /support/t1';

const aTicket = (fields: Partial<SupportTicket> = {}): SupportTicket => ({
  id: 't1',
  rideId: RIDE,
  status: 'RECEIVED',
  subject: 'Giá chuyến hoặc quãng đường không đúng',
  createdAt: '2026-01-31T01:30:00.000Z',
  messages: [{ id: 'm1', sender: 'USER', body: QUESTION, createdAt: '2026-01-31T01:30:00.000Z' }],
  ...fields,
});

const page = (tickets: SupportTicket[], nextCursor: string | null = null) => ({ data: { tickets, nextCursor } });
const taken = ({ body }: ReceivedRequest): ScriptedAnswer => ({
  data: aTicket({ id: (body as { requestId: string }).requestId }),
  afterMs: 3_000,
});

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearAllMemoryReadCaches();
  useAuthStore.setState({ token: 'token', role: 'rider', profile: { id: 'r1', role: 'rider', phone: '0901234567' } });
});

async function closeAlert() {
  await act(async () => pressAlert('Đóng'));
  await later(500);
}

async function openCenter() {
  await openScreen('RiderSupportCenter', SupportCenterScreen, {
    params: { rideId: RIDE },
    leadsTo: ['RiderSupportTicketDetails'],
  });
  await later(100);
}

async function writeQuestion(text = QUESTION) {
  await press(/^Nhóm vấn đề/);
  await press('Thanh toán');
  await press(/^Vấn đề cụ thể/);
  await press('Giá chuyến hoặc quãng đường không đúng');
  await fireEvent.changeText(screen.getByLabelText('Mô tả thêm'), text);
}

test('a question is sent once, despite a double press and a look at another app', async () => {
  const server = scriptServer({ [LIST]: page([]), [SEND]: taken });
  await openCenter();
  await writeQuestion();
  await press('Gửi yêu cầu');
  server.answer(LIST, page([aTicket()]));
  await press('Đang gửi…');
  await appIs('background');
  await later(5_000);
  await appIs('active');
  await later(100);
  screen.getByText('Đã tiếp nhận');
  expect(testDevice.records('announcedTexts')).toEqual(['Đã tiếp nhận']);
  expect(screen.queryByLabelText('Mô tả thêm')).toBeNull();
  expect(server.calls().filter((call) => call === SEND)).toHaveLength(1);
});

test('missing entries are named before anything is sent', async () => {
  const server = scriptServer({ [LIST]: page([]) });
  await openCenter();
  const refusal = async () => {
    await press('Gửi yêu cầu');
    const message = shownAlert()?.message;
    await closeAlert();
    return message;
  };
  expect(await refusal()).toBe('Chọn nhóm vấn đề cần hỗ trợ.');
  await press(/^Nhóm vấn đề/);
  await press('Thanh toán');
  expect(await refusal()).toBe('Chọn lý do cần hỗ trợ.');
  await writeQuestion('  ngắn quá   ');
  expect(await refusal()).toMatch(/^Mô tả cần ít nhất 10 ký tự/);
  screen.getByText('Cần ít nhất 10 ký tự');
  expect(server.calls()).toEqual([LIST]);
});

test('a question without an answer stays in the form, and is sent again with the same id', async () => {
  const server = scriptServer({ [LIST]: page([]), [SEND]: ['lost', taken] });
  await openCenter();
  await writeQuestion();
  await press('Gửi yêu cầu');
  await later(12_000);
  expect(shownAlert()?.message).toMatch(/^Chưa xác nhận được kết quả/);
  await closeAlert();
  await press('Gửi yêu cầu');
  server.answer(LIST, page([aTicket()]));
  await later(3_000);
  screen.getByText('Đã tiếp nhận');
  const [first, second] = server.requests.filter(({ call }) => call === SEND);
  expect(second.body).toEqual(first.body);
});

test.each<[string, ScriptedAnswer, string | null]>([
  ['arrives', {}, null],
  ['is refused', { status: 400 }, QUESTION],
])('closing the page before the question %s keeps only what has not arrived', async (_name, answer, written) => {
  scriptServer({
    [LIST]: page([]),
    [SEND]: (request) => ({ ...(taken(request) as object), ...(answer as object) }),
  });
  await openCenter();
  await writeQuestion();
  await press('Gửi yêu cầu');
  await screen.unmount();
  await later(5_000);
  expect(shownAlert()?.message?.includes('#1A2B3C4D') ?? false).toBe(written !== null);
  if (written) await closeAlert();
  await openCenter();
  expect(screen.queryByLabelText('Mô tả thêm')?.props.value ?? null).toBe(written);
});

test('a user who comes back before the question has arrived sees it arrive, beside the older ones', async () => {
  const server = scriptServer({ [LIST]: page([]), [SEND]: taken });
  await openCenter();
  await writeQuestion();
  await press('Gửi yêu cầu');
  await screen.unmount();
  const older = aTicket({ status: 'CLOSED' });
  server.answer(LIST, { ...page([older]), afterMs: 5_000 }, page([aTicket({ id: 't2' }), older]));
  await openCenter();
  await press('Đang gửi…');
  await later(10_000);
  expect([screen.getByText('Đã tiếp nhận'), screen.getByText('Đã đóng')]).toHaveLength(2);
  expect(screen.queryByLabelText('Mô tả thêm')).toBeNull();
  expect(server.calls().filter((call) => call === SEND)).toHaveLength(1);
});

test('a question is not sent while its photo is still being made smaller', async () => {
  const server = scriptServer({
    [LIST]: page([]),
    'POST /support/uploads': { data: { url: '/uploads/support/1.jpg' } },
    [SEND]: taken,
  });
  jest.spyOn(pictures, 'reencode').mockImplementationOnce(async () => {
    await new Promise((resolve) => setTimeout(resolve, 1_000));
    return { uri: 'memory:/cache/small.jpg', width: 1_600, height: 1_200 };
  });
  await openCenter();
  await writeQuestion();
  await press('Thêm ảnh');
  await press('Gửi yêu cầu');
  await later(1_000);
  await press('Gửi yêu cầu');
  await later(3_000);
  expect(server.requests.find(({ call }) => call === SEND)?.body).toMatchObject({
    attachmentUrl: '/uploads/support/1.jpg',
  });
});

test('if the phone closes the app while the photo library is open, the question is still in the form', async () => {
  scriptServer({ [LIST]: page([]) });
  await openCenter();
  await writeQuestion();
  testDevice.set('camera', 'hang');
  await press('Thêm ảnh');
  await later(1_000);
  await screen.unmount();
  clearAllMemoryReadCaches();
  await openCenter();
  expect(screen.getByLabelText('Mô tả thêm').props.value).toBe(QUESTION);
});

test('older questions are added below, a failed page shows an alert, and a press opens a question', async () => {
  const older = aTicket({ id: 't2', status: 'CLOSED', urgent: true, adminReply: 'Đã hoàn tiền.' });
  const server = scriptServer({
    [LIST]: [page([aTicket()], 'next'), { status: 400 }, page([aTicket({ status: 'NEEDS_INFO' }), older])],
  });
  await openCenter();
  await press('Tải thêm');
  expect(shownAlert()?.message).toBe('Không tải được yêu cầu hỗ trợ.');
  await closeAlert();
  await press('Tải thêm');
  expect(server.requests.at(-1)?.query).toEqual({ rideId: RIDE, cursor: 'next' });
  screen.getByText('Cần bổ sung');
  expect(screen.queryByText('Đã tiếp nhận')).toBeNull();
  await press(/Đã hoàn tiền/);
  expect(shownParams()).toEqual({ ticketId: 't2' });
});

test('from the account the page says how to get help, and asks for nothing', async () => {
  const server = scriptServer({});
  await openScreen('RiderSupportCenter', SupportCenterScreen);
  await later(100);
  screen.getByText(/hãy mở chi tiết chuyến/);
  expect(server.calls()).toEqual([]);
});

const PARCEL = '5e6f7a8b-0000-4000-8000-000000000000';
const aParcelTicket = (fields: Partial<SupportTicket> = {}) =>
  aTicket({ rideId: null, deliveryId: PARCEL, subject: 'Thanh toán và cước', ...fields });

async function openParcelCenter() {
  await openScreen('DriverSupportCenter', SupportCenterScreen, {
    params: { deliveryId: PARCEL },
    leadsTo: ['RiderSupportTicketDetails'],
  });
  await later(100);
}

test('a question about a parcel is checked, sent once, and shown above the older ones', async () => {
  const older = aParcelTicket({ id: 't2', subject: 'An toàn giao hàng' });
  const sent = ({ body }: ReceivedRequest): ScriptedAnswer => ({
    data: aParcelTicket({ ...(body as object), id: (body as { requestId: string }).requestId }),
    afterMs: 2_000,
  });
  const server = scriptServer({ [LIST]: page([older]), [SEND]: ['lost', sent] });
  await openParcelCenter();
  const field = () => screen.getByLabelText('Nội dung');
  await press('Lấy, giao hoặc hoàn hàng');
  await fireEvent.changeText(field(), '   quá ngắn   ');
  await press('Gửi yêu cầu');
  expect(shownAlert()?.message).toBe('Nhập nội dung ít nhất 10 ký tự.');
  await closeAlert();
  screen.getByText('Nhập nội dung ít nhất 10 ký tự.');
  await fireEvent.changeText(field(), 'Người nhận vắng nhà.');
  expect(screen.queryByText('Nhập nội dung ít nhất 10 ký tự.')).toBeNull();

  await press('Gửi yêu cầu');
  await later(12_000);
  screen.getByText('Chưa gửi được hỗ trợ.');
  await press('Gửi yêu cầu');
  server.answer(LIST, ({ query }) => ({ ...page([older]), afterMs: query.cursor ? 0 : 5_000 }));
  await later(2_000);
  expect(shownAlert()?.title).toBe('Đã gửi hỗ trợ');
  await act(async () => pressAlert('OK'));
  expect(field().props.value).toBe('');
  screen.getByLabelText('Đã chọn: Lấy, giao hoặc hoàn hàng');
  expect(screen.getAllByText('Xem trao đổi ›')).toHaveLength(2);
  const [first, second] = server.requests.filter(({ call }) => call === SEND);
  expect(second.body).toEqual(first.body);
  expect(first.body).toMatchObject({ category: 'TRIP', subject: 'Lấy, giao hoặc hoàn hàng', deliveryId: PARCEL });
});

test('questions about a parcel that could not be read can be loaded again', async () => {
  const server = scriptServer({ [LIST]: page([aTicket()]) }); // about a ride, not about this parcel
  await openParcelCenter();
  screen.getByText('Chưa tải được hỗ trợ.');
  server.answer(LIST, page([aParcelTicket()]));
  await press('Tải lại hỗ trợ');
  await press(/Xem trao đổi/);
  expect(shownParams()).toEqual({ ticketId: 't1' });
});

async function openTicket(fields: Partial<SupportTicket>, more: Parameters<typeof scriptServer>[0] = {}) {
  const server = scriptServer({ [READ]: { data: aTicket(fields) }, ...more });
  await openScreen('RiderSupportTicketDetails', SupportTicketDetailsScreen, { params: { ticketId: 't1' } });
  await later(100);
  return server;
}

const STEPS = ['Gửi phản hồi', 'Vẫn cần hỗ trợ', 'Hữu ích', 'Kết thúc yêu cầu'];

test.each([
  ['RECEIVED', 'Đã gửi', ['Gửi phản hồi', 'Kết thúc yêu cầu']],
  ['NEEDS_INFO', 'Cần bạn phản hồi', ['Gửi phản hồi', 'Kết thúc yêu cầu']],
  ['RESOLVED', 'Đã có kết quả', ['Gửi phản hồi', 'Vẫn cần hỗ trợ', 'Hữu ích']],
  ['CLOSED', 'Đã kết thúc', ['Hữu ích']],
  ['ESCALATED', /Mã chuyến/, ['Gửi phản hồi', 'Kết thúc yêu cầu']],
])('what the user can do with a ticket that is %s', async (status, label, steps) => {
  await openTicket({ status: status as SupportTicket['status'] });
  screen.getByText(label);
  expect(STEPS.filter((name) => screen.queryByRole('button', { name }))).toEqual(steps);
});

test('a failed reply stays in the field, until it has arrived', async () => {
  const reply = 'POST /support/t1/messages';
  const server = await openTicket(
    { status: 'NEEDS_INFO' },
    { [reply]: { status: 400, data: { error: 'Thử lại sau.' } } },
  );
  const field = () => screen.getByLabelText('Nội dung phản hồi');
  await fireEvent.changeText(field(), ' a ');
  await press('Gửi phản hồi');
  screen.getByText('Nhập ít nhất 2 ký tự.');
  await fireEvent.changeText(field(), 'Tôi trả tiền mặt.');
  await press('Gửi phản hồi');
  expect(shownAlert()?.message).toBe('Thử lại sau.');
  await closeAlert();
  expect(field().props.value).toBe('Tôi trả tiền mặt.');

  server.answer(reply, ({ body }) => ({
    data: { id: (body as { requestId: string }).requestId, sender: 'USER', body: 'Tôi trả tiền mặt.' },
    afterMs: 2_000,
  }));
  server.answer(READ, { status: 400 }); // the ticket cannot be read again
  await press('Gửi phản hồi');
  await appIs('background');
  await later(3_000);
  await appIs('active');
  expect(testDevice.records('announcedTexts').slice(-2)).toEqual(['Đang được hỗ trợ', 'Đã gửi']);
  screen.getByText('Tôi trả tiền mặt.');
  expect(field().props.value).toBe('');
  expect(shownAlert()).toBeNull();
});

test('a failed reply shows an alert, also if the ticket is read again while the reply is being sent', async () => {
  connectSocket('token');
  const refusal = { status: 503, data: { error: 'Máy chủ đang bận.' }, afterMs: 3_000 };
  await openTicket({}, { 'POST /support/t1/messages': refusal });
  await fireEvent.changeText(screen.getByLabelText('Nội dung phản hồi'), 'Tôi trả tiền mặt.');
  await press('Gửi phản hồi');
  await act(async () => void testSocket.emit('notification:new', { id: 'n1', data: { supportTicketId: 't1' } }));
  await later(5_000);
  expect(shownAlert()?.message).toBe(refusal.data.error);
  await closeAlert();
});

test.each<[string, Partial<SupportTicket>, ScriptedAnswer, RegExp]>([
  ['has not arrived', {}, { data: aTicket() }, /^Không kết nối được/],
  ['may have arrived', {}, { status: 500 }, /^Chưa xác nhận được kết quả/],
  ['may have arrived about a parcel', { rideId: null }, { data: aTicket() }, /^Chưa xác nhận được kết quả/],
])('a lost reply that %s shows an alert', async (_, ticket, readBack, text) => {
  const server = await openTicket(ticket, { 'POST /support/t1/messages': 'lost' });
  server.answer(READ, readBack);
  await fireEvent.changeText(screen.getByLabelText('Nội dung phản hồi'), 'Tôi trả tiền mặt.');
  await press('Gửi phản hồi');
  await later(1_000);
  expect(shownAlert()?.message).toMatch(text);
  await closeAlert();
});

test('a reply that arrives after the user has left and come back is in the conversation', async () => {
  const message = { id: 'm2', sender: 'USER', body: 'Tôi trả tiền mặt.' } as const;
  const reply = ({ body }: ReceivedRequest): ScriptedAnswer => ({
    data: { ...message, id: (body as { requestId: string }).requestId },
    afterMs: 5_000,
  });
  const server = await openTicket({}, { 'POST /support/t1/messages': reply });
  await fireEvent.changeText(screen.getByLabelText('Nội dung phản hồi'), message.body);
  await press('Gửi phản hồi');
  await screen.unmount();
  await openScreen('RiderSupportTicketDetails', SupportTicketDetailsScreen, { params: { ticketId: 't1' } });
  await later(1_000);
  await press('Gửi phản hồi');
  server.answer(READ, { data: aTicket({ messages: [message] }) });
  await later(10_000);
  expect(screen.getAllByText(message.body)).toHaveLength(1);
  expect(screen.getByLabelText('Nội dung phản hồi').props.value).toBe('');
  expect(server.calls().filter((call) => call.startsWith('POST'))).toHaveLength(1);
});

test('a reply that fails after the user has left the page shows an alert, and stays in the field', async () => {
  await openTicket({}, { 'POST /support/t1/messages': { status: 400, afterMs: 3_000 } });
  await fireEvent.changeText(screen.getByLabelText('Nội dung phản hồi'), 'Tôi trả tiền mặt.');
  await press('Gửi phản hồi');
  await screen.unmount();
  await later(5_000);
  expect(shownAlert()?.message).toMatch(/^Chưa xác nhận được thao tác/);
  await closeAlert();
  await openTicket({});
  expect(screen.getByLabelText('Nội dung phản hồi').props.value).toBe('Tôi trả tiền mặt.');
});

test('a message of the support team is shown at once, also after a return to the app', async () => {
  connectSocket('token');
  const server = await openTicket({});
  const asks = (body: string) =>
    server.answer(READ, { data: aTicket({ messages: [{ id: body, sender: 'ADMIN', body }] }) });
  const draft = () => screen.getByLabelText('Nội dung phản hồi');
  await fireEvent.changeText(draft(), 'Tôi đã');
  asks('Bạn còn hoá đơn không?');
  const notify = (supportTicketId: string) =>
    act(async () => void testSocket.emit('notification:new', { id: 'n1', data: { supportTicketId } }));
  await notify('t2');
  await later(100);
  expect(screen.queryByText('Bạn còn hoá đơn không?')).toBeNull();
  await notify('t1');
  await later(100);
  screen.getByText('Bạn còn hoá đơn không?');
  expect(testDevice.records('announcedTexts')).toEqual(['Đã gửi', 'zuvo: Bạn còn hoá đơn không?']);
  expect(draft().props.value).toBe('Tôi đã');

  asks('Tiền mặt hay chuyển khoản?');
  await appIs('background');
  await appIs('active');
  await later(100);
  screen.getByText('Tiền mặt hay chuyển khoản?');
});

test('the result of a press is not replaced by the answer to an older reading', async () => {
  const server = await openTicket({ status: 'RESOLVED' }, { 'POST /support/t1/action': { status: 400 } });
  server.answer(READ, { data: aTicket({ status: 'RESOLVED' }), afterMs: 5_000 });
  await press('Vẫn cần hỗ trợ'); // refused: the ticket is read again
  await closeAlert();
  server.answer('POST /support/t1/action', { data: aTicket({ status: 'CLOSED' }) });
  await press('Đã ổn, kết thúc hỗ trợ');
  await later(10_000);
  screen.getByText('Đã kết thúc');
});
