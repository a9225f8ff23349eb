/*
 * Plays through what happens when a rider without a phone number opens the contact page from a
 * booking. `openPhone` scripts the server, opens the booking screen and navigates to the page; the
 * tests then type, press and switch apps, and check the screen, the stored session and the
 * requests sent. The store starts without a number in each test, so the server's answer to 'GET
 * /me/' decides whether the rider gets the first number form or the change page. Lists of answers
 * are used up in order, one for each request.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { useNavigation } from '@react-navigation/native';
import { fireEvent, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { setApiAuthToken } from '@/core/api/apiToken';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { appIs, later, openScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { getRememberedPhone } from '@/core/session/rememberedPhones';
import { clearOtpRequestCooldown } from '@/core/signIn/otpRequests';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { RiderContactEditScreen } from './RiderContactEditScreen';

const OLD = '0901234567';
const NEW = '0912345678';
const MINUTE = 60_000;
const CHANGE = '/me/rider-phone-change';
const OPEN = `GET ${CHANGE}`;
const RESULT = `GET ${CHANGE}/result/r1`;

const inMs = (ms: number) => new Date(Date.now() + ms).toISOString();
/**
 * An empty phone is what makes the page treat the number as the rider's first.
 */
const anAccount = (phone = '') => ({ id: 'an', role: 'rider' as const, phone });
const aRequest = (changes = {}) => ({
  requestId: 'r1',
  phone: NEW,
  status: 'ACTIVE',
  serverTime: inMs(0),
  requestExpiresAt: inMs(30 * MINUTE),
  otpExpiresAt: inMs(5 * MINUTE),
  retryAfterSec: 0,
  ...changes,
});
/**
 * Passed to the script as a function, so that its times are those of the moment when the result is
 * asked for.
 */
const applied = () => ({
  data: { request: aRequest({ status: 'APPLIED' }), session: { token: 'newer token', profile: anAccount(NEW) } },
});

type Answer = ScriptedAnswer | (() => ScriptedAnswer);

function BookingForm() {
  const navigation = useNavigation();
  return <Text onPress={() => navigation.navigate('RiderContactEdit', { field: 'phone' })}>Đặt xe</Text>;
}

/** A rider without a number wants to book. */
async function openPhone(script: Record<string, Answer | Answer[]> = {}) {
  // The defaults describe an account without a number and without an open change; entries in
  // `script` replace them.
  const server = scriptServer({ 'GET /me/': { data: anAccount() }, [OPEN]: { data: null }, ...script });
  await openScreen('RiderBooking', BookingForm, { opens: { RiderContactEdit: RiderContactEditScreen } });
  await fireEvent.press(screen.getByText('Đặt xe'));
  await later(500);
  return server;
}

/**
 * The half second afterwards lets requests and screen transitions finish before the test looks at
 * the result.
 */
const press = async (name: string) => {
  await fireEvent.press(screen.getByRole('button', { name }));
  await later(500);
};
const enter = async (label: string, text: string) => {
  await fireEvent.changeText(screen.getByLabelText(label), text);
  await later(500);
};
/**
 * The missing field alone would also fit a spinner or an error page, so the booking text must be
 * there too; `getByText` throws if it is not.
 */
const isBackAtBooking = () => screen.queryByLabelText('Số điện thoại') === null && screen.getByText('Đặt xe') !== null;
const knownPhone = () => useAuthStore.getState().profile?.phone;

let sessions = 0;

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  sessions += 1; // gives each test its own change
  clearOtpRequestCooldown('phone-change:rider:an');
  setApiAuthToken(`token ${sessions}`);
  useAuthStore.setState({ token: `token ${sessions}`, role: 'rider', profile: anAccount() });
});

afterEach(async () => {
  await later(1_000); // the next popup comes a moment after the last one
  jest.useRealTimers();
});

test('if a look at another app aborts a save that has reached the server, the page closes on the return', async () => {
  // The save never gets an answer, so the app cannot learn from it that the number was stored.
  const server = await openPhone({ 'PATCH /me/rider-phone': 'silent' });
  await enter('Số điện thoại', '+84 912 345 678');
  await press('Lưu');
  // From here on the account has the number, as if the save had arrived. Reading the account after
  // the return is what tells the app that it is done.
  server.answer('GET /me/', { data: anAccount(NEW) });
  await appIs('background');
  await appIs('active');
  await later(500);
  expect(isBackAtBooking()).toBe(true);
  expect(knownPhone()).toBe(NEW);
});

