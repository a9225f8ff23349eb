// Rewards for inviting others and their withdrawal, and a driver's earnings.
import type { Page } from '@playwright/test';
import type { Ride } from '@/rides/record/ride';
import { formatCurrency } from '../src/core/text/format.ts';
import { vietnamDateKey } from '../src/core/text/vietnamDay.ts';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { appIs, button, closeDialog, DRIVER, dialog, press, RIDER, says } from './phone.ts';

const SENT = { method: 'POST', path: '/wallet/referral-withdrawals' };

const field = (phone: Page, label: string) => phone.getByRole('textbox', { name: label });

async function openRewards(rider: Page, service: LocalService) {
  await startSignedIn(rider, service, 'rider', RIDER);
  await rider.goto('/');
  await rider.getByRole('tab', { name: 'Tài khoản' }).click();
  await press(rider, 'Giới thiệu bạn bè');
}

test('a rider makes a withdrawal below the tax limit and one above it: one is paid, one rejected', async ({
  rider,
  service,
}) => {
  await service.changeAccount('rider', RIDER, { rewardBalance: 4_000_000 });
  await openRewards(rider, service);

  await press(rider, 'Rút tiền từ ví thưởng');
  await field(rider, 'Số tiền').fill('1.500.000đ');
  await field(rider, 'Ngân hàng').fill('Vietcombank');
  await field(rider, 'Số tài khoản').fill('0071 000 123456');
  await field(rider, 'Chủ tài khoản').fill('Nguyễn Minh Anh');
  await press(rider, 'Gửi lệnh rút');
  await expect(dialog(rider)).toContainText('đã được tạm giữ');
  await closeDialog(rider);
  await says(rider, /^2\.500\.000\s₫$/);
  await service.play('withdrawals', RIDER, { as: 'operator', step: 'pay' });

  // The answer gets lost while another app is in front. The wallet then shows the request.
  await press(rider, 'Rút tiền từ ví thưởng');
  await field(rider, 'Số tiền').fill('600000');
  await says(rider, /^210\.000\s₫$/); // the tax on both withdrawals
  await field(rider, 'Ngân hàng').fill('Vietcombank');
  await field(rider, 'Số tài khoản').fill('0071000123456');
  await field(rider, 'Chủ tài khoản').fill('Nguyễn Minh Anh');
  await service.answer('POST', SENT.path, { cut: 'after', delayMs: 1_000 });
  await press(rider, 'Gửi lệnh rút');
  await appIs(rider, 'background');
  await rider.waitForTimeout(2_000);
  await appIs(rider, 'active');
  await expect(dialog(rider)).toContainText('đã được tạm giữ', { timeout: 15_000 });
  await closeDialog(rider);
  await says(rider, /^1\.690\.000\s₫$/);
  await says(rider, /^Tạm giữ 810\.000\s₫/);
  expect(await service.requests(SENT)).toHaveLength(2);

  await service.play('withdrawals', RIDER, { as: 'operator', step: 'reject', reviewNote: 'Sai tên chủ tài khoản.' });
  await press(rider, 'Tải lại');
  await says(rider, 'Sai tên chủ tài khoản.');
  await says(rider, /^−1\.500\.000\s₫$/);
  await says(rider, /^2\.500\.000\s₫$/);

  await service.changeSettings({ withdrawals: { enabled: false, disabledReason: 'Tạm ngừng đến ngày 5.' } });
  await press(rider, 'Tải lại');
  await says(rider, 'Tạm ngừng đến ngày 5.');
  await expect(button(rider, 'Rút tiền từ ví thưởng')).toBeDisabled();
});

test('a driver’s earnings of the day and the week are the sum of their rides', async ({ driver, service }) => {
  await startSignedIn(driver, service, 'driver', DRIVER);
  for (const _ of [1, 2]) {
    const [{ rideId }] = (await service.call('POST', '/__local/customers', { driver: DRIVER })) as { rideId: string }[];
    await service.play('rides', rideId, { as: 'driver', step: 'accept', phone: DRIVER });
    for (const step of ['arrive', 'start', 'dropoff', 'complete']) {
      await service.play('rides', rideId, { as: 'driver', step });
    }
  }
  const token = await driver.evaluate(() => localStorage.auth_token);
  const { rides } = (await service.call('GET', '/rides/history?take=50', undefined, token)) as { rides: Ride[] };
  const earnedSince = (day: string) =>
    rides
      .filter(({ completedAt }) => completedAt && vietnamDateKey(Date.parse(completedAt)) >= day)
      .reduce((sum, { priceSummary }) => sum + (priceSummary?.driverNetVnd ?? 0), 0);
  const today = vietnamDateKey();
  const daysSinceMonday = (new Date(today).getUTCDay() + 6) % 7;
  const monday = vietnamDateKey(Date.now() - daysSinceMonday * 86_400_000);

  await driver.goto('/');
  await press(driver, 'Mở menu tài xế');
  await press(driver, 'Thu nhập hôm nay');
  await expect(driver.getByText('Thu nhập chuyến xe')).toHaveCount(2);
  await says(driver, `Hôm nay${formatCurrency(earnedSince(today))}`);
  await says(driver, `Tuần này${formatCurrency(earnedSince(monday))}`);
});

test('a driver shares an invite from the wallet, and the rider who opens it is bound to the driver', async ({
  rider,
  driver,
  service,
}) => {
  await startSignedIn(driver, service, 'driver', DRIVER);
  await startSignedIn(rider, service, 'rider', RIDER);
  await Promise.all([driver.goto('/'), rider.goto('/')]);
  await press(driver, 'Mở menu tài xế');
  await press(driver, 'Ví thưởng');
  await says(driver, 'Chưa có giao dịch');
  await expect(button(driver, 'Rút tiền từ ví thưởng')).toBeDisabled();
  await button(driver, 'Mở mã QR giới thiệu').last().click(); // the home below has the same button
  const [message] = await Promise.all([driver.waitForEvent('popup'), press(driver, 'Chia sẻ mã giới thiệu')]);
  const [link] = /http\S+\/invite\/\w+/.exec((await message.locator('body').textContent()) ?? '') ?? [];

  const open = (address: string) => rider.evaluate((url) => window.testDevice.send('url', url), address);
  await open(link ?? '');
  await expect(dialog(rider)).toContainText('Mã giới thiệu đã được ghi nhận.');
  await closeDialog(rider);
  const [[inviter], [invited]] = await Promise.all([
    service.accounts('driver', DRIVER),
    service.accounts('rider', RIDER),
  ]);
  expect(invited.referrerId).toBe(inviter.id);

  await open('kivra-local://invite/MACU99');
  await expect(dialog(rider)).toContainText('Mã giới thiệu không đúng.');
  await closeDialog(rider);
  expect(await rider.evaluate(() => localStorage.getItem('pending_referral_invite'))).toBeNull();
});
