/*
 * Runs the driver's phone change through the real form against a scripted server, with fake timers
 * moving the clock. The first test follows a whole change past a failed load and a lost answer,
 * the second checks that a corrected number survives. `beforeEach` gives every test a fresh
 * device, token and profile, because session and cooldown live outside the component.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { useNavigation } from '@react-navigation/native';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { setApiAuthToken } from '@/core/api/apiToken';
import { scriptServer } from '@/core/api/scriptedServer';
import { appIs, later, leaveScreen, openScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { getRememberedPhone } from '@/core/session/rememberedPhones';
import { clearOtpRequestCooldown } from '@/core/signIn/otpRequests';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { DriverPhoneChangeForm } from './DriverPhoneChangeForm';

const NEW = '0912345678';
const CHANGE = '/drivers/me/phone-change';
const driver = (phone: string) => ({ id: 'hung', role: 'driver' as const, phone });

const inMinutes = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString();
/**
 * The times are computed when this is called, so the request is valid from that moment: 5 minutes
 * for the code and 30 for the whole request.
 */
const aRequest = (status: string) => ({
  requestId: 'r1',
  phone: NEW,
  status,
  serverTime: inMinutes(0),
  requestExpiresAt: inMinutes(30),
  otpExpiresAt: inMinutes(5),
  retryAfterSec: 0,
});

/**
 * Serves as the screen to start from, so that the form is opened by navigation and has somewhere
 * to go back to.
 */
function Dossier() {
  const navigation = useNavigation();
  return <Text onPress={() => navigation.navigate('DriverProfileEdit', { fieldKey: 'phone' })}>Hồ sơ</Text>;
}

let sessions = 0;

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  sessions += 1; // gives each test its own change
  clearOtpRequestCooldown('phone-change:driver:hung');
  setApiAuthToken(`token ${sessions}`);
  useAuthStore.setState({ token: `token ${sessions}`, role: 'driver', profile: driver('0907654321') });
});

test('a driver changes their number, although the first reading fails and the answer to the code is lost while they read the help', async () => {
  const server = scriptServer({
    'GET /drivers/me': [{ status: 400 }, { data: { id: 'hung', phone: '0907654321' } }],
    [`GET ${CHANGE}`]: { data: null },
    // A function, so that the expiry times are taken when the request arrives and not when the
    // script is written.
    [`POST ${CHANGE}/request`]: () => ({ data: aRequest('ACTIVE') }),
    [`POST ${CHANGE}/verify`]: 'silent',
    // The code itself never gets an answer, so this result is where the app can learn that the
    // number was changed and receive the new session.
    [`GET ${CHANGE}/result/r1`]: () => ({
      data: { request: aRequest('APPLIED'), session: { token: 'newer token', profile: driver(NEW) } },
    }),
  });
  await openScreen('DriverAccountSection', Dossier, {
    opens: { DriverProfileEdit: DriverPhoneChangeForm },
    leadsTo: ['Other' as never],
  });
  await fireEvent.press(screen.getByText('Hồ sơ'));
  await later(500);

  // The 400 brings no text of its own, so the popup uses the fallback for a page that has not
  // loaded yet.
  expect(shownAlert()?.message).toBe('Chưa tải được thông tin số điện thoại.');
  await act(async () => pressAlert());
  await fireEvent.press(screen.getByRole('button', { name: 'Thử lại' }));
  await later(500);

  await fireEvent.changeText(screen.getByLabelText('Số điện thoại'), '+84 912 345 678');
  await fireEvent.press(screen.getByRole('button', { name: 'Xác minh' }));
  await later(500);
  await fireEvent.changeText(screen.getByLabelText('Mã xác minh'), '123456');
  await later(500);

  // Leaving and returning stands for the visit to the help page while the code is still without an
  // answer.
  await leaveScreen();
  await returnToScreen();
  await later(20_000);
  expect(screen.queryByLabelText('Mã xác minh')).toBeNull();
  expect(useAuthStore.getState()).toMatchObject({ token: 'newer token', profile: { phone: NEW } });
  expect(await getRememberedPhone('driver')).toBe(NEW);
  // One call shows that the outcome was read from the result and that the code was not sent a
  // second time.
  expect(server.calls().filter((call) => call.endsWith('/verify'))).toHaveLength(1);
});

test('after the code for a mistyped number has expired, the corrected number stays in the field, also after a visit to another app', async () => {
  const typed = () => screen.getByLabelText('Số điện thoại').props.value;
  // Created once, so its expiry times stay fixed while `serverTime` below moves on. After five
  // minutes the code has expired, but the request has 25 minutes left.
  const sent = aRequest('ACTIVE');
  scriptServer({
    'GET /drivers/me': { data: { id: 'hung', phone: '0907654321' } },
    [`GET ${CHANGE}`]: () => ({ data: { ...sent, serverTime: inMinutes(0) } }),
  });
  await openScreen('DriverProfileEdit', DriverPhoneChangeForm);
  await later(5 * 60_000);
  // The field holds the number without its leading 0: '0912345678' appears as '912345678'.
  expect(typed()).toBe(NEW.slice(1));
  await fireEvent.changeText(screen.getByLabelText('Số điện thoại'), '987654321');

  // The server still reports the request for the mistyped number. A field that followed that
  // answer after the return would fall back to '912345678' and lose the correction.
  await appIs('background');
  await appIs('active');
  await later(500);
  expect(typed()).toBe('987654321');
});
