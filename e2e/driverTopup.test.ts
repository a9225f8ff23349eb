// A driver with debts cannot work. They transfer the money with their bank's app, report it, and wait for the approval.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import { appIs, button, closeDialog, DRIVER, dialog, press, says } from './phone.ts';

const CAR_DRIVER = '0907654322';
const FILED = { method: 'POST', path: '/wallet/topup-requests' };

/**
 * The switch is named after its state, so finding it by name also checks whether the driver is
 * online.
 */
const theSwitch = (driver: Page, name: string) => driver.getByRole('switch', { name, exact: true });
const amountField = (driver: Page) => driver.getByRole('textbox', { name: 'Số tiền nạp vào ví' });

test('a driver in debt cannot go online, tops up, and then can', async ({ driver, service }) => {
  // The clipboard rights are for reading back the copied lines below. Geolocation, which the
  // fixture grants as well, is named again with them.
  await driver.context().grantPermissions(['geolocation', 'clipboard-read', 'clipboard-write']);
  // The debt is chosen against the later top-up: -150,000 + 200,000 leaves 50,000, which is above
  // zero and lets the driver work.
  await service.changeAccount('driver', DRIVER, { walletBalance: -150_000 });
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await theSwitch(driver, 'Đã tắt').click({ timeout: 25_000 });
  await press(driver, 'Nạp ví');

  await expect(amountField(driver)).toBeFocused();
  // Typed on the keyboard and not filled into the field, so this works only because the field
  // already has the focus.
  await driver.keyboard.type('300000');
  await expect(amountField(driver)).toHaveValue('300.000');
  // A click into the filled field must make the next input replace the old amount. The typed text
  // brings its own dots and a currency sign, and the field has to reduce it to 1.500.000.
  await amountField(driver).click();
  await driver.keyboard.type('1.500.000đ');
  await expect(amountField(driver)).toHaveValue('1.500.000');
  await press(driver, '200k');
  // The content of the transfer is the driver's name and phone number.
  await says(driver, 'VANHUNG6 0907654321');
  await expect(driver.getByRole('img', { name: 'Mã VietQR nhận tiền' })).toBeVisible();
  for (const [line, copied] of [
    ['số tiền', '200000'],
    ['nội dung', 'VANHUNG6 0907654321'],
  ]) {
    await press(driver, `Sao chép ${line}`);
    // Exactly one message may be visible, also after the second copy, when the first message could
    // still be there.
    await expect(driver.getByText('Đã chép')).toHaveCount(1);
    // The clipboard gets 200000 without the dots that the field shows.
    expect(await driver.evaluate(() => navigator.clipboard.readText())).toBe(copied);
  }
  await press(driver, 'Lưu VietQR');
  await expect.poll(() => driver.evaluate(() => window.testDevice.records('sharedFiles'))).toHaveLength(1);
  await press(driver, 'Chọn app ngân hàng');
  // The wait for the popup has to start before the press; otherwise a window that opens at once
  // would be missed.
  const [bankApp] = await Promise.all([driver.waitForEvent('popup'), press(driver, 'VCB Digibank')]);
  await expect(bankApp.getByText('"vcb"')).toBeVisible();
  await bankApp.close();

  // The phone ends the app while the bank's app is open.
  await driver.goto('/');
  await press(driver, 'Mở menu tài xế');
  await press(driver, 'Ví của tôi');
  await press(driver, 'Nạp tiền');
  // The amount chosen before the app was closed is still there, although the page has been loaded
  // anew.
  await expect(amountField(driver)).toHaveValue('200.000');

  // The driver switches to the bank's app again, and the answer gets lost. The wallet then shows the request.
  await service.answer('POST', '/wallet/topup-requests', { cut: 'after', delayMs: 1_000 });
  await press(driver, 'Đã chuyển khoản');
  await appIs(driver, 'background');
  // Three seconds are longer than the answer's delay of one second, so the answer is lost while
  // the app is in the background.
  await driver.waitForTimeout(3_000);
  await appIs(driver, 'active');
  await says(driver, 'Chờ duyệt', 20_000);
  await expect(dialog(driver)).toHaveCount(0);
  await expect(button(driver, 'Đã chuyển khoản')).toHaveCount(0);
  // The app has to find the filed request after its return. Sending it again would make two
  // requests, and the driver would seem to have paid twice.
  expect(await service.requests(FILED)).toHaveLength(1);

  await service.play('topups', DRIVER, { as: 'operator', step: 'approve' });
  await press(driver, 'Quay lại');
  await press(driver, 'Quay lại');
  await press(driver, 'Đóng menu');
  await theSwitch(driver, 'Đã tắt').click();
  await expect(theSwitch(driver, 'Đang hoạt động')).toBeEnabled();

  await press(driver, 'Mở menu tài xế');
  await press(driver, 'Ví của tôi');
  // The anchors matter: without them 150.000 would match as well. The \s also accepts a
  // non-breaking space before the currency sign.
  await says(driver, /^50\.000\s₫$/);
  await says(driver, /^\+200\.000\s₫$/);
});

test('a driver pays for another driver; a rejected top-up changes nothing; top-ups are switched off', async ({
  driver,
  service,
}) => {
  await service.changeAccount('driver', CAR_DRIVER, { walletBalance: -30_000 });
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await press(driver, 'Mở menu tài xế');
  await press(driver, 'Ví của tôi');
  await press(driver, 'Nạp tiền');

  await driver.getByRole('checkbox', { name: 'Nạp hộ' }).click();
  await press(driver, 'Đã chuyển khoản');
  // With the box ticked, the driver's own content no longer serves, so an empty field is refused
  // with a hint.
  await says(driver, 'Nhập mã tài xế và SĐT.');
  const content = driver.getByRole('textbox', { name: 'Nội dung chuyển khoản' });
  // No account is expected under this number. The app must report that and keep the form, so that
  // only the content needs correcting.
  await content.fill('quocbao7  0907654399');
  await press(driver, 'Đã chuyển khoản');
  await expect(dialog(driver)).toContainText('Không tìm thấy tài xế');
  await closeDialog(driver);
  await content.fill(`quocbao7  ${CAR_DRIVER}`);
  await press(driver, 'Đã chuyển khoản');
  await says(driver, 'Chờ duyệt');
  await service.play('topups', DRIVER, { as: 'operator', step: 'reject', reviewNote: 'Chưa nhận được tiền.' });
  // The open form shows the operator's note after a reload of the request's state.
  await press(driver, 'Tải lại');
  await says(driver, 'Chưa nhận được tiền.');

  // A rejection doesn't end the matter: the same form can be filed again with the content still in
  // it.
  await press(driver, 'Đã chuyển khoản');
  await says(driver, /^Chờ duyệt · /);
  await service.play('topups', DRIVER, { as: 'operator', step: 'approve' });
  await press(driver, 'Quay lại');
  await says(driver, 'Nạp tiền cho tài xế khác');
  await says(driver, /^Thành công · /);
  await says(driver, /^500\.000\s₫$/);

  // Changed while the app is running, so the form has to learn it when it is opened next.
  await service.changeSettings({ topups: { available: false } });
  await press(driver, 'Nạp tiền');
  await says(driver, 'Chưa có thông tin chuyển khoản.');
  await expect(button(driver, 'Đã chuyển khoản')).toBeDisabled();
});
