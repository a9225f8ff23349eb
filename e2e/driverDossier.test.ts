// What a driver sees after an operator's decisions on the dossier.
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, DRIVER, press, says } from './phone.ts';

/**
 * Plays an operator's decision while the driver's app stays open. The page is never reloaded in
 * this test, so each change has to reach it by itself.
 */
const decide = (service: LocalService, step: string, more: object = {}) =>
  service.play('driver-dossiers', DRIVER, { as: 'operator', step, ...more });

test('the menu marks rejected parts of the dossier, and the home shows approved ones', async ({ driver, service }) => {
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await press(driver, 'Mở menu tài xế');
  await expect(button(driver, 'Cài đặt')).toBeVisible();
  await says(driver, '59X3-123.45');

  await decide(service, 'reject', { keys: ['document:licenseFront'], reason: 'Ảnh mờ.' });
  // The mark is part of the button's accessible name, so a screen reader hears it too. Approving
  // the same document must remove it.
  await expect(button(driver, 'Cài đặt, Có mục bắt buộc cần bổ sung, đang chờ duyệt hoặc bị từ chối')).toBeVisible();
  await decide(service, 'verify', { keys: ['document:licenseFront'] });
  await expect(button(driver, 'Cài đặt')).toBeVisible();

  // Two steps: the new plate is first put into the dossier and then approved. The home must then
  // show 59X3-678.90 instead of 59X3-123.45.
  await decide(service, 'set', { fields: { licensePlate: { value: '59X3-678.90' } } });
  await decide(service, 'verify', { keys: ['licensePlate'] });
  await says(driver, '59X3-678.90');
});
