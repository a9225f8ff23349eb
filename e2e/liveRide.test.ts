// A rider who waits hears what becomes of the ride, on whatever page the app is, also after the connection was lost.
import type { Page } from '@playwright/test';
import type { Ride } from '@/rides/record/ride';
import type { RideEstimate } from '@/rides/store/rideEstimate';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';

const RIDER = '0901234567';

/** Booked by an app that was closed since. */
async function bookBefore(rider: Page, service: LocalService) {
  const Authorization = `Bearer ${await rider.evaluate(() => localStorage.auth_token)}`;
  const post = async (path: string, data: object, headers = {}) => {
    const answer = await rider.request.post(service.origin + path, { data, headers: { Authorization, ...headers } });
    expect(answer.ok(), await answer.text()).toBe(true);
    return answer.json();
  };
  const trip = {
    vehicleType: 'BIKE',
    pickup: { lat: 10.7725, lng: 106.698, address: 'Chợ Bến Thành, Quận 1' },
    dropoff: { lat: 10.8153, lng: 106.664, address: 'Ga quốc nội Tân Sơn Nhất' },
  };
  const { priceSummary }: RideEstimate = await post('/rides/estimate', trip);
  const expectedTotalVnd = priceSummary.customerPaysTotalVnd;
  const booking = { ...trip, paymentMethod: 'CASH', shareLiveLocation: true, expectedTotalVnd };
  const { ride }: { ride: Ride } = await post('/rides/', booking, { 'Idempotency-Key': crypto.randomUUID() });
  return ride.id;
}

/** What stands in the phone's list of notifications about the ride. */
const outsideTheApp = (rider: Page) =>
  rider.evaluate(() => {
    const last = window.testDevice.records('rideActivity').at(-1);
    return typeof last === 'object' ? last.title : last;
  });

test('a ride is found again at the start, and its changes are told as they come', async ({ rider, service }) => {
  await startSignedIn(rider, service, 'rider', RIDER);
  const rideId = await bookBefore(rider, service);
  await rider.goto('/');
  await expect.poll(() => outsideTheApp(rider)).toBe('Đang tìm tài xế');

  await service.play('rides', rideId, { as: 'driver', step: 'accept' });
  await expect.poll(() => outsideTheApp(rider)).toBe('Tài xế đang đến đón');
  await service.play('rides', rideId, { as: 'driver', step: 'cancel' });
  await expect(rider.getByText('Đang tìm tài xế khác.')).toBeVisible();

  await service.closeSockets();
  await service.play('rides', rideId, { as: 'operator', step: 'cancel' });
  await service.openSockets();
  await expect(rider.getByText('zuvo đã huỷ chuyến.')).toBeVisible();
  await expect.poll(() => outsideTheApp(rider)).toBe('ended');
});
