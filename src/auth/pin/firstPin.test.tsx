/*
 * Tests the first sign-out of a rider whose profile still requires an initial PIN, with a scripted
 * server and fake timers. signOutFirstTime opens the screen, choosePin and press work its form,
 * and the outcome is read from the token in the auth store and from the calls that the server
 * received.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { later, openScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { RiderCreatePinScreen } from './AccountCreatePinScreen';

/**
 * These strings are both the keys of the server script and the entries of server.calls(), so they
 * must match exactly.
 */
const READ = 'GET /auth/rider/pin';
const SAVE = 'POST /auth/rider/pin';

const isSignedIn = () => useAuthStore.getState().token !== null;

/**
 * Without an intent the screen is opened as if nobody had asked to sign out. The script is spread
 * last, so a test may replace the answer to the logout.
 */
async function signOutFirstTime(script: Parameters<typeof scriptServer>[0], intent?: 'firstSignOut') {
  const server = scriptServer({ 'POST /auth/logout': {}, ...script });
  await openScreen('RiderCreatePin', RiderCreatePinScreen, { params: { intent }, leadsTo: ['RiderTabs'] });
  await later(100);
  return server;
}

async function press(name: string) {
  await fireEvent.press(screen.getByRole('button', { name }));
  await later(1_000);
}

async function choosePin(pin: string, confirmation: string) {
  await fireEvent.changeText(screen.getByLabelText('Mật khẩu mới'), pin);
  await fireEvent.changeText(screen.getByLabelText('Xác nhận mật khẩu'), confirmation);
  await press('Lưu và đăng xuất');
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  const profile = { id: 'an', role: 'rider', phone: '0901234567', requiresInitialPin: true } as const;
  useAuthStore.setState({ token: 'token of an', role: 'rider', profile });
});

afterEach(() => void jest.useRealTimers());

test('an account with a PIN is signed out at once', async () => {
  await signOutFirstTime({ [READ]: { data: { hasPin: true } } }, 'firstSignOut');
  await later(1_000);
  expect(isSignedIn()).toBe(false);
});

test('an account without a PIN gets one first, even if the answer to saving it is an error', async () => {
  // The status is first answered with no PIN, then with a PIN. After the 503 it is the second
  // answer that shows the PIN was stored.
  const server = await signOutFirstTime(
    { [READ]: [{ data: { hasPin: false } }, { data: { hasPin: true } }], [SAVE]: { status: 503 } },
    'firstSignOut',
  );
  await choosePin('246810', '24681');
  expect(screen.getByText('Nhập đủ 6 chữ số xác nhận mật khẩu')).toBeTruthy();
  await choosePin('246810', '246811');
  expect(screen.getByText('Xác nhận mật khẩu không khớp')).toBeTruthy();
  // Five digits and a confirmation that differs in its last digit are both refused on the phone,
  // before anything is sent.
  expect(server.calls()).not.toContain(SAVE);

  await choosePin('246810', '246810');
  expect(isSignedIn()).toBe(false);
  // Exactly one save: the error must not lead to a second one.
  expect(server.calls().filter((call) => call === SAVE)).toHaveLength(1);
});

test('while the server does not say whether there is a PIN, the user stays signed in and can ask again', async () => {
  // The string 'no' is truthy, so a check for mere truthiness would take it for an existing PIN
  // and sign the user out.
  const server = await signOutFirstTime({ [READ]: { data: { hasPin: 'no' } } }, 'firstSignOut');
  await later(1_000);
  expect(shownAlert()?.message).toBe('Chưa kiểm tra được mật khẩu. Vui lòng thử lại.');
  await act(async () => pressAlert('Đóng'));
  expect(isSignedIn()).toBe(true);

  server.answer(READ, { data: { hasPin: true } });
  await press('Thử lại');
  expect(isSignedIn()).toBe(false);
});

test('if the user has not asked to sign out, the home is shown instead', async () => {
  const server = await signOutFirstTime({});
  expect(screen.getByText('RiderTabs')).toBeTruthy();
  // Neither the PIN status nor the logout may be requested here.
  expect(server.calls()).toEqual([]);
});
