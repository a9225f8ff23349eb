// A call inside the app between rider and driver.
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';
import { button, press, says } from './phone.ts';
import { openRide, startRideTogether } from './rides.ts';

/** The time of a call that has lasted for a second or more. */
const GOING_ON = /^0:(0[1-9]|[1-5]\d)$/;
const talkTime = (phone: Page) => phone.getByRole('timer');

test('a call rings at the other phone, continues after an app was closed, and ends for both', async ({
  rider,
  driver,
  service,
}) => {
  await startRideTogether(rider, driver, service);
  for (const phone of [rider, driver]) {
    await phone.addInitScript(() => {
      window.__testDevice = { microphonePermission: 'granted' };
    });
  }
  await openRide(rider);
  await driver.goto('/');

  await press(rider, /^Gọi qua app/);
  await expect(rider.getByText('Đang gọi…')).toBeVisible();
  await says(driver, 'Cuộc gọi đến', 30_000); // long, because the app is still starting and draws two maps
  await expect.poll(() => driver.evaluate(() => window.testDevice.records('vibrations').length)).toBeGreaterThan(0);
  await driver.keyboard.press('Space'); // the driver was typing, and this must not accept the call
  await press(driver, 'Nhận cuộc gọi');
  await expect(talkTime(driver)).toHaveText(GOING_ON);
  await driver.setViewportSize({ width: 740, height: 360 }); // the phone is mounted sideways
  await expect(button(driver, 'Kết thúc')).toBeInViewport({ ratio: 1 });

  await openRide(rider);
  await expect(talkTime(rider)).toHaveText(GOING_ON);
  await press(driver, 'Kết thúc');
  for (const phone of [rider, driver]) await expect(talkTime(phone)).toHaveCount(0);

  await press(driver, /^Gọi qua app/);
  await press(rider, 'Từ chối');
  await expect(driver.getByText('Đang gọi…')).toHaveCount(0);
});
