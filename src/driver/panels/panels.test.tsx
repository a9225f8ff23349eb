import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, screen } from '@testing-library/react-native';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { appIs, later, openScreen, press } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { DriverFunctionsScreen } from './DriverFunctionsScreen';
import { DriverServicesScreen } from './DriverServicesScreen';
import { driverServiceTitle } from './driverServiceTitle';

const ME = 'GET /drivers/me';
const DESTINATION = 'PATCH /drivers/me/destination';
const CAR_4 = 'PATCH /drivers/me/service-preferences/CAR_4';
const STANDARD = 'PATCH /drivers/me/service-preferences/STANDARD';
const AUTO = 'PATCH /drivers/me/auto-accept';

const service = (serviceCode: string, enabled = true) => ({ serviceCode, eligible: true, enabled });
const driver = (fields: Partial<DriverProfile> = {}): ScriptedAnswer => ({
  data: {
    id: 'd1',
    isOnline: true,
    autoAcceptEnabled: false,
    vehicleType: 'CAR_GAS_6',
    servicePreferences: [service('STANDARD'), service('CAR_4')],
    ...fields,
  },
});
const WAY_HOME = { destinationLat: 10.8, destinationLng: 106.7, destinationAddress: 'Nhà' };

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'driver' });
});

/** Closes popups that would be in the way of the next test. */
afterEach(async () => {
  if (shownAlert()) await act(async () => pressAlert());
  await later(1_000);
});

/** The text of the alert. Popups come a moment after one another. */
const alertText = async () => {
  await later(1_000);
  return shownAlert()?.message;
};
const nativeSwitch = (name: string) => screen.getByLabelText(name).props;
const flip = (name: string, value: boolean) =>
  act(async () => void nativeSwitch(name).onChange({ nativeEvent: { value } }));
const isOn = (name: string) => nativeSwitch(name).on;
const isLocked = (name: string) => !nativeSwitch(name).enabled;

const openFunctions = async () => {
  const leadsTo = ['DriverDestination', 'DriverAccountSection'] as const;
  await openScreen('DriverFunctions', DriverFunctionsScreen, { leadsTo: [...leadsTo] });
  await later(50);
};
const openServices = async () => {
  await openScreen('DriverAccountSection', DriverServicesScreen);
  await later(50);
};

test('an offline driver reads what to do first; a destination that is on can be switched off nevertheless', async () => {
  const server = scriptServer({ [ME]: driver({ isOnline: false }), [DESTINATION]: { data: {} } });
  await openFunctions();
  await press('Điều hướng');
  expect(await alertText()).toBe('Hãy bật hoạt động trước khi dùng điều hướng.');
  await act(async () => pressAlert('Đóng'));
  await later(100);

  server.answer(ME, driver({ isOnline: false, ...WAY_HOME }));
  await appIs('background');
  await appIs('active');
  await later(50);
  expect(screen.queryByText('Bật hoạt động để sử dụng')).toBeNull();
  await press('Tắt điều hướng');
  expect(server.requests.at(-1)?.body).toEqual({ enabled: false });
  expect(screen.getByText('Bật hoạt động để sử dụng')).toBeTruthy();
});

test('if a destination cannot be switched off, the record is read again, because it may have expired', async () => {
  const server = scriptServer({
    [ME]: driver(WAY_HOME),
    [DESTINATION]: { status: 409, data: { error: 'Chưa tắt được.' } },
  });
  await openFunctions();
  server.answer(ME, driver({ ...WAY_HOME, destinationExpiresAt: '2020-01-01T00:00:00.000Z' }));
  await press('Tắt điều hướng');
  expect(await alertText()).toBe('Chưa tắt được.');
  await act(async () => pressAlert('Đóng'));
  await later(100);
  await press('Điều hướng');
  expect(screen.getByText('DriverDestination')).toBeTruthy();
});

test('a switch moves at once, is sent once, and is not undone by an older reading', async () => {
  const server = scriptServer({ [ME]: driver(), [CAR_4]: { data: service('CAR_4', false), afterMs: 500 } });
  await openServices();
  server.answer(ME, { ...(driver() as object), afterMs: 2_000 });
  await appIs('background');
  await appIs('active'); // the record is being read
  await flip('Phổ thông 4 chỗ', false);
  await flip('Phổ thông 4 chỗ', true); // the second press of a hasty thumb
  expect([isOn('Phổ thông 4 chỗ'), isLocked('Phổ thông 6 chỗ')]).toEqual([false, true]);

  server.answer(ME, driver({ servicePreferences: [service('STANDARD'), service('CAR_4', false)] }));
  await later(3_000);
  expect(server.calls().filter((call) => call === CAR_4)).toHaveLength(1);
  expect([isOn('Phổ thông 4 chỗ'), isLocked('Phổ thông 4 chỗ')]).toEqual([false, false]);
  expect(isLocked('Phổ thông 6 chỗ')).toBe(true); // the last one stays on
});

