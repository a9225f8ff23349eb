import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, fireEvent, screen } from '@testing-library/react-native';
import type { ComponentProps } from 'react';
import { StyleSheet } from 'react-native';
import { SafeAreaFrameContext } from 'react-native-safe-area-context';
import { connectSocket } from '@/core/api/connectSocket';
import { scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { later, openScreen, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { publishResolvedStyle } from '@/maps/map/mapStyleService';
import { testDevice } from '@/platform/testDevice';
import { useRideNoticeStore } from '@/rides/live/rideNoticeStore';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { RideRequestScreen } from '../screens';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const STOP = {
  intermediateDestinationAddress: 'Chợ Tân Định',
  intermediateDestinationLat: 10.789,
  intermediateDestinationLng: 106.69,
};
const TOAST = /^Khách đã đổi điểm đến:/;

let ride: Ride;

function OnTablet(props: ComponentProps<typeof RideRequestScreen>) {
  return (
    <SafeAreaFrameContext value={{ x: 0, y: 0, width: 1280, height: 800 }}>
      <RideRequestScreen {...props} />
    </SafeAreaFrameContext>
  );
}

const open = async (record: Partial<Ride>, Page = RideRequestScreen) => {
  ride = aRide({ id: 'r', driverId: 'me', rider: { id: 'x', name: 'Lan', phone: '0901234567' }, ...record });
  await openScreen('DriverRideRequest', Page, {
    params: { rideId: 'r' },
    leadsTo: ['DriverDashboard', 'DriverHistory', 'DriverTripDetails', 'ChatThread'],
  });
  await later(1_000);
};
const update = async (change: Partial<Ride>) => {
  ride = { ...ride, ...change };
  await act(async () => void testSocket.emit('ride:updated', ride));
};
const says = (text: string | RegExp) => screen.queryByText(text) !== null;

beforeEach(async () => {
  jest.useFakeTimers();
  testDevice.reset();
  publishResolvedStyle({ version: 8, sources: {}, layers: [{ id: 'streets' }] }, 0);
  scriptServer({
    'GET /rides/r': () => ({ data: ride }),
    'GET /rides/r/chat': { data: { id: 'thread', rideId: 'r' } },
    'GET /rides/': { data: [] },
    'GET /drivers/me/offers': { data: { offers: [] } },
    'GET /drivers/me': { data: { id: 'd', autoAcceptEnabled: false } },
  });
  useAuthStore.setState({ token: 'token', role: 'driver', profile: { id: 'me' } as never });
  await act(async () => useDriverStore.getState().reset());
  await connectSocket('token');
});

test('the driver reads where to go next, and how much cash to take', async () => {
  await open({ status: 'ACCEPTED', ...STOP, riderNote: ' Cổng sau ', longDistance: true });
  expect(['1 Lê Lợi, Phường Bến Nghé, Quận 1', 'Cổng sau', 'Chuyến đường dài'].map(says)).toEqual([true, true, true]);
  await update({ status: 'ARRIVED' });
  expect(['Cổng sau', 'Chuyến đường dài'].map(says)).toEqual([true, false]);

  await update({ status: 'ON_RIDE' });
  expect(['Điểm đến 1: Chợ Tân Định', 'Tiền mặt', /^52\.000/].map(says)).toEqual([true, true, true]);
  await update({ intermediateDestinationArrivedAt: '2026-01-31T02:00:00.000Z', paymentMethod: 'BANK_TRANSFER' });
  expect(says('Điểm đến 2: Sân bay Tân Sơn Nhất, Tân Bình')).toBe(true);
  expect(['Chuyển khoản', /^52\.000/].map(says)).toEqual([true, false]);
});

test('a moved drop-off is told for six seconds, each time again, and after other notices', async () => {
  await open({ status: 'ON_RIDE' });
  await update({ dropoffLat: ride.dropoffLat + 0.000005, dropoffAddress: 'Ga quốc tế' });
  expect(says(TOAST)).toBe(false);

  await update({ dropoffLat: 10.8, dropoffAddress: 'Chợ Bà Chiểu', dropoffChangeCount: 1 });
  await later(4_000);
  await update({ dropoffLat: 10.81, dropoffAddress: ' ', dropoffChangeCount: 2 });
  await later(4_000);
  expect(says('Khách đã đổi điểm đến:\nđiểm mới')).toBe(true);
  await later(3_000);
  expect(says(TOAST)).toBe(false);

  await act(async () => rootNavigationRef.navigate('ChatThread', { rideId: 'r' }));
  await update({ dropoffLat: 10.82, dropoffAddress: 'Chợ Bến Thành', dropoffChangeCount: 3 });
  await later(20_000);
  await act(async () => rootNavigationRef.goBack());
  expect(says('Khách đã đổi điểm đến:\nChợ Bến Thành')).toBe(true);

  const { show, hide } = useRideNoticeStore.getState();
  await act(async () => show({ key: 'next:HELD', message: 'Đã giữ chuyến nối.', variant: 'success' }));
  await later(5_000);
  expect(says(TOAST)).toBe(false); // it would lie below the notice
  await act(async () => hide());
  await later(5_000);
  expect(says(TOAST)).toBe(true);
});

test('a collapsed reservation counts down to its pickup, and expands when its ride begins', async () => {
  const scheduledAt = new Date(Date.now() + 2 * 3_600_000).toISOString();
  await open({ status: 'RESERVED', scheduledAt });
  await fireEvent.press(screen.getByRole('button', { name: 'Thu gọn' }));
  expect([says('Còn 2 giờ'), says('Phương thức: Tiền mặt')]).toEqual([true, false]);
  await later(3 * 60_000);
  expect(says('Còn 1 giờ 57 phút')).toBe(true);
  await update({ status: 'ACCEPTED' });
  expect(says(ride.pickupAddress)).toBe(true);
  expect(screen.queryByRole('button', { name: 'Mở rộng' })).toBeNull();
});

test('while the page of a cancelled ride is open, its menu leads away', async () => {
  await open({ status: 'ACCEPTED' });
  expect(screen.queryByRole('tab')).toBeNull();
  scriptServer({ 'GET /drivers/me/offers': () => new Promise(() => {}) as never });
  await update({ status: 'CANCELLED', cancelledBy: 'RIDER', cancelReason: null });
  expect(says('Khách đã huỷ chuyến')).toBe(true);
  expect(screen.getByRole('tab', { name: 'Chuyến', selected: true })).toBeTruthy();
  await fireEvent.press(screen.getByRole('tab', { name: 'Trang chủ' }));
  expect([rootNavigationRef.getCurrentRoute()?.name, shownParams()]).toEqual(['DriverDashboard', undefined]);
});

test.each<[string, Partial<Ride>]>([
  ['is on the way to the pickup', { status: 'ACCEPTED' }],
  ['has the rider on board', { status: 'ON_RIDE' }],
  ['is being paid', { status: 'ARRIVED_DROPOFF', paymentSummaryReadyAt: '2026-01-31T02:00:00.000Z' }],
  ['will drive later', { status: 'RESERVED', scheduledAt: '2036-02-01T02:00:00.000Z' }],
])('a driver who opens a ride with which another one %s is told so, and can only leave', async (_, taken) => {
  await open({ ...taken, driverId: 'other' });
  expect(says('Đã có tài xế nhận')).toBe(true);
  const buttons = screen.getAllByRole('button').map(({ props }) => props['aria-label'] ?? props.accessibilityLabel);
  expect(buttons).toEqual(['Về vị trí hiện tại', 'Về trang chủ', 'Thu gọn', 'Xem chi tiết chuyến', 'Quay lại']);
  await fireEvent.press(screen.getByRole('button', { name: 'Xem chi tiết chuyến' }));
  expect(shownParams()).toMatchObject({ rideId: 'r', cancellationAllowed: false });
});

test('on a tablet the buttons of the map stand above the menu', async () => {
  await open({ status: 'ACCEPTED' }, OnTablet);
  const buttonsFromBelow = () => {
    const column = screen.getByRole('button', { name: 'Về vị trí hiện tại' }).parent;
    return StyleSheet.flatten(column?.props.style).bottom;
  };
  expect(buttonsFromBelow()).toBe(12);
  scriptServer({ 'GET /drivers/me/offers': () => new Promise(() => {}) as never });
  await update({ status: 'CANCELLED', cancelledBy: 'RIDER' });
  expect(buttonsFromBelow()).toBe(84 + 12);
});
