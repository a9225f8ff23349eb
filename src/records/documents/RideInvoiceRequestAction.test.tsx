/*
 * Tests the invoice link and its form against a scripted server, on fake timers. `open` renders
 * the action and lets the first read finish, and `fillIn` opens the form and types untidy entries,
 * which must reach the server in the tidy form of `sent`. The table varies the answer to the
 * sending and to the read that may follow it. The other tests cover empty entries, leaving the
 * screen during the request, and a first read that fails.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { later, leaveScreen, OnScreen, press, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { RideInvoiceRequestAction } from './RideInvoiceRequestAction';

const READ = 'GET /rides/ride-1/invoice-request';
const SEND = 'POST /rides/ride-1/invoice-request';

/**
 * The body expected for the entries of `fillIn`: "0312.345.678 - 001" is reduced to its 13 digits,
 * the spaces around the company name are gone, and the email is in lower case.
 */
const sent = {
  taxCode: '0312345678001',
  companyName: 'Công ty An Bình',
  companyAddress: '12 Nguyễn Trãi',
  email: 'ketoan@anbinh.vn',
};
const filed = { ...sent, rideId: 'ride-1', createdAt: '2026-01-31T01:30:00.000Z' };
/**
 * A readable answer that says there is no request yet. This differs from an answer without the
 * `request` key, which counts as a failed read.
 */
const none: ScriptedAnswer = { data: { request: null } };
const found = (request: object): ScriptedAnswer => ({ data: { request } });
const taken: ScriptedAnswer = { status: 409, data: { error: 'Đã có yêu cầu.', code: 'INVOICE_ALREADY_REQUESTED' } };

const ASK = 'Yêu cầu xuất hóa đơn';
const DONE = 'Đã gửi yêu cầu hóa đơn';
const RELOAD = 'Tải lại thông tin hóa đơn';
const SUCCESS = 'Zuvo đã nhận yêu cầu hóa đơn của bạn.';
const UNCLEAR = 'Chưa xác nhận được yêu cầu hóa đơn. Bạn có thể thử gửi lại cùng thông tin.';

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'rider' });
});

/**
 * The wait lets the first read settle. Until then, the link only says that it is checking and
 * cannot be pressed.
 */
async function open() {
  await render(<RideInvoiceRequestAction rideId="ride-1" />, { wrapper: OnScreen });
  await later(100);
}

async function fillIn() {
  await press(ASK);
  await fireEvent.changeText(screen.getByLabelText('Mã số thuế'), '0312.345.678 - 001');
  await fireEvent.changeText(screen.getByLabelText('Tên công ty/đơn vị'), ' Công ty An Bình ');
  await fireEvent.changeText(screen.getByLabelText('Địa chỉ công ty/đơn vị'), '12 Nguyễn Trãi');
  await fireEvent.changeText(screen.getByLabelText('Email nhận hóa đơn'), 'KeToan@AnBinh.vn');
}

// `answer` is for the sending and `readBack` for the read after it. `says` is the text the rider
// must see, and `link` is the label left on the page when the form has closed without success. In
// the first row, `readBack` has nothing, so success there must come from the answer to the sending
// itself.
test.each<[string, answer: ScriptedAnswer, readBack: ScriptedAnswer, says: string, link: string | null]>([
  ['comes', found(filed), none, SUCCESS, null],
  ['is lost, and the server has it', 'lost', found(filed), SUCCESS, null],
  ['is lost, and the server has nothing', 'lost', none, UNCLEAR, null],
  ['is a server error, and so is the next', { status: 503 }, { status: 503 }, UNCLEAR, null],
  ['is empty', { data: {} }, found(filed), SUCCESS, null],
  ['is of another ride', found({ ...filed, rideId: 'ride-2' }), none, UNCLEAR, null],
  [
    'is a refusal',
    { status: 400, data: { error: 'Mã số thuế không tồn tại.' } },
    none,
    'Mã số thuế không tồn tại.',
    null,
  ],
  ['says that it was requested before', taken, found(filed), SUCCESS, null],
  [
    'says that it was requested for another company',
    taken,
    found({ ...filed, companyName: 'Công ty khác' }),
    'Chuyến này đã có yêu cầu hóa đơn với thông tin khác.',
    DONE,
  ],
  [
    'says that it was requested, and the request cannot be read',
    taken,
    { status: 503 },
    'Chuyến này đã có yêu cầu hóa đơn. Hãy tải lại để xem trạng thái.',
    RELOAD,
  ],
])('an invoice is asked for once, when the answer %s', async (_, answer, readBack, says, link) => {
  // The first read happens when the page opens and must find nothing, or the form could not be
  // opened. The second entry answers the read after the sending.
  const server = scriptServer({ [READ]: [none, readBack], [SEND]: answer });
  await open();
  await fillIn();
  await press('Gửi yêu cầu');
  screen.getByText(says);
  // Without a link and without success, the form must still be open with the entry as it was
  // typed, spaces included, so that the rider can correct it or send it again.
  if (link) screen.getByRole('button', { name: link });
  else if (says !== SUCCESS) expect(screen.getByLabelText('Tên công ty/đơn vị').props.value).toBe(' Công ty An Bình ');
  // Compares the whole list of writes, so a second sending fails the test even if the text on the
  // screen is right. A lost answer or a 503 must not lead to an automatic repeat.
  const writes = server.requests.filter(({ call }) => call === SEND);
  expect(writes.map(({ body }) => body)).toEqual([sent]);
});

test('missing entries are named in one alert and at their fields, and nothing is sent', async () => {
  const server = scriptServer({ [READ]: none });
  await open();
  await press(ASK);
  await press('Gửi yêu cầu');
  // Counts the lines that start with a bullet: four, one for each empty field.
  expect(shownAlert()?.message?.match(/^• /gm)).toHaveLength(4);
  await act(async () => pressAlert());
  await later(100);
  screen.getByText('Nhập email nhận hóa đơn hợp lệ.');
  // The read from the opening is the only call, so the check of the entries stopped the sending.
  expect(server.calls()).toEqual([READ]);
});

test('a rider who leaves while the request is being sent sees on their return that it was made', async () => {
  // The answer takes five seconds, which leaves time to leave the screen while it is pending. The
  // cast is needed for the spread, because a scripted answer can also be a plain string such as
  // 'lost'.
  const server = scriptServer({ [READ]: none, [SEND]: { ...(found(filed) as object), afterMs: 5_000 } });
  await open();
  await fillIn();
  await press('Gửi yêu cầu');
  await leaveScreen();
  // Changed only after the rider has left, so reads from here on find the request.
  server.answer(READ, found(filed));
  await later(5_000);
  await returnToScreen();
  await later(100);
  screen.getByRole('button', { name: DONE });
  // The confirmation belongs to the moment of sending. On the return, only the link tells that the
  // request was made.
  expect(screen.queryByText(SUCCESS)).toBeNull();
});

test('a request that could not be read can be loaded again', async () => {
  const server = scriptServer({ [READ]: { data: {} } });
  await open();
  screen.getByText('Không tải được yêu cầu hóa đơn. Vui lòng thử lại.');
  server.answer(READ, none);
  await press(RELOAD);
  screen.getByRole('button', { name: ASK });
});
