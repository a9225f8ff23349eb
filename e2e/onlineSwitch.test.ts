// The driver's online switch shows the server's state. If the driver cannot go online, it says why and what to do.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { closeDialog, DRIVER, dialog, press, says } from './phone.ts';
import { enterPhone, pinField, signOut, takeSelfie } from './signIn.ts';

const CAR_DRIVER = '0907654322';

const theSwitch = (driver: Page, name: string) => driver.getByRole('switch', { name, exact: true });
const goOnline = (driver: Page) => theSwitch(driver, 'Đã tắt').click();
const expectOnline = (driver: Page) => expect(theSwitch(driver, 'Đang hoạt động')).toBeEnabled();
const expectOffline = (driver: Page) => expect(theSwitch(driver, 'Đã tắt')).toBeEnabled();

async function openHome(driver: Page, service: LocalService) {
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await expect(theSwitch(driver, 'Đã tắt')).toBeEnabled({ timeout: 25_000 }); // the map is drawn first
}

/** The bodies of the requests to go online or offline, oldest first. */
async function onlineRequests(service: LocalService) {
  const requests = await service.requests({ method: 'PATCH', path: '/drivers/me/online' });
  return requests.map(({ body }) => body as { isOnline: boolean; resumeAfterDisconnect?: boolean });
}

test('a driver who cannot go online reads why, and can open the page that helps', async ({ driver, service }) => {
  const refuse = (code: string, error: string, more = {}) =>
    service.changeAccount('driver', DRIVER, { onlineRefusal: { code, error, ...more } });
  await openHome(driver, service);

  await refuse('REVENUE_TOPUP_REQUIRED', 'Cần nạp ví.', { minTopupVnd: 50_000 });
  await goOnline(driver);
  await says(driver, /^Bạn cần nạp tối thiểu 50\.000\s₫ và chờ duyệt/);
  await press(driver, 'Để sau');

  await refuse('ACCOUNT_UNDER_REVIEW', 'Tài khoản đang được kiểm tra.');
  await says(driver, 'Tài khoản đang được kiểm tra.');
  await goOnline(driver);
  await expect(dialog(driver)).toContainText('Tài khoản đang được kiểm tra.');
  await closeDialog(driver);

  await refuse('COMPLIANCE_REQUIRED', 'Đã hết hạn: Giấy phép lái xe', { profileNeedsSupplement: true });
  await says(driver, 'Đã hết hạn: Giấy phép lái xe'); // shown without a press of the switch
  await press(driver, 'Bổ sung hồ sơ');
  await press(driver, 'Quay lại');
  await goOnline(driver);
  await says(driver, 'Đã hết hạn: Giấy phép lái xe');
  await service.changeAccount('driver', DRIVER, { onlineRefusal: null });
  await expect(driver.getByText('Đã hết hạn: Giấy phép lái xe')).toHaveCount(0);

  await refuse('VERIFICATION_SELFIE_REQUIRED', 'Cần ảnh xác minh mới.');
  await goOnline(driver);
  await takeSelfie(driver);
  await expectOnline(driver);
});

test('a driver cannot go online until the app has the permission for the position', async ({ driver, service }) => {
  await openHome(driver, service);
  await driver.evaluate(() => window.testDevice.set('locationPermission', 'denied'));
  await goOnline(driver);
  await expect(dialog(driver)).toContainText('Bật quyền vị trí trong Cài đặt');
  await press(driver, 'Để sau');
  await expectOffline(driver);
  await driver.evaluate(() => window.testDevice.set('locationPermission', 'granted'));
  await goOnline(driver);
  await expectOnline(driver);
});

test('the answer gets lost: the app keeps trying to go online, until the driver cancels that', async ({
  driver,
  service,
}) => {
  await openHome(driver, service);
  await service.answer('PATCH', '/drivers/me/online', { cut: 'before', times: 2 });
  await goOnline(driver);
  await expect(theSwitch(driver, 'Đang kết nối…')).toBeEnabled();
  await service.closeSockets();
  await driver.waitForTimeout(5_000);
  await service.openSockets();
  await expect.poll(async () => (await onlineRequests(service)).length, { timeout: 20_000 }).toBeGreaterThan(1);
  await theSwitch(driver, 'Đang kết nối…').click();
  await expectOffline(driver);

  await goOnline(driver);
  await expectOnline(driver);
});

test('after a restart, and after an operator has set the driver offline, the switch shows the server’s state', async ({
  driver,
  service,
}) => {
  await openHome(driver, service);
  await goOnline(driver);
  await expectOnline(driver);
  await driver.reload();
  await expectOnline(driver);

  await service.changeAccount('driver', DRIVER, { adminForcedOfflineAt: new Date().toISOString() });
  await expectOffline(driver);
  await goOnline(driver);
  await expectOnline(driver);
});

test('another driver on the same phone is offline at first', async ({ driver, service }) => {
  await openHome(driver, service);
  await goOnline(driver);
  await expectOnline(driver);
  await signOut(driver);
  await enterPhone(driver, CAR_DRIVER);
  // Signing out has set the first driver offline.
  expect((await onlineRequests(service)).at(-1)).toEqual({ isOnline: false });
  await pinField(driver).fill('123456');
  await takeSelfie(driver);
  await press(driver, 'Để sau'); // the phone's permissions
  await says(driver, 'Xin chào bác tài Bảo');
  await expectOffline(driver);
});
