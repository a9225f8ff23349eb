// The end of a driver's ride: fees, the final total, the payment, and the earnings.
import type { Page } from '@playwright/test';
import type { PaymentMethod } from '@/core/config/paymentMethods';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, closeDialog, press, RIDER, says, typeOver } from './phone.ts';
import { bookRide } from './rides.ts';

const CAR_DRIVER = '0907654322';
const feeField = (driver: Page) => driver.getByLabel('Số tiền Phí ra vào sân bay');

/** Opens the app of a driver who has arrived at the drop-off. Returns the ride's id. */
async function arrive(rider: Page, driver: Page, service: LocalService, paymentMethod?: PaymentMethod) {
  await startSignedIn(rider, service, 'rider', RIDER);
  await startSignedIn(driver, service, 'driver', CAR_DRIVER);
  const id = await bookRide(rider, service, paymentMethod, 'CAR_GAS_4');
  await service.play('rides', id, { as: 'driver', step: 'accept', phone: CAR_DRIVER });
  for (const step of ['arrive', 'start', 'dropoff']) await service.play('rides', id, { as: 'driver', step });
  await driver.goto('/');
  await says(driver, 'Nhập phụ phí nếu có', 20_000);
  return id;
}

test('a driver completes the payment, although answers get lost and the app is closed', async ({
  rider,
  driver,
  service,
}) => {
  test.setTimeout(120_000);
  await arrive(rider, driver, service);
  await typeOver(driver, feeField(driver), '15000');
  await service.answer('PUT', '/rides/*/pass-through-fees', { cut: 'before' });
  await press(driver, 'Tiếp tục');
  await says(driver, 'Chưa xác nhận được kết quả. Vui lòng kiểm tra lại trạng thái chuyến.');
  await closeDialog(driver);
  await press(driver, 'Kiểm tra lại');
  await expect(feeField(driver)).toHaveValue('15.000');

  await service.answer('PUT', '/rides/*/pass-through-fees', { cut: 'after' });
  await press(driver, 'Tiếp tục');
  await expect(button(driver, 'Hoàn thành')).toBeVisible();
  await driver.reload();
  await expect(button(driver, 'Hoàn thành')).toBeVisible({ timeout: 20_000 });
  await says(driver, /^108\.000/);

  await service.answer('POST', '/rides/*/complete', { cut: 'before' });
  await press(driver, 'Hoàn thành');
  // This takes long, because the app is still starting.
  await says(driver, 'Chưa xác nhận được kết quả. Vui lòng kiểm tra lại trạng thái chuyến.', 20_000);
  await closeDialog(driver);
  await press(driver, 'Kiểm tra lại');
  await service.answer('POST', '/rides/*/complete', { cut: 'after' });
  await press(driver, 'Hoàn thành');
  await says(driver, 'Chuyến đi hoàn tất');
  await says(driver, /^89\.400/);
  await press(driver, 'Xong');
  await expect(button(driver, 'Mở menu tài xế')).toBeVisible();
});

test('at the drop-off a driver can call for help, and the fees are still entered after a visit to the home and a restart', async ({
  rider,
  driver,
  service,
}) => {
  test.setTimeout(120_000);
  await arrive(rider, driver, service);
  await press(driver, 'SOS gọi khẩn cấp');
  await says(driver, /^Gọi ngay nếu bạn cảm thấy không an toàn/);
  await closeDialog(driver);

  await typeOver(driver, feeField(driver), '9000');
  await typeOver(driver, feeField(driver), '15000');
  await expect(feeField(driver)).toHaveValue('15.000');
  await driver.getByRole('dialog').getByRole('button', { name: 'Về trang chủ' }).click();
  await press(driver, 'Xem chuyến');
  await expect(feeField(driver)).toHaveValue('15.000');
  await driver.reload();
  await expect(feeField(driver)).toHaveValue('15.000', { timeout: 20_000 });
  await says(driver, /^108\.000/);
});

test('a transfer is confirmed with the total that the rider has got, and the rider’s rating does not close the driver’s page', async ({
  rider,
  driver,
  service,
}) => {
  const id = await arrive(rider, driver, service, 'BANK_TRANSFER');
  await press(driver, 'Tiếp tục');
  await expect(button(driver, 'Hoàn thành')).toBeDisabled();
  await driver.getByRole('checkbox', { name: /qua chuyển khoản$/ }).click();
  await press(driver, 'Hoàn thành');
  await says(driver, 'Chuyến đi hoàn tất');

  const riderToken = await rider.evaluate(() => localStorage.auth_token);
  await service.call('POST', `/rides/${id}/rate`, { liked: true }, riderToken);
  await driver.waitForTimeout(1_000);
  await says(driver, 'Chuyến đi hoàn tất');
});
