import { beforeEach, expect, jest, test } from '@jest/globals';
import { render, screen } from '@testing-library/react-native';
import { later, OnScreen } from '@/core/screen/testScreen';
import { testDevice } from '@/platform/testDevice';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { DriverTripCard } from './DriverTripCard';
import { minutesWaited } from './waitingTime';

beforeEach(() => {
  jest.useFakeTimers({ now: Date.UTC(2026, 0, 31, 8, 0) });
  testDevice.reset();
});

const driver = { id: 'driver-1', name: 'Trần Văn Hùng', phone: '0907654321', licensePlate: '59X1-123.45' };
const draw = (ride: Partial<Ride>, etaMin: number | null = null) => (
  <DriverTripCard
    ride={aRide({ driverId: driver.id, driver, ...ride })}
    etaMin={etaMin}
    onDetailsPress={jest.fn()}
    onOpenChat={jest.fn()}
    focusAddress="Chợ Bến Thành"
  />
);
const shows = (text: string | RegExp) => screen.queryByText(text) !== null;

test('each phase shows the driver, the time, and how to reach them', async () => {
  const { rerender } = await render(draw({ status: 'ACCEPTED' }, 4), { wrapper: OnScreen });
  const seen = () => [/Tài xế đang|Đang di chuyển/, 'Trần Văn Hùng', /Chợ Bến Thành/, 'Nhắn tin'].map(shows);
  expect(seen()).toEqual([true, true, false, true]);
  screen.getByText(/^Dự kiến đến điểm đón lúc/);

  await rerender(draw({ status: 'ACCEPTED', driver: null }, 4)); // the driver's record has not arrived yet
  expect(seen()).toEqual([true, false, false, false]);
  await rerender(draw({ status: 'ON_RIDE' }));
  expect(seen()).toEqual([true, false, true, true]);
  await rerender(draw({ status: 'ARRIVED_DROPOFF' }));
  expect(seen()).toEqual([true, false, true, false]);
});

test('a ride with a stop shows the next destination', async () => {
  const ride: Partial<Ride> = { status: 'ON_RIDE', intermediateDestinationAddress: 'Chợ' };
  const { rerender } = await render(draw(ride), { wrapper: OnScreen });
  screen.getByText('Điểm đến 1:');
  await rerender(draw({ ...ride, intermediateDestinationArrivedAt: '2026-01-31T07:50:00.000Z' }));
  screen.getByText('Điểm đến 2:');
});

test('the waiting time follows the server’s clock, even on a phone with a wrong clock and on a new card', async () => {
  const ride: Partial<Ride> = {
    status: 'ARRIVED',
    waitingStartsAt: '2026-01-31T09:57:30.000Z', // the phone is two hours behind
    waitingServerNow: '2026-01-31T10:00:00.000Z',
  };
  const { unmount } = await render(draw(ride), { wrapper: OnScreen });
  screen.getByText('Đã chờ 2 phút');
  await later(30_000);
  screen.getByText('Đã chờ 3 phút');
  await unmount();
  await later(60_000);
  await render(draw(ride), { wrapper: OnScreen });
  screen.getByText('Đã chờ 4 phút');
});

test.each<[Partial<Ride>, number]>([
  [{ waitingStartsAt: '2026-01-31T08:00:01.000Z' }, 0],
  [{ waitingStartsAt: 'soon' }, 0],
  [{ arrivedAt: '2026-01-31T07:40:00.000Z' }, 20],
  [{ arrivedAt: '2026-01-31T07:40:00.000Z', scheduledAt: '2026-01-31T07:55:00.000Z' }, 5],
  [{ arrivedAt: '2026-01-31T07:40:00.000Z', scheduledAt: '2026-01-31T07:30:00.000Z' }, 20],
  [{ scheduledAt: '2026-01-31T07:30:00.000Z' }, 0],
])('waiting that counts from %o', (ride, minutes) => {
  expect(minutesWaited(ride, Date.UTC(2026, 0, 31, 8, 0))).toBe(minutes);
});