test.each([
  ['refused', { status: 409, data: { error: 'Chưa đổi được dịch vụ.' } }, 'Chưa đổi được dịch vụ.', [ME, STANDARD]],
  ['lost', 'lost', 'Không kết nối được. Vui lòng kiểm tra mạng rồi thử lại.', [ME, STANDARD, ME]],
] as const)('a %s change is undone, and an alert says why', async (_fate, answer, text, calls) => {
  const server = scriptServer({ [ME]: driver(), [STANDARD]: answer });
  await openServices();
  await flip('Phổ thông 6 chỗ', false);
  expect([isOn('Phổ thông 6 chỗ'), await alertText()]).toEqual([true, text]);
  expect(server.calls()).toEqual(calls);
});

test.each([
  ['Tự nhận chuyến', AUTO, true, { autoAcceptEnabled: true }],
  ['Phổ thông 4 chỗ', CAR_4, false, { servicePreferences: [service('STANDARD'), service('CAR_4', false)] }],
])('"%s" shows what the service has, even if its answer does not say so', async (name, call, isWanted, held) => {
  const server = scriptServer({ [ME]: driver(), [call]: { data: {} } });
  await openServices();
  server.answer(ME, driver(held));
  await flip(name, isWanted);
  expect([await alertText(), isOn(name)]).toEqual(['Thử lại sau.', isWanted]);
});

test('if a change was refused while the driver was in another app, they find it undone, without an alert', async () => {
  scriptServer({ [ME]: driver(), [AUTO]: { status: 409, data: { error: 'Chưa đổi được.' }, afterMs: 1_000 } });
  await openServices();
  await flip('Tự nhận chuyến', true);
  await appIs('background');
  await later(2_000);
  await appIs('active');
  await later(1_000);
  expect([isOn('Tự nhận chuyến'), isLocked('Tự nhận chuyến'), shownAlert()]).toEqual([false, false, null]);
});

test('a switch waits for the answer to its last change, even if the driver has looked at another app', async () => {
  const server = scriptServer({ [ME]: driver(), [AUTO]: { data: { autoAcceptEnabled: true }, afterMs: 4_000 } });
  await openServices();
  await flip('Tự nhận chuyến', true);
  await appIs('background');
  await appIs('active');
  await later(100);
  server.answer(AUTO, { data: { autoAcceptEnabled: false } });
  await flip('Tự nhận chuyến', false);
  await later(100);
  expect([isOn('Tự nhận chuyến'), isLocked('Tự nhận chuyến'), isLocked('Phổ thông 4 chỗ')]).toEqual([true, true, true]);

  await later(4_000);
  expect([isOn('Tự nhận chuyến'), isLocked('Tự nhận chuyến')]).toEqual([true, false]);
  expect(server.calls().filter((call) => call === AUTO)).toHaveLength(1);
});

test('without a record the page says so, and "Thử lại" reads it again', async () => {
  const server = scriptServer({ [ME]: { status: 409, data: { error: 'Hồ sơ đang được cập nhật.' } } });
  await openServices();
  expect(await alertText()).toBe('Hồ sơ đang được cập nhật.');
  expect(screen.getByText('Không tải được dịch vụ.')).toBeTruthy();
  expect(screen.queryByText(/Chưa có dịch vụ|Bật hoạt động/)).toBeNull(); // the app does not know that
  server.answer(ME, driver());
  await act(async () => pressAlert('Đóng'));
  await press('Thử lại');
  expect([isOn('Phổ thông 6 chỗ'), isLocked('Tự nhận chuyến')]).toEqual([true, false]);
});

test.each([
  ['STANDARD', 'BIKE_ELECTRIC', 'Xe máy'],
  ['STANDARD', 'CAR_GAS_6', 'Phổ thông 6 chỗ'],
  ['STANDARD', 'CAR_ELECTRIC_4', 'Phổ thông 4 chỗ'],
  ['STANDARD', null, 'Phổ thông 4 chỗ'],
  ['CAR_4', 'CAR_GAS_6', 'Phổ thông 4 chỗ'],
  ['BIKE_PLUS', 'BIKE_ELECTRIC', 'Xe máy điện'],
])('%s is called for a %s: %s', (code, vehicle, title) => {
  expect(driverServiceTitle(code, vehicle)).toBe(title);
});
