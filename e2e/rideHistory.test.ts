// The lists and details of earlier rides.
import { formatRideCode } from '../src/rides/record/rideCode.ts';
import { expect, startSignedIn, test } from './fixtures.ts';
import { button, dialog, press, RIDER, says } from './phone.ts';
import { startRideTogether } from './rides.ts';

/**
 * Builds the accessible name of a ride's row with the app's own formatter, so the tests need no
 * second copy of the code's format. Past rides and a running ride are found the same way.
 */
const rowOf = (rideId: string) => `Xem chi tiết chuyến ${formatRideCode(rideId)}`;

test('a rider opens an old ride and its contract, and requests an invoice whose answer gets lost', async ({
  rider,
  service,
}) => {
  // The ids come back in the order of the list: rides[0] is expected in view at the top, and
  // rides[39], the last of the 40, is looked for by scrolling.
  const rides = await service.addPastRides(40, 'oldContract', 'cancelled', 'completed', 'flatPrices', 'withoutDetails');
  await startSignedIn(rider, service, 'rider', RIDER);
  await rider.goto('/');
  const tab = rider.getByRole('tab', { name: 'Hoạt động' });
  await tab.click();
  await expect(button(rider, rowOf(rides[0]))).toBeVisible();

  // Wheel events go to whatever lies under the mouse pointer, so it has to be over the list before
  // the scrolling starts.
  await rider.mouse.move(200, 600);
  // The block is repeated until it passes. The short timeout of 200 ms makes a failed try scroll
  // on by another 3,000 pixels soon, instead of waiting at the same place.
  await expect(async () => {
    await rider.mouse.wheel(0, 3_000);
    await expect(button(rider, rowOf(rides[39]))).toBeVisible({ timeout: 200 });
  }).toPass();
  await tab.click(); // back to the top
  await press(rider, rowOf(rides[0]));
  await expect(button(rider, 'Đặt chuyến mới từ vị trí hiện tại')).toBeVisible();

  await press(rider, 'Yêu cầu xuất hóa đơn');
  await rider.getByLabel('Mã số thuế').fill('0312.345.678 - 001');
  await rider.getByLabel('Tên công ty/đơn vị').fill('Công ty An Bình');
  await rider.getByLabel('Địa chỉ công ty/đơn vị').fill('12 Nguyễn Trãi, Quận 1');
  await rider.getByLabel('Email nhận hóa đơn').fill('ketoan@anbinh.vn');
  // With 'after' the service handles the request but its answer is lost, while 'before' loses the
  // request itself. This has to be set before the press that sends the request.
  await service.answer('POST', '/rides/*/invoice-request', { cut: 'after' });
  await press(rider, 'Gửi yêu cầu');
  await says(rider, 'Zuvo đã nhận yêu cầu hóa đơn của bạn.');
  // The click and the check run in one call inside the page, so they are 100 ms apart. Separate
  // calls from the test could come too late to see the form return for a moment.
  const showsFormAgain = await button(rider, 'OK').evaluate(async (ok: HTMLElement) => {
    ok.click();
    await new Promise((resolve) => setTimeout(resolve, 100)); // the dialog is still fading out
    return document.querySelector('[aria-label="Gửi yêu cầu"]') !== null;
  });
  expect(showsFormAgain).toBe(false);
  await expect(button(rider, 'Đã gửi yêu cầu hóa đơn')).toBeDisabled();

  const largeText = await rider.addStyleTag({
    content: 'div { font-size: 32px !important; line-height: 40px !important }',
  });
  const code = rider.getByText(formatRideCode(rides[0]), { exact: true }).filter({ visible: true });
  expect((await code.boundingBox())?.height).toBe(40); // the code is not broken over two lines
  await largeText.evaluate((style: HTMLElement) => style.remove());

  await press(rider, 'Hợp đồng vận tải điện tử');
  await says(rider, /^CCCD người thuê vận tải: 0/);
  await press(rider, 'Quay lại');
  await press(rider, 'Quay lại');
  // The label goes on with the current choice, so only its beginning is matched here. The full
  // label is checked after the choice.
  await press(rider, /^Lọc thời gian/);
  await dialog(rider).getByRole('button', { name: 'Tháng này' }).click();
  await expect(button(rider, 'Lọc thời gian. Tháng này')).toBeVisible();
});

test('the driver’s history opens the running ride, and the details of earlier ones', async ({
  rider,
  driver,
  service,
}) => {
  const [cancelled] = await service.addPastRides(1, 'cancelled');
  const running = await startRideTogether(rider, driver, service);
  await driver.goto('/'); // the ride opens by itself
  await says(driver, 'Đến đón khách');
  await press(driver, 'Về trang chủ');
  await press(driver, 'Mở menu tài xế');
  await press(driver, /^Lịch sử chuyến/);
  await press(driver, rowOf(cancelled));
  await says(driver, 'Bù do khách hủy');
  await press(driver, 'Quay lại');
  // The row of a running ride leads to the live ride, with the same text as before, and not to a
  // page of details.
  await press(driver, rowOf(running));
  await says(driver, 'Đến đón khách');
});
