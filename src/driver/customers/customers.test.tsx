import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { later, openScreen, press, returnToScreen, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import type { DriverCustomerRide } from '@/rides/service/driverCustomer';
import { useDriverStore } from '../dispatch/driverStore';
import { CustomersScreen } from './CustomersScreen';

const BOARD = 'GET /drivers/me/customers';
const FOCUS = 'POST /drivers/me/customers/r-hoa/focus-offer';
const NOW = Date.parse('2026-03-02T05:00:00Z');
const at = (ms: number) => new Date(NOW + ms).toISOString();

const customer = (name: string, ride: Partial<DriverCustomerRide> | null = null, phone?: string) => ({
  id: `c-${name}`,
  rider: { id: `r-${name}`, name, phone },
  activeRide: ride && { id: `ride-${name}`, status: 'SEARCHING', driverId: null, scheduledAt: null, ...ride },
});
const liveOffer = { tapMode: 'offer', offerId: 'o1', offerLive: true, offerExpiresAt: at(10_000) };

beforeEach(() => {
  jest.useFakeTimers({ now: NOW });
  testDevice.reset();
  const profile = { ...useAuthStore.getState().profile, id: 'd1' } as ReturnType<
    typeof useAuthStore.getState
  >['profile'];
  useAuthStore.setState({ token: 'token', role: 'driver', profile });
});
afterEach(async () => {
  if (shownAlert()) await act(async () => pressAlert());
  await later(1_000);
});

async function openBoard(...customers: unknown[]) {
  const server = scriptServer({ [BOARD]: { data: { customers } } });
  await openScreen('DriverCustomers', CustomersScreen, { leadsTo: ['DriverRideRequest'] });
  await later(50);
  return server;
}

test('each customer is shown with the ride that they have open, and a malformed one is left out', async () => {
  await openBoard(
    customer('hoa', { status: 'ON_RIDE', driverId: 'd1', tapMode: 'trip' }, '0901'),
    customer('an', { status: 'ARRIVED', driverId: 'd2' }),
    customer('bình', { status: 'RESERVED', driverId: 'd1', scheduledAt: at(3_600_000), tapMode: 'scheduled' }),
    customer('cúc', { status: 'COMPLETED' }),
    { id: 7, rider: 'x' },
    customer('', null),
  );
  for (const text of [
    'Đang chở khách',
    'Tài xế đã tới đón',
    'Đón lúc 13:00 hôm nay · Đã nhận lịch',
    'Đang có chuyến',
  ]) {
    expect(screen.getByText(text)).toBeTruthy();
  }
  expect(screen.getAllByText('Chưa có chuyến')).toHaveLength(1);
  expect(screen.getAllByText('Chưa bổ sung SĐT')).toHaveLength(4);
  expect(['H', 'K'].map((initial) => screen.getByText(initial, { includeHiddenElements: true }))).toHaveLength(2);
  expect(screen.queryByRole('button', { name: 'Xem chuyến của an' })).toBeNull();
  await press('Xem lịch của bình');
  expect(shownParams()).toEqual({ rideId: 'ride-bình' });
});

test('a live offer opens at once; once it has lapsed, the ride is offered again', async () => {
  const server = await openBoard(customer('hoa', liveOffer));
  server.answer(FOCUS, { data: { rideId: 'ride-hoa', offerId: 'o2', offerExpiresAt: at(60_000) } });
  await press('Xem chuyến của hoa');
  expect(shownParams()).toEqual({ rideId: 'ride-hoa', offerId: 'o1', offerExpiresAt: at(10_000) });
  expect(useDriverStore.getState().presentedOfferId).toBe('ride-hoa');

  await returnToScreen();
  await later(15_000);
  await press('Xem chuyến của hoa');
  expect(shownParams()).toMatchObject({ offerId: 'o2' });
  expect(server.calls()).toEqual([BOARD, BOARD, FOCUS]);
});

test('if somebody else has taken the ride, the board is only read again; another failure is told', async () => {
  const server = await openBoard(customer('hoa', { tapMode: 'offer' }));
  server.answer(FOCUS, { status: 409, data: { code: 'RIDE_TAKEN', error: 'Đã có tài xế.' } }, { status: 500 });
  await press('Xem chuyến của hoa');
  expect([server.calls(), shownAlert()]).toEqual([[BOARD, FOCUS, BOARD], null]);
  await press('Xem chuyến của hoa');
  expect(shownAlert()?.message).toBe('Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.');
});

test('a board that cannot be read says so, and can be read again', async () => {
  const server = scriptServer({ [BOARD]: { status: 409 } });
  await openScreen('DriverCustomers', CustomersScreen);
  await later(50);
  expect(screen.getByText('Không tải được danh sách khách.')).toBeTruthy();
  server.answer(BOARD, { data: [] });
  await press('Thử lại');
  expect(screen.getByText('Chưa có khách nào.')).toBeTruthy();
});
