import { expect, jest, test } from '@jest/globals';
import { fireEvent, render, screen } from '@testing-library/react-native';
import type { UserProfile } from '@/core/session/sessionTypes';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { responsiveLayout } from '@/ui/theme/responsiveLayout';
import { DriverOnlineToggle } from './DriverOnlineToggle';
import { DriverSidebar } from './DriverSidebar';
import { driverDashboardLayout } from './driverDashboardLayout';
import { homeGreeting } from './homeGreeting';

test.each([
  // state                                   text on it        hint             usable  press asks for
  [{ online: false }, 'Bật hoạt động', 'Bật hoạt động', true, true],
  [{ online: true }, 'Đang hoạt động', 'Tắt hoạt động', true, false],
  [{ online: false, reconnecting: true }, 'Đang kết nối…', 'Hủy kết nối', true, false],
  [{ online: false, reconnecting: true, busy: true }, 'Đang cập nhật…', 'Hủy kết nối', false, null],
  [{ online: false, disabled: true }, 'Bật hoạt động', 'Bật hoạt động', false, null],
] as const)('the switch for %j', async (state, text, hint, isUsable, wanted) => {
  const onToggle = jest.fn();
  await render(<DriverOnlineToggle {...state} onToggle={onToggle} />);
  const toggle = screen.getByRole('switch', { disabled: !isUsable });
  expect(screen.getByText(text)).toBeTruthy();
  expect(toggle.props.accessibilityHint).toBe(hint);
  await fireEvent.press(toggle);
  expect(onToggle.mock.calls).toEqual(wanted === null ? [] : [[wanted]]);
});

test('the greeting calls people by the last word of their name', () => {
  expect(homeGreeting(' Nguyễn  Văn An ', 'driver')).toBe('Xin chào bác tài An');
  expect(homeGreeting('Bình', 'rider')).toBe('Xin chào Bình');
  for (const name of ['   ', null, undefined]) expect(homeGreeting(name, 'driver')).toBe('Xin chào bác tài');
});

const DRIVER = { id: 'd1', isOnline: false, autoAcceptEnabled: false, vehicleType: 'BIKE' } satisfies DriverProfile;
const ACCOUNT: UserProfile = { id: 'd1', role: 'driver', phone: '0907654321' };

test.each([
  [{ licensePlate: ' 59X1-234.56 ' }, '59X1-234.56'],
  [{ registrationProfile: { vehicleBrand: 'Honda', vehicleModel: ' Wave ' } }, 'Honda Wave'],
  [{ registrationProfile: { vehicleBrand: 'Honda' }, licensePlate: '59X1-234.56' }, 'Honda, 59X1-234.56'],
  [{}, 'Chưa có thông tin xe'],
])('the menu names the vehicle of %j', async (vehicle, text) => {
  const menu = (driver: DriverProfile) => (
    <DriverSidebar driver={driver} profile={ACCOUNT} items={[]} onClose={() => {}} />
  );
  const { rerender } = await render(menu({ ...DRIVER, ...vehicle }));
  expect(screen.getByText(text)).toBeTruthy();
  await rerender(menu({ ...DRIVER, ...vehicle, id: 'somebody else' }));
  expect(screen.queryByText(text)).toBeNull();
});

const NO_INSETS = { top: 0, right: 0, bottom: 0, left: 0 };

test.each([
  // device                        width height iPad  grouped  menu  sheet's highest
  ['a phone', 360, 800, false, false, 360, 416],
  ['an Android tablet', 800, 1280, false, false, 380, 540],
  ['an iPad', 800, 1280, true, true, 800, 420],
  ['an iPad in a low window', 800, 480, true, true, 800, 240],
  ['an iPad in a narrow window', 599, 800, true, false, 599, 416],
])('the home on %s', (_, width, height, isIpad, grouped, drawerWidth, maxHeight) => {
  const layout = responsiveLayout(width, height, NO_INSETS, isIpad);
  const home = driverDashboardLayout(layout, NO_INSETS, 56, isIpad);
  expect(home).toMatchObject({ grouped, drawerWidth, frame: { maxHeight } });
  if (grouped) expect(home.frame).toMatchObject({ width, left: 0, bottom: 0, floating: false });
});
