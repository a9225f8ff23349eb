// Names and emergency contacts of riders and drivers.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import { button, DRIVER, press, RIDER, says } from './phone.ts';
import { openAccount, phoneField } from './signIn.ts';

const NAME = 'Nguyễn Hoàng Phương Thảo Trần Thị Kim Ngân';

const contactRow = (value: string) => new RegExp(`^Người liên hệ khẩn cấp: ${value}`);

async function proposeContact(phone: Page, name: string) {
  await press(phone, /^Người liên hệ khẩn cấp: /);
  await phone.getByRole('textbox', { name: 'Họ tên người liên hệ' }).fill(name);
  await phone.getByRole('textbox', { name: 'SĐT người liên hệ' }).fill('+84 912 345 678');
  await press(phone, 'Cập nhật');
}

test('a rider’s new name is used at once, although the answer gets lost; an emergency contact needs an approval', async ({
  rider,
  service,
}) => {
  const decide = (step: string, more: object = {}) =>
    service.play('rider-reviews', RIDER, { as: 'operator', step, ...more });
  await startSignedIn(rider, service, 'rider', RIDER);
  await rider.goto('/');
  await openAccount(rider);
  await press(rider, 'Thông tin cá nhân');
  await rider.setViewportSize({ width: 360, height: 740 });
  for (const text of ['Số điện thoại', 'minhanh@example.com']) {
    const { height } = (await rider.getByText(text).filter({ visible: true }).first().boundingBox()) ?? { height: 0 };
    expect(Math.round(height)).toBe(22); // the height of one line
  }

  await press(rider, /^Tên hiển thị: /);
  await rider.getByRole('textbox', { name: 'Tên hiển thị' }).fill(` ${NAME} `);
  await service.answer('PATCH', '/me/', { cut: 'after' });
  await press(rider, 'Lưu');
  await expect(button(rider, `Tên hiển thị: ${NAME}`)).toBeVisible({ timeout: 20_000 });
  expect(await service.requests({ method: 'PATCH', path: '/me/' })).toHaveLength(1);

  await proposeContact(rider, 'Nguyễn Thị Hoa');
  await says(rider, 'Đang chờ duyệt');
  await decide('verify');
  await expect(button(rider, contactRow('Nguyễn Thị Hoa · 0912345678$'))).toBeVisible();

  await proposeContact(rider, 'Hoa');
  await says(rider, 'Chờ duyệt: Hoa · 0912345678');
  await decide('reject', { reason: 'Thiếu họ tên.' });
  await says(rider, 'Bị từ chối: Hoa · 0912345678');
  await press(rider, contactRow('Nguyễn Thị Hoa · 0912345678. Bị từ chối'));
  await says(rider, 'Thiếu họ tên.');
  await expect(rider.getByRole('textbox', { name: 'Họ tên người liên hệ' })).toHaveValue('Hoa');
});

test('a driver without a dossier sees the praise of riders, and can change only the phone number', async ({
  driver,
  service,
}) => {
  await service.play('driver-dossiers', DRIVER, { as: 'operator', step: 'remove' });
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await openAccount(driver);
  await says(driver, '128 lượt thích');
  await says(driver, 'Tài xế thân thiện');
  await expect(button(driver, /^Email: /)).toHaveCount(0);
  await press(driver, /^Số điện thoại: /);
  await expect(phoneField(driver)).toHaveValue(DRIVER.slice(1));
});
