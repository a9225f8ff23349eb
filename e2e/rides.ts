// Rides for journeys that begin after the booking.
import type { Page } from '@playwright/test';
import type { PaymentMethod } from '@/core/config/paymentMethods';
import type { Ride } from '@/rides/record/ride';
import type { RideEstimate } from '@/rides/store/rideEstimate';
import { expect, startSignedIn } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { DRIVER, press, RIDER } from './phone.ts';

export const bookButton = (rider: Page) => rider.getByTestId('rider-booking-submit');

/** Opens the page where the rider chooses the destination. */
export async function openPicker(rider: Page, service: LocalService, wayIn = 'Đặt xe ngay, nhận quà liền tay') {
  await startSignedIn(rider, service, 'rider', RIDER);
  await rider.goto('/');
  await press(rider, wayIn);
}

/** Chooses a destination and opens the form with the prices. */
export async function openBookingForm(rider: Page, service: LocalService) {
  await openPicker(rider, service);
  await expect(rider.locator('input:focus')).toHaveValue('');
  await rider.keyboard.type('nha tho duc ba');
  await rider.getByRole('button', { name: /^Nhà thờ Đức Bà/ }).click();
  await press(rider, 'Xác nhận điểm đón');
  await expect(bookButton(rider)).toBeEnabled({ timeout: 15_000 });
}

/** Books a ride without using the screens. Returns its id. */
export async function bookRide(
  rider: Page,
  service: LocalService,
  paymentMethod: PaymentMethod = 'CASH',
  vehicleType = 'BIKE',
) {
  const Authorization = `Bearer ${await rider.evaluate(() => localStorage.auth_token)}`;
  const post = async (path: string, data: object, headers = {}) => {
    const answer = await rider.request.post(service.origin + path, { data, headers: { Authorization, ...headers } });
    expect(answer.ok(), await answer.text()).toBe(true);
    return answer.json();
  };
  const trip = {
    vehicleType,
    pickup: { lat: 10.7725, lng: 106.698, address: 'Chợ Bến Thành, Quận 1' },
    dropoff: { lat: 10.8153, lng: 106.664, address: 'Ga quốc nội Tân Sơn Nhất' },
  };
  const { priceSummary }: RideEstimate = await post('/rides/estimate', trip);
  const expectedTotalVnd = priceSummary.customerPaysTotalVnd;
  const booking = { ...trip, paymentMethod, shareLiveLocation: true, expectedTotalVnd };
  const { ride }: { ride: Ride } = await post('/rides/', booking, { 'Idempotency-Key': crypto.randomUUID() });
  return ride.id;
}

/** Signs both in and books a ride whose driver is on the way to the rider. Returns its id. */
export async function startRideTogether(rider: Page, driver: Page, service: LocalService) {
  await startSignedIn(rider, service, 'rider', RIDER);
  await startSignedIn(driver, service, 'driver', DRIVER);
  const rideId = await bookRide(rider, service);
  await service.play('rides', rideId, { as: 'driver', step: 'accept', phone: DRIVER });
  return rideId;
}

/** Starts the app of a rider who has a ride, and waits until the app follows it. */
export async function openRide(rider: Page) {
  await rider.goto('/');
  const notices = () => rider.evaluate(() => window.testDevice.records('rideActivity').length);
  await expect.poll(notices, { timeout: 20_000 }).toBeGreaterThan(0);
}
