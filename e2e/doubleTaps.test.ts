// Some people tap twice on everything. The second tap must not press what the first one has brought up or uncovered.
import type { Locator, Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import { button, press } from './phone.ts';
import { bookButton, openBookingForm } from './rides.ts';

async function tapTwice(phone: Page, target: Locator, pauseMs: number) {
  await target.click({ trial: true }); // it can be pressed now
  const box = await target.boundingBox();
  if (!box) throw new Error('It is not shown.');
  const finger = [box.x + box.width / 2, box.y + box.height / 2] as const;
  await phone.touchscreen.tap(...finger);
  await phone.waitForTimeout(pauseMs);
  await phone.touchscreen.tap(...finger);
  return finger;
}

test('a rider who taps twice pays as chosen, and books one ride with the last button only', async ({
  rider,
  service,
}) => {
  await rider.setViewportSize({ width: 360, height: 740 });
  await openBookingForm(rider, service);

  await tapTwice(rider, button(rider, /^Tiền mặt/), 200);
  await expect(rider.getByRole('dialog')).toBeVisible();
  await rider.keyboard.press('Escape');
  await expect(button(rider, /^Tiền mặt/)).toBeVisible();

  for (const pauseMs of [150, 300]) {
    await press(rider, 'Lựa chọn chuyến');
    await rider.getByRole('dialog').getByRole('textbox').fill(`Đón ở cổng sau ${pauseMs}`);
    const [x, y] = await tapTwice(rider, button(rider, 'Áp dụng'), pauseMs);
    await expect(rider.getByRole('dialog')).toBeHidden();
    const below = await bookButton(rider).boundingBox();
    expect(below && x > below.x && y > below.y && y < below.y + below.height).toBe(true);
  }

  await tapTwice(rider, bookButton(rider), 250);
  await expect(button(rider, 'Huỷ tìm')).toBeVisible();
  await expect(rider.getByRole('alertdialog')).toBeHidden();
  const bookings = await service.requests({ path: '/rides/' });
  expect(bookings).toHaveLength(1);
  expect(JSON.stringify(bookings)).toContain('Đón ở cổng sau 300');
});

test('two taps on the cross of a photo remove it, and open no camera for the next one', async ({ rider, service }) => {
  let cameras = 0;
  rider.on('filechooser', () => {
    cameras += 1;
  });
  await startSignedIn(rider, service, 'rider', '0901234567');
  await rider.goto('/');
  await rider.getByRole('tab', { name: 'Tài khoản' }).click();
  await press(rider, 'Cập nhật ảnh đại diện');
  await tapTwice(rider, button(rider, /^Xóa Ảnh đại diện/), 200);
  const empty = button(rider, /^Chụp Ảnh đại diện/);
  await expect(empty).toBeVisible();
  await rider.waitForTimeout(700); // a camera would be open by now
  expect(cameras).toBe(0);
  await empty.click();
  await expect.poll(() => cameras).toBe(1);
});
