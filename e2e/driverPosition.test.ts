// The driver's position: what the service and the rider get, and when the driver is set offline.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { appIs, DRIVER, letPass, press, RIDER, says } from './phone.ts';
import { bookRide } from './rides.ts';

const METRE = 1 / 111_300; // of latitude, in degrees
const BEN_THANH = { latitude: 10.7725, longitude: 106.698, accuracy: 5 };

async function goOnline(driver: Page, service: LocalService) {
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await driver.getByRole('switch', { name: 'Đã tắt' }).click();
  await says(driver, 'Đang hoạt động', 15_000);
}

const moveTo = (driver: Page, northM: number) =>
  driver.context().setGeolocation({ ...BEN_THANH, latitude: BEN_THANH.latitude + northM * METRE });

/** The positions that the app has sent, oldest first. */
async function reports(service: LocalService) {
  const received = await service.requests({ path: '/drivers/me/location' });
  return received.map(({ body }) => body as { lat: number; sampledAt: number; shareWithRider: boolean });
}

/** Whether each request of the app asked to go online, oldest first. */
async function switchedTo(service: LocalService) {
  const received = await service.requests({ path: '/drivers/me/online' });
  return received.map(({ body }) => (body as { isOnline: boolean }).isOnline);
}

async function leaveFor(ms: number, driver: Page, service: LocalService) {
  await appIs(driver, 'background');
  await letPass(ms, driver, service);
  await appIs(driver, 'active');
}

test('after two minutes in another app the driver is set offline, and is online again when they return', async ({
  driver,
  service,
}) => {
  await driver.clock.install();
  await goOnline(driver, service);
  await leaveFor(110_000, driver, service);
  await driver.waitForTimeout(2_000);
  // `true` is possible: after a lost connection, the app asks to go online again.
  expect(await switchedTo(service)).not.toContain(false);

  await leaveFor(120_000, driver, service);
  await expect.poll(async () => (await switchedTo(service)).lastIndexOf(false)).toBeGreaterThan(0);
  await expect.poll(async () => (await switchedTo(service)).at(-1)).toBe(true);
  await says(driver, 'Đang hoạt động');
});

test('a driver on the way to a rider is never set offline, and the rider gets their position', async ({
  rider,
  driver,
  service,
}) => {
  await driver.clock.install();
  await goOnline(driver, service);
  await startSignedIn(rider, service, 'rider', RIDER);
  await bookRide(rider, service);
  await press(driver, 'Nhận chuyến');
  await expect.poll(async () => (await reports(service)).at(-1)?.shareWithRider).toBe(true);

  await moveTo(driver, 60);
  await expect.poll(async () => (await reports(service)).at(-1)?.lat).toBeCloseTo(BEN_THANH.latitude + 60 * METRE, 6);
  await leaveFor(600_000, driver, service);
  await driver.waitForTimeout(2_000);
  expect(await switchedTo(service)).not.toContain(false);
});

for (const [story, aheadMs] of [
  ['fast', 45_000],
  ['slow', -45_000],
] as const) {
  test(`a phone whose clock is ${story}: the driver can go online, and positions have the right time`, async ({
    driver,
    service,
  }) => {
    await driver.clock.install({ time: Date.now() + aheadMs });
    await goOnline(driver, service);
    await expect.poll(async () => (await reports(service)).length).toBe(1);
    const [{ sampledAt }] = await reports(service);
    expect(Math.abs(Date.now() - sampledAt)).toBeLessThan(15_000);
  });
}
