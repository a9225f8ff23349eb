// The driver's selfie, which the app asks for once a day.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { appIs, closeDialog, DRIVER, dialog, press, says } from './phone.ts';
import { home, selfieInstruction, signInWithPin, takeSelfie } from './signIn.ts';

const UPLOADS = '/drivers/me/verification-selfie/uploads';
const uploads = (service: LocalService) => service.requests({ method: 'POST', path: UPLOADS });

/** Opens the app of a driver whose last selfie is from yesterday. */
async function startNextDay(driver: Page, service: LocalService) {
  await startSignedIn(driver, service, 'driver', DRIVER);
  const verificationSelfieAt = new Date(Date.now() - 24 * 3_600_000).toISOString();
  await service.changeAccount('driver', DRIVER, { verificationSelfieAt });
  await driver.goto('/');
}

test('the driver takes the selfie after the sign-in, and the home then opens at once until the next day', async ({
  driver,
  service,
}) => {
  await signInWithPin(driver, DRIVER);
  await takeSelfie(driver);
  await press(driver, 'Để sau'); // the phone's permissions
  await driver.reload();
  await expect(home(driver)).toBeVisible();
  expect(await uploads(service)).toHaveLength(1);

  await startNextDay(driver, service);
  await expect(selfieInstruction(driver)).toBeVisible();
  await expect(home(driver)).toBeVisible({ timeout: 15_000 }); // the photo is taken after a while, even without a nod
  expect(await uploads(service)).toHaveLength(2);
});

test('a selfie fails, is interrupted by another app, and is accepted although the phone’s storage is full', async ({
  driver,
  service,
}) => {
  await startNextDay(driver, service);
  await service.answer('POST', UPLOADS, { status: 503 });
  await takeSelfie(driver);
  await expect(dialog(driver)).toHaveText(/Máy chủ đang bận/);
  await closeDialog(driver);

  await service.answer('POST', UPLOADS, { delayMs: 1_000 });
  await takeSelfie(driver);
  await says(driver, 'Đang xác nhận…');
  await appIs(driver, 'background');
  await driver.waitForTimeout(1_500);
  await appIs(driver, 'active');
  await expect(selfieInstruction(driver)).toBeVisible();

  await driver.evaluate(() => window.testDevice.set('storageWrites', 'fail'));
  await takeSelfie(driver);
  await closeDialog(driver);
  await driver.evaluate(() => window.testDevice.set('storageWrites', undefined));
  const sent = (await uploads(service)).length;
  await press(driver, 'Hoàn tất xác minh');
  await expect(home(driver)).toBeVisible();
  expect(await uploads(service)).toHaveLength(sent);
});

test('the camera is forbidden, allowed in the settings, and missing', async ({ driver, service }) => {
  await driver.addInitScript(() => {
    window.__testDevice = { cameraPermission: 'denied', frontCamera: false };
  });
  await startNextDay(driver, service);
  await says(driver, 'Cần quyền camera');
  await expect(driver.getByTestId('splash')).toHaveCount(0);
  await appIs(driver, 'background');
  await driver.evaluate(() => {
    window.testDevice.set('cameraPermission', 'granted');
    window.testDevice.set('appState', 'active');
  });
  await expect(dialog(driver)).toHaveText(/Không tìm thấy camera trước/);
  await closeDialog(driver);
  await driver.evaluate(() => window.testDevice.set('frontCamera', true));
  await press(driver, 'Quét lại');
  await takeSelfie(driver);
  await expect(home(driver)).toBeVisible();
});