// With '' the rider gets the first number form and with the old number the change page, so both
// fields are tested.
test.each([
  ['first', ''],
  ['changed', OLD],
])('the first digit of a %s number can be replaced, also if a 0 follows it', async (_, known) => {
  await openPhone({ 'GET /me/': { data: anAccount(known) } });
  const phone = () => screen.getByLabelText('Số điện thoại');
  await enter('Số điện thoại', '901234567');
  // This is the field after its first digit was deleted. If the 0 were dropped at once as a
  // national prefix, '1234567' would remain and the next step would give '71234567' instead of
  // '701234567'.
  await enter('Số điện thoại', '01234567');
  await enter('Số điện thoại', `7${phone().props.value}`);
  expect(phone().props.value).toBe('701234567');
});

test('a refused number stays in its field', async () => {
  const error = 'Số điện thoại này đã có tài khoản.';
  await openPhone({ 'PATCH /me/rider-phone': { status: 409, data: { error } } });
  await enter('Số điện thoại', '0912345678');
  await press('Lưu');
  expect(shownAlert()?.message).toBe(error);
  pressAlert('Đóng');
  await later(500);
  // The refusal must not empty the field. The number is shown without its leading 0.
  expect(screen.getByLabelText('Số điện thoại').props.value).toBe('912345678');
});

test('after a save whose answer was lost, a corrected number opens the page that changes the saved one', async () => {
  const error = 'Tài khoản đã có số điện thoại.';
  // The first save ends without a clear result, the second is refused because the first had been
  // stored after all.
  const server = await openPhone({ 'PATCH /me/rider-phone': [{ status: 503 }, { status: 409, data: { error } }] });
  server.answer('GET /me/', { status: 400 }); // whether it was saved cannot be read
  await enter('Số điện thoại', OLD);
  await press('Lưu');
  pressAlert();
  await later(1_000);
  // Now the account can be read and shows the number of the first save, so the refusal can be
  // explained by a known phone.
  server.answer('GET /me/', { data: anAccount(OLD) });
  await enter('Số điện thoại', NEW);
  await press('Lưu');
  expect(shownAlert()?.message).toBe(error);
  pressAlert();
  await later(500);
  expect(screen.getByRole('button', { name: 'Xác minh' })).toBeEnabled();
  // The store holds the number that was saved, while the field on the change page already contains
  // the corrected one as '912345678'. The rider need not type it again.
  expect([knownPhone(), screen.getByLabelText('Số điện thoại').props.value]).toEqual([OLD, NEW.slice(1)]);
});

test('after a refused change, the rider first reads why and acknowledges it', async () => {
  const refused = aRequest({ status: 'REJECTED', rejectionReason: 'Ảnh mờ.' });
  const server = await openPhone({ [OPEN]: { data: refused }, [`POST ${CHANGE}/acknowledge`]: { data: {} } });
  expect(screen.getByText('Ảnh mờ.')).toBeTruthy();
  await press('Đã hiểu');
  // Acknowledging closes the page; it does not lead on to the number field.
  expect(isBackAtBooking()).toBe(true);
  expect(server.requests.at(-1)?.body).toEqual({ requestId: 'r1' });
});

test('after a failed first reading the rider can try again', async () => {
  const server = await openPhone({ [OPEN]: { status: 503 } });
  // The error is expected only after a generous wait, which leaves time for repeated attempts at a
  // busy server.
  await later(30_000);
  expect(screen.getByRole('alert')).toHaveTextContent(/Máy chủ đang bận/);
  server.answer(OPEN, { data: null });
  await press('Thử lại');
  expect(screen.getByLabelText('Số điện thoại')).toBeTruthy();
});

test('if the account got its number on another phone, this phone shows the page that changes it', async () => {
  const server = await openPhone({
    'GET /me/': { data: anAccount(OLD) },
    [`POST ${CHANGE}/request`]: () => ({ data: aRequest() }),
    [`POST ${CHANGE}/verify`]: 'lost',
    [RESULT]: applied,
  });
  // The store began without a phone, so this number was taken over from the server while the page
  // was open.
  expect(knownPhone()).toBe(OLD);
  // Nothing has been typed yet, so no number was handed to the change page and there is nothing to
  // verify.
  expect(screen.getByRole('button', { name: 'Xác minh' })).toBeDisabled();

  await enter('Số điện thoại', NEW);
  await press('Xác minh');
  await enter('Mã xác minh', '123456');
  await later(10_000);
  expect(isBackAtBooking()).toBe(true);
  expect([useAuthStore.getState().token, knownPhone()]).toEqual(['newer token', NEW]);
  expect(await getRememberedPhone('rider')).toBe(NEW);
  // The answer to the code was lost, but the result showed the change as applied, so the code was
  // not sent again.
  expect(server.calls().filter((call) => call.endsWith('/verify'))).toHaveLength(1);
});

