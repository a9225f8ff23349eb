// Where a driver is: for the service, for the rider who waits, and for the driver who was away.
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

/** What the app has told the service of the driver's position, oldest first. */
async function reports(service: LocalService) {
  const received = await service.requests({ path: '/drivers/me/location' });
  return received.map(({ body }) => body as { lat: number; sampledAt: number; shareWithRider: boolean });
}

/** What the app asked for in the driver's name. */
async function switchedTo(service: LocalService) {
  const received = await service.requests({ path: '/drivers/me/online' });
  return received.map(({ body }) => (body as { isOnline: boolean }).isOnline);
}

async function leaveFor(ms: number, driver: Page, service: LocalService) {
  await appIs(driver, 'background');
  await letPass(ms, driver, service);
  await appIs(driver, 'active');
}

test('two minutes in another app: the driver is offline, and back online by themselves', async ({
  driver,
  service,
}) => {
  await driver.clock.install();
  await goOnline(driver, service);
  await leaveFor(110_000, driver, service);
  await driver.waitForTimeout(2_000);
  expect(await switchedTo(service)).not.toContain(false); // the socket may have been lost: then the app goes online again

  await leaveFor(120_000, driver, service);
  await expect.poll(async () => (await switchedTo(service)).lastIndexOf(false)).toBeGreaterThan(0);
  await expect.poll(async () => (await switchedTo(service)).at(-1)).toBe(true);
  await says(driver, 'Đang hoạt động');
});

test('a driver on the way to a rider is never set offline, and the rider sees them come', async ({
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
  test(`a phone whose clock is ${story}: the driver goes online and is where they are, when they are`, async ({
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
