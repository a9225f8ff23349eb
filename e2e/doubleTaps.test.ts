// Some people tap twice on everything. The second tap must not press what the first one has brought up or uncovered.
import type { Locator, Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';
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
