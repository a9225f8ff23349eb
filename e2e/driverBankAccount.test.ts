// The bank account that a driver is paid to: an operator approves it before it is used.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, closeDialog, DRIVER, press, says, typeOver } from './phone.ts';

const decide = (service: LocalService, step: string, more: object = {}) =>
  service.play('driver-dossiers', DRIVER, { as: 'operator', step, ...more });

/**
 * Opens the app as the signed-in driver and goes to the wallet, where the account in use and a
 * pending change are shown.
 */
async function openWallet(driver: Page, service: LocalService) {
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await press(driver, 'Mở menu tài xế');
  await press(driver, 'Ví của tôi');
}

const edit = (driver: Page) => press(driver, 'Chỉnh sửa thông tin nhận tiền');
/**
 * A locator looks the field up anew on each use, so it stays valid when the form is closed and
 * opened again.
 */
const number = (driver: Page) => driver.getByRole('textbox', { name: 'Số tài khoản ngân hàng' });

async function chooseBank(driver: Page, search: string, bank: string) {
  await press(driver, /^Tên ngân hàng/);
  await driver.getByRole('textbox', { name: /^Tìm/ }).fill(search);
  await driver.getByText(bank, { exact: true }).click();
}

/**
 * Starts waiting for the file chooser before the press; otherwise the event could pass before
 * anyone listens. It ends when the picture can be viewed, so the form is ready to be sent.
 */
async function takeQr(driver: Page, name: string) {
  const camera = driver.waitForEvent('filechooser');
  await press(driver, name);
  await (await camera).setFiles('service/pictures/meeting-point.jpg');
  await expect(button(driver, 'Xem QR nhận tiền')).toBeVisible();
}

test('a new account is sent once although the answer gets lost, is rejected, sent again, and then used', async ({
  driver,
  service,
}) => {
  await openWallet(driver, service);
  await edit(driver);
  await chooseBank(driver, 'mb bank', 'MB');
  await typeOver(driver, number(driver), '0123 4567 8901'); // the field contains the current number
  // The spaces are dropped: "0123 4567 8901" becomes 012345678901.
  await expect(number(driver)).toHaveValue('012345678901');
  // Set up before the press, because it concerns the coming request: the service handles it, but
  // the app gets no answer.
  await service.answer('PATCH', '/drivers/me/onboarding', { cut: 'after' });
  await press(driver, 'Gửi duyệt');

  await says(driver, 'Đang chờ duyệt', 20_000);
  await says(driver, 'Vietcombank'); // still in use
  // The app has to find out that its change arrived. Sending it again would make this two
  // requests.
  expect(await service.requests({ method: 'PATCH', path: '/drivers/me/onboarding' })).toHaveLength(1);

  // The bank is approved and the number rejected, so the change as a whole cannot be used yet.
  await decide(service, 'verify', { keys: ['bankName'] });
  await decide(service, 'reject', { keys: ['bankAccount'], reason: 'Số tài khoản không khớp mã QR.' });
  await says(driver, 'Bị từ chối');
  await edit(driver);
  await says(driver, /Số tài khoản không khớp mã QR/);
  // Without a QR picture the form must refuse to be sent and say what is missing. The number is
  // not typed again, yet it must be the one in use at the end.
  await press(driver, 'Xóa QR nhận tiền · QR nhận tiền');
  await press(driver, 'Gửi duyệt');
  await says(driver, '• Chụp ảnh QR nhận tiền mới.');
  await closeDialog(driver);
  await takeQr(driver, 'Chụp QR nhận tiền');
  await press(driver, 'Gửi duyệt');

  await says(driver, 'Đang chờ duyệt');
  await decide(service, 'verify');
  await says(driver, '012345678901');
  await press(driver, 'Xem mã QR ngân hàng');
  await expect(driver.getByRole('dialog', { name: 'Mã QR' }).locator('img')).toBeVisible();
});

test('a driver without a dossier sends the change once, although the answer gets lost', async ({ driver, service }) => {
  // Without a dossier the change takes another way: a POST of a change request instead of a PATCH
  // of the onboarding. Removed before the app opens.
  await decide(service, 'remove');
  await openWallet(driver, service);
  await edit(driver);
  await number(driver).fill('0011223344');
  await takeQr(driver, 'Chụp QR nhận tiền');
  const requests = '/drivers/me/profile-change-requests';
  await service.answer('POST', requests, { cut: 'after' });
  await press(driver, 'Gửi duyệt');

  await says(driver, 'Đang chờ duyệt', 20_000);
  // No second change can be started while one is waiting; the approval below frees the button
  // again.
  await expect(button(driver, 'Chỉnh sửa thông tin nhận tiền')).toBeDisabled();
  expect(await service.requests({ method: 'POST', path: requests })).toHaveLength(1);

  // Change requests have a scenario of their own, so the dossier's decisions do not apply here.
  await service.play('driver-change-requests', DRIVER, { as: 'operator', step: 'approve' });
  await says(driver, '0011223344');
  await expect(button(driver, 'Chỉnh sửa thông tin nhận tiền')).toBeEnabled();
});
