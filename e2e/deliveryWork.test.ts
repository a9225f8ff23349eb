// A driver's parcels beside everything else that they do.
import { callAs } from './deliveries.ts';
import { expect, startSignedIn, test } from './fixtures.ts';
import { button, DRIVER, dialog, press, says } from './phone.ts';

test.setTimeout(120_000);

test('a driver hears of a parcel, takes it, is offered no ride meanwhile, and is free again', async ({
  driver,
  service,
}) => {
  await startSignedIn(driver, service, 'driver', DRIVER);
  const wish = { isOnline: true, lat: 10.7725, lng: 106.698, resumeAfterDisconnect: false };
  await callAs(driver, service, 'PATCH', '/drivers/me/online', wish);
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
  await service.call('POST', '/__local/customers', { driver: DRIVER });
  await driver.waitForTimeout(3_000);
  await expect(button(driver, 'Nhận chuyến')).toHaveCount(0);

  for (const step of ['ARRIVE_PICKUP', 'PICKUP', 'ARRIVE_DROPOFF', 'DELIVER']) {
    await service.play('deliveries', id, { as: 'driver', step });
  }
  await says(driver, 'Nhận đơn và theo dõi giao hàng');
  await service.call('POST', '/__local/customers', { driver: DRIVER });
  await says(driver, /^Còn \d+ giây để nhận$/, 30_000);
});
