// Parcels and rides of the same driver.
import type { Page } from '@playwright/test';
import { callAs, startParcelTogether } from './deliveries.ts';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, DRIVER, dialog, press, says } from './phone.ts';
import { bookRide } from './rides.ts';

test.setTimeout(120_000);

const goOnline = (driver: Page, service: LocalService) =>
  callAs(driver, service, 'PATCH', '/drivers/me/online', {
    isOnline: true,
    lat: 10.7725,
    lng: 106.698,
    resumeAfterDisconnect: false,
  });

test('a driver accepts a parcel, sees no offers of rides until it is delivered, and then gets them again', async ({
  driver,
  service,
}) => {
  await startSignedIn(driver, service, 'driver', DRIVER);
  await goOnline(driver, service);
  await callAs(driver, service, 'PATCH', '/deliveries/driver/state', { enabled: true });
  await driver.goto('/');
  await says(driver, 'Nhận đơn và theo dõi giao hàng', 30_000);

  const { id } = (await service.call('POST', '/__local/deliveries', { serviceLevel: 'INSTANT' })) as { id: string };
  await expect(dialog(driver)).toContainText('Thu nhập dự kiến');
  await press(driver, 'Xem đơn');
  await press(driver, 'Nhận giao hàng');
  await press(driver, 'Nhận đơn');
  await says(driver, 'Chuyến giao hàng');
  await press(driver, 'Quay lại');
  await press(driver, 'Quay lại');
  await says(driver, '1 đơn đang giao');

  await driver.context().setGeolocation({ latitude: 10.78, longitude: 106.7 });
  await expect
    .poll(async () => (await service.requests({ method: 'PATCH', path: '/drivers/me/location' })).at(-1)?.body)
    .toMatchObject({ deliveryRunId: expect.any(String), shareWithRider: true });
  const [{ rideId }] = (await service.call('POST', '/__local/customers', { driver: DRIVER })) as { rideId: string }[];
  await driver.waitForTimeout(3_000);
  await driver.reload(); // the offer is still open, but the app must read the parcels first
  await says(driver, '1 đơn đang giao', 30_000);
  await driver.waitForTimeout(1_000);
  expect(await service.requests({ path: `/rides/${rideId}` })).toEqual([]); // the page of the offer was never opened

  await service.play('rides', rideId, { as: 'rider', step: 'cancel' });
  const parcels = Promise.withResolvers<void>();
  await driver.route('**/deliveries/capabilities', (route) => parcels.promise.then(() => route.continue()));
  await driver.reload();
  await expect(button(driver, 'Mở menu tài xế')).toBeVisible({ timeout: 30_000 });
  // Not earlier, because an offer lasts for seconds only.
  await service.call('POST', '/__local/customers', { driver: DRIVER });
  const timeLeft = driver.getByText(/^Còn \d+ giây để nhận$/);
  await expect(timeLeft).toBeVisible(); // the offer opens if reading the parcels takes long
  parcels.resolve();
  await expect(timeLeft).toHaveCount(0); // it closes when the parcels have been read
  const { offers } = await callAs(driver, service, 'GET', '/drivers/me/offers');
  expect(offers).toHaveLength(1); // it had not expired yet

  for (const step of ['ARRIVE_PICKUP', 'PICKUP', 'ARRIVE_DROPOFF', 'DELIVER']) {
    await service.play('deliveries', id, { as: 'driver', step });
  }
  await says(driver, 'Nhận đơn và theo dõi giao hàng');
  await service.call('POST', '/__local/customers', { driver: DRIVER });
  await says(driver, /^Còn \d+ giây để nhận$/, 30_000);
});

test('a driver with a ride and a parcel: the phone shows the ride, and both customers get the driver’s position', async ({
  rider,
  driver,
  service,
}) => {
  await startParcelTogether(rider, driver, service);
  await goOnline(driver, service);
  const rideId = await bookRide(rider, service);
  await service.play('rides', rideId, { as: 'driver', step: 'accept', phone: DRIVER });
  const shownOutside = () =>
    driver.evaluate(() => (window.testDevice.records('rideActivity').at(-1) as { title: string } | undefined)?.title);
  const lastReport = async () =>
    (await service.requests({ method: 'PATCH', path: '/drivers/me/location' })).at(-1)?.body;

  await driver.goto('/');
  await expect.poll(shownOutside, { timeout: 30_000 }).toBe('Đang đến đón khách');
  await driver.context().setGeolocation({ latitude: 10.776, longitude: 106.699 });
  await expect
    .poll(lastReport, { timeout: 20_000 })
    .toMatchObject({ rideId, deliveryRunId: expect.any(String), shareWithRider: true });

  await service.play('rides', rideId, { as: 'rider', step: 'cancel' });
  await expect.poll(shownOutside).toBe('Tài xế đang đến lấy hàng');
  await driver.context().setGeolocation({ latitude: 10.778, longitude: 106.699 });
  await expect.poll(lastReport, { timeout: 20_000 }).not.toHaveProperty('rideId');
  expect(await lastReport()).toMatchObject({ deliveryRunId: expect.any(String), shareWithRider: true });
});
