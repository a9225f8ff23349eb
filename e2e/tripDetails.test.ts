// The details of a running ride.
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';
import { button, dialog, press, says } from './phone.ts';
import { openRide, startRideTogether } from './rides.ts';
import { home } from './signIn.ts';

/** The ride's status on the top page. The home below shows it, too. */
const statusOnTop = (rider: Page) => rider.getByText(/^● /).last();

test('an accepted ride is cancelled from its details', async ({ rider, driver, service }) => {
  await startRideTogether(rider, driver, service);
  await openRide(rider);
  await press(rider, 'Xem chi tiết chuyến');
  await expect(statusOnTop(rider)).toHaveText('● Đã ghép tài xế');

  await press(rider, 'Huỷ chuyến');
  await expect(dialog(rider)).toContainText('Không tính phí huỷ.'); // the question is asked on the ride's own screen
  await dialog(rider).getByRole('button', { name: 'Không' }).click();
  await press(rider, 'Xem chi tiết chuyến');
  await press(rider, 'Huỷ chuyến');
  await dialog(rider).getByRole('button', { name: 'Huỷ chuyến' }).click();
  await expect(home(rider)).toBeVisible();
});

test('rider and driver read the details of the same running ride', async ({ rider, driver, service }) => {
  const rideId = await startRideTogether(rider, driver, service);
  await openRide(rider);
  await press(rider, 'Xem chi tiết chuyến');
  await driver.goto('/');
  await expect(button(driver, 'Xem chi tiết chuyến')).toBeVisible();
  await service.answer('GET', `/rides/${rideId}`, { times: 9, delayMs: 60_000 });
  await press(driver, 'Xem chi tiết chuyến');
  await says(driver, 'Tài xế nhận dự kiến'); // shown from the phone's copy
  await service.forgetAnswers();
  for (const phone of [rider, driver]) await expect(button(phone, 'Huỷ chuyến')).toBeVisible();

  await service.play('rides', rideId, { as: 'driver', step: 'arrive' });
  await service.play('rides', rideId, { as: 'driver', step: 'start' });
  await expect(statusOnTop(rider)).toHaveText('● Đang di chuyển');
  for (const phone of [rider, driver]) await expect(button(phone, 'Huỷ chuyến')).toHaveCount(0);
});
