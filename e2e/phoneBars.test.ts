// A phone with three buttons of its own below the apps, which draw to the edges of the window.
import type { Locator, Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import { button, DRIVER, press } from './phone.ts';
import { openBookingForm } from './rides.ts';

const WINDOW = { width: 360, height: 740 };
const BARS = { top: 24, bottom: 48 };
test.use({ viewport: WINDOW });

async function showBars(phone: Page) {
  const devtools = await phone.context().newCDPSession(phone);
  await devtools.send('Emulation.setSafeAreaInsetsOverride', { insets: BARS });
}

/** Scrolls to the last control of a page. */
async function expectAboveBar(last: Locator) {
  await last.scrollIntoViewIfNeeded();
  const { y, height } = (await last.boundingBox()) ?? { y: NaN, height: NaN };
  expect(y + height).toBeLessThanOrEqual(WINDOW.height - BARS.bottom);
}

test('the last button of a page is above them', async ({ rider, driver, service }) => {
  await showBars(rider);
  await openBookingForm(rider, service);
  await press(rider, 'Đã áp dụng 1 mã');
  await expectAboveBar(button(rider, 'Áp dụng 1 mã'));
  await rider.goto('/');
  await press(rider, /^Giao hàng/);
  await press(rider, 'Đặt giao hàng');
  await expectAboveBar(button(rider, 'Xem cước giao hàng'));

  await showBars(driver);
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await press(driver, 'Mở menu tài xế');
  await press(driver, 'Thông tin cá nhân');
  await expectAboveBar(button(driver, 'Xoá tài khoản'));
});
