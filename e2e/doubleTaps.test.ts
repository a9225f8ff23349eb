// Some users tap everything twice. The second tap must not press a button that has only appeared after the first.
import type { Locator, Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import { button, press } from './phone.ts';
import { bookButton, openBookingForm } from './rides.ts';

/**
 * Returns the centre of an element as a pair that can be spread into a tap. The trial click runs
 * Playwright's checks without pressing, so the position is read once the element is visible, still
 * and not covered.
 */
async function middleOf(target: Locator) {
  await target.click({ trial: true }); // waits until it can be pressed
  const box = await target.boundingBox();
  if (!box) throw new Error('It is not shown.');
  return [box.x + box.width / 2, box.y + box.height / 2] as const;
}

/**
 * Both taps go to one point measured beforehand, so the second hits whatever is there by then. Two
 * ordinary clicks would each look for the target again and hide the problem. The point is returned
 * for callers that check what lies under it.
 */
async function tapTwice(phone: Page, target: Locator, pauseMs: number) {
  const finger = await middleOf(target);
  const first = phone.touchscreen.tap(...finger); // not awaited, because a finger does not wait for the app
  await phone.waitForTimeout(pauseMs);
  await phone.touchscreen.tap(...finger);
  // Awaited late, so that a failure of the first tap still fails the test.
  await first;
  return finger;
}

test('a rider who taps everything twice keeps the chosen payment, and books one ride', async ({ rider, service }) => {
  await rider.setViewportSize({ width: 360, height: 740 });
  await openBookingForm(rider, service);

  await tapTwice(rider, button(rider, /^Tiền mặt/), 200);
  await rider.getByRole('radio', { name: /^Tiền mặt/, checked: true }).click(); // the list is still open

  // Two rhythms of tapping. The pause is part of the note, so each round enters a new text, and
  // the booking must carry the last one, ending in 300.
  for (const pauseMs of [150, 300]) {
    await press(rider, 'Lựa chọn chuyến');
    await rider.getByRole('dialog').getByRole('textbox').fill(`Đón ở cổng sau ${pauseMs}`);
    const [x, y] = await tapTwice(rider, button(rider, 'Áp dụng'), pauseMs);
    await expect(rider.getByRole('dialog')).toBeHidden();
    // Proves that the test can fail at all: the tapped point must now lie on the height of the
    // booking button and to the right of its left edge. If the layout moved the button away, the
    // second tap would be harmless and the test worthless.
    const below = await bookButton(rider).boundingBox();
    expect(below && x > below.x && y > below.y && y < below.y + below.height).toBe(true);
  }

  await press(rider, /^Đã áp dụng/);
  await tapTwice(rider, button(rider, /^Áp dụng/), 300); // "Đặt xe" appears in the same place
  await expect(bookButton(rider)).toBeVisible();

  await tapTwice(rider, bookButton(rider), 250);
  await expect(button(rider, 'Huỷ tìm')).toBeVisible();
  // The second tap must not bring up a question either, now that the button for cancelling the
  // search has appeared.
  await expect(rider.getByRole('alertdialog')).toBeHidden();
  // Counts over the whole test, so it also shows that none of the earlier double taps booked a
  // ride.
  const bookings = await service.requests({ path: '/rides/' });
  expect(bookings).toHaveLength(1);
  expect(JSON.stringify(bookings)).toContain('Đón ở cổng sau 300');
});

test('two taps on the cross of a photo remove it, and do not open the camera', async ({ rider, service }) => {
  let cameras = 0;
  // Must be listening before the taps. A browser opens a file chooser where a phone would open its
  // camera, so each event counts as one camera.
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
  // The counter-check: one deliberate tap does open the camera, so the zero above was not due to a
  // deaf listener.
  await empty.click();
  await expect.poll(() => cameras).toBe(1);
});

test('quick taps on different buttons all count: twice back, and through a sheet', async ({ rider, service }) => {
  await startSignedIn(rider, service, 'rider', '0901234567');
  await rider.goto('/');
  await rider.getByRole('tab', { name: 'Tài khoản' }).click();
  await press(rider, 'Cài đặt');
  await press(rider, 'Cài đặt chung');
  // Waits until the page left behind is gone. Two back buttons at once would make the next step
  // ambiguous.
  await expect(button(rider, 'Quay lại')).toHaveCount(1);
  // Here both taps must count: the first leaves the general settings, the second the settings, and
  // the account tab is reached.
  await tapTwice(rider, button(rider, 'Quay lại'), 200);
  await expect(rider.getByRole('tab', { name: 'Tài khoản' })).toBeVisible();

  await openBookingForm(rider, service);
  const transfer = rider.getByRole('radio', { name: /^Chuyển khoản/ });
  await press(rider, /^Tiền mặt/);
  // Both points are measured in advance, by opening the sheet and closing it again. Measuring
  // between the two real taps would wait for the sheet to settle, and the taps would no longer be
  // quick.
  const finger = await middleOf(transfer);
  await rider.getByRole('radio', { name: /^Tiền mặt/ }).click();
  const payment = await middleOf(button(rider, /^Tiền mặt/));
  await rider.touchscreen.tap(...payment);
  await rider.waitForTimeout(200);
  await rider.touchscreen.tap(...finger);
  await expect(button(rider, /^Chuyển khoản/)).toBeVisible();
});

test('a double tap on "back" goes back one step only: from the prices to the places, from the map to the search', async ({
  rider,
  service,
}) => {
  await openBookingForm(rider, service);
  for (const pauseMs of [150, 400]) {
    await tapTwice(rider, button(rider, 'Về chỉnh điểm đi và điểm đến'), pauseMs);
    // This button is found only if the double tap went back a single step, to the places. The same
    // check follows the map's back button below.
    await press(rider, 'Chọn trên bản đồ');
    await tapTwice(rider, button(rider, /^‹ Sửa/), pauseMs);
    await press(rider, 'Chọn trên bản đồ');
    await press(rider, 'Xác nhận điểm đón');
    // Back at the prices, so the second round, with its longer pause, starts from the same page.
    await expect(bookButton(rider)).toBeEnabled();
  }
});

test('three quick taps on "+" add three people', async ({ rider, service }) => {
  await openBookingForm(rider, service);
  await rider.getByRole('radio', { name: 'Xăng 4 khách' }).click();
  await press(rider, /^Số người/);
  // Measured once, since the button stays in place. The count starts at one, so three taps must
  // show 2, 3 and 4; a swallowed tap would stop the row at the number before.
  const finger = await middleOf(button(rider, 'Tăng số hành khách'));
  for (const people of ['2', '3', '4']) {
    await rider.touchscreen.tap(...finger);
    await expect(rider.getByRole('dialog').getByText(people, { exact: true })).toBeVisible();
  }
  await press(rider, 'Xong');
  await expect(button(rider, 'Số người, 4 khách')).toBeVisible();
});