test('a code whose answer was lost is sent again if it has changed nothing; if its request has ended, the user is back at the number', async () => {
  // The gate reads first and finds no request, which lets the page open. The change page then
  // finds the active one and goes straight to the code. The last answer reports that the request
  // is gone.
  await openPhone({
    'GET /me/': { data: anAccount(OLD) },
    [OPEN]: [{ data: null }, () => ({ data: aRequest() }), { data: null }],
    [`POST ${CHANGE}/verify`]: ['silent', { status: 409, data: { error: 'Yêu cầu đổi số đã kết thúc.' } }],
    [RESULT]: { status: 409, data: { error: 'Số điện thoại chưa được đổi.' } },
  });
  expect(screen.getByText('+84 912 345 678')).toBeTruthy(); // the change that was under way
  await enter('Mã xác minh', '123456');
  await appIs('background');
  await appIs('active');
  await later(15_000);
  pressAlert();
  // The result said that the number had not been changed, so sending the same code again can do no
  // harm. This time the server refuses because the request has ended.
  await press('Thử lại');
  expect(shownAlert()?.message).toBe('Yêu cầu đổi số đã kết thúc.');
  pressAlert();
  await later(5_000);
  expect(screen.getByLabelText('Số điện thoại')).toBeTruthy();
});

test('if the rider leaves while a code has no answer, the app still takes over the session of the new number', async () => {
  // Neither the code nor the first question about the result gets a usable answer; the second
  // question brings the new session.
  const server = await openPhone({
    'GET /me/': { data: anAccount(OLD) },
    [OPEN]: [{ data: null }, () => ({ data: aRequest() }), { data: null }],
    [`POST ${CHANGE}/verify`]: { status: 503 },
    [RESULT]: [{ status: 400 }, applied],
  });
  await enter('Mã xác minh', '123456');
  pressAlert();
  // The number has changed on the server although the app has not been told, so the old session
  // must be replaced even after the page is closed.
  server.answer('GET /me/', { data: anAccount(NEW) });
  await press('Quay lại');
  await later(20_000);
  expect([useAuthStore.getState().token, await getRememberedPhone('rider')]).toEqual(['newer token', NEW]);
});

test('if the server does not answer when the rider leaves, it is asked again, but not in the background', async () => {
  const server = await openPhone({
    'GET /me/': { data: anAccount(OLD) },
    [OPEN]: [{ data: null }, () => ({ data: aRequest() }), { data: null }],
    [`POST ${CHANGE}/verify`]: { status: 503 },
    [RESULT]: { status: 503 },
  });
  // Counts the questions about the result, so that the test can compare before and after a wait.
  const asked = () => server.calls().filter((call) => call === RESULT).length;
  await enter('Mã xác minh', '123456');
  pressAlert();
  await press('Quay lại');
  const before = asked();
  await later(15_000);
  // The page is already closed here, so the repeated questions do not depend on it being shown.
  expect(asked()).toBeGreaterThan(before);

  await appIs('background');
  await later(5_000); // running requests end
  // The count is taken after running requests have ended; otherwise one of them could be mistaken
  // for a new question in the background.
  const away = asked();
  await later(60_000);
  expect(asked()).toBe(away);
  server.answer(RESULT, applied);
  server.answer('GET /me/', { data: anAccount(NEW) });
  // The return to the app is enough to ask again, and half a second later the new session is in
  // place.
  await appIs('active');
  await later(500);
  expect([useAuthStore.getState().token, await getRememberedPhone('rider')]).toEqual(['newer token', NEW]);
});

test('too many wrong codes lock the entry for as long as the server says, also when the clock is put back', async () => {
  await openPhone({
    'GET /me/': { data: anAccount(OLD) },
    [OPEN]: [{ data: null }, () => ({ data: aRequest() })],
    [`POST ${CHANGE}/verify`]: { status: 429, data: { retryAfterSec: 90 } },
  });
  await enter('Mã xác minh', '000000');
  pressAlert();
  await later(500);
  expect(screen.getByText(/^Thử lại sau 1:/)).toBeTruthy();
  // The clock goes back one hour. A countdown based on the wall clock would now last more than an
  // hour; the lock must still end after the 90 seconds that the server named.
  jest.setSystemTime(Date.now() - 60 * MINUTE);
  await later(90_000);
  expect(screen.queryByText(/^Thử lại sau/)).toBeNull();
});
