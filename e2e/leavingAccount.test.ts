// Users can delete their account if no ride and no money is open.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import { button, closeDialog, DRIVER, dialog, press, RIDER, says } from './phone.ts';
import { bookRide } from './rides.ts';
import { openAccount, openSettings, phoneField } from './signIn.ts';

const DELETION = { method: 'DELETE', path: '/me/account' } as const;

const answer = (phone: Page, name: string) => dialog(phone).getByRole('button', { name, exact: true }).click();

async function insist(phone: Page) {
  await press(phone, 'Xoá tài khoản');
  await answer(phone, 'Tiếp tục');
  await answer(phone, 'Xoá tài khoản');
}

test('a driver settles the wallets, cancels the deletion twice, and then deletes the account: the phone keeps no data', async ({
  driver,
  service,
}) => {
  await startSignedIn(driver, service, 'driver', DRIVER);
  // Without this, the app reports no position.
  await driver.evaluate(() => localStorage.setItem('driver_privacy_accepted_v8', 'yes'));
  await driver.goto('/');
  const traces = async () => {
    const stored = await driver.evaluate(() => Object.entries(localStorage).join('\n'));
    return ['daily_location', 'last_known_coords', 'moi@gmail.com', DRIVER].filter((trace) => stored.includes(trace));
  };
  // The home stores the driver's position after it has been drawn.
  await expect.poll(traces).toContain('daily_location');
  await openAccount(driver);
  await press(driver, /^Email: /);
  await driver.getByRole('textbox', { name: 'Gmail' }).fill('moi@gmail.com');
  await expect.poll(traces).toHaveLength(4);
  await press(driver, 'Huỷ bỏ');

  await press(driver, 'Xoá tài khoản');
  await says(driver, 'Chưa thể xoá tài khoản');
  await says(driver, /^500\.000\s₫$/);
  await press(driver, 'Đã hiểu');
  await service.changeAccount('driver', DRIVER, { walletBalance: -45_000 });
  await press(driver, 'Xoá tài khoản');
  await says(driver, 'Nợ cần thanh toán');
  await says(driver, /^45\.000\s₫$/);
  await press(driver, 'Đã hiểu');

  await service.changeAccount('driver', DRIVER, { walletBalance: 0 });
  await press(driver, 'Xoá tài khoản');
  await answer(driver, 'Huỷ');
  await press(driver, 'Xoá tài khoản');
  await answer(driver, 'Tiếp tục');
  await answer(driver, 'Không');
  await expect(button(driver, 'Xoá tài khoản')).toBeEnabled();
  expect(await service.requests(DELETION)).toHaveLength(0);

  await insist(driver);
  await expect(phoneField(driver)).toBeVisible();
  await expect.poll(traces).toEqual([]);
  expect(await service.accounts('driver', DRIVER)).toHaveLength(0);
});

test('a rider with an open ride cannot delete the account; if the answer gets lost, the app finds out whether it is deleted', async ({
  rider,
  service,
}) => {
  await startSignedIn(rider, service, 'rider', RIDER);
  await rider.goto('/');
  await openSettings(rider);
  await press(rider, 'Thông tin khách hàng');
  const rideId = await bookRide(rider, service);
  await insist(rider);
  await expect(dialog(rider)).toContainText('Bạn còn chuyến chưa kết thúc.');
  await closeDialog(rider);
  await service.play('rides', rideId, { as: 'operator', step: 'cancel' });

  await service.answer(DELETION.method, DELETION.path, { status: 503 });
  await insist(rider);
  await expect(dialog(rider)).toContainText('Máy chủ đang bận');
  await closeDialog(rider);
  expect(await service.accounts('rider', RIDER)).toHaveLength(1);

  await service.answer(DELETION.method, DELETION.path, { cut: 'after' });
  await insist(rider);
  await expect(phoneField(rider)).toBeVisible({ timeout: 20_000 });
  await expect(dialog(rider)).toHaveCount(0);
  expect(await service.requests(DELETION)).toHaveLength(3);
});
