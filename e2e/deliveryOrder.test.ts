// An open parcel, on the phones of its sender and its driver.
import type { Page } from '@playwright/test';
import { openParcel, type ParcelChanges, startParcelTogether } from './deliveries.ts';
import { expect, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, closeDialog, DRIVER, dialog, press, says, swipe } from './phone.ts';
import { withoutAnswer } from './signIn.ts';

/** Opens the parcel on both phones. Its driver is on the way to the sender. */
async function openTogether(rider: Page, driver: Page, service: LocalService, changes?: ParcelChanges) {
  const order = await startParcelTogether(rider, driver, service, changes);
  await Promise.all([rider, driver].map((phone) => openParcel(phone, order)));
  return order;
}

const answer = (phone: Page, choice: string) => dialog(phone).getByRole('button', { name: choice }).click();

/** Writes a text into the field of the support sheet. It is a question, or the reason for the next command. */
async function write(phone: Page, words: string) {
  await press(phone, 'Hỗ trợ');
  await phone.getByRole('textbox', { name: 'Nội dung' }).fill(words);
}

test('the driver picks up and delivers, the sender pays, and the rider sees each step', async ({
  rider,
  driver,
  service,
}) => {
  await openTogether(rider, driver, service);
  for (const [step, status] of [
    ['Đã đến lấy hàng', 'Tài xế đã đến lấy hàng'],
    ['Đã nhận hàng và thu cước', 'Đang giao hàng'],
    ['Đã đến điểm giao', 'Đã đến điểm giao'],
    ['Đã bàn giao hàng', 'Đã giao hàng'],
  ]) {
    await swipe(driver, step);
    await says(rider, status);
    await says(driver, status);
  }
  await says(rider, 'Đã thu cước');
  await says(driver, /^Thu nhập đã ghi nhận: /);
  await expect(driver.getByText('Điểm giao hàng')).toHaveCount(0);
});

test('a recipient without cash gets the parcel, and pays the fee later', async ({ rider, driver, service }) => {
  const order = await openTogether(rider, driver, service, { feePayer: 'RECIPIENT' });
  for (const step of ['ARRIVE_PICKUP', 'PICKUP', 'ARRIVE_DROPOFF']) {
    await service.play('deliveries', order.id, { as: 'driver', step });
  }
  await says(driver, 'Trần Thu Hà · 0912345678');
  await press(driver, 'Đã giao, chưa thu cước');
  await answer(driver, 'Xác nhận');
  await says(rider, 'Đơn cần hỗ trợ');
  await says(rider, 'Chưa xác nhận thu cước');
  await swipe(driver, 'Đã thu đủ cước');
  await says(rider, 'Đã thu cước');
});

test('the rider cancels the parcel, and the driver is told', async ({ rider, driver, service }) => {
  await openTogether(rider, driver, service);
  await press(rider, 'Hỗ trợ');
  await press(rider, 'Hủy đơn trước khi nhận hàng');
  await answer(rider, 'Hủy đơn');
  await says(rider, 'Nhập lý do ở ô hỗ trợ.');
  await closeDialog(rider);
  await rider.getByRole('textbox', { name: 'Nội dung' }).fill('Không gửi nữa');
  await press(rider, 'Hủy đơn trước khi nhận hàng');
  await answer(rider, 'Hủy đơn');
  await says(rider, 'Đã hủy đơn');
  await says(driver, 'Đã hủy đơn');
  await expect(button(driver, 'Đã đến lấy hàng')).toHaveCount(0);
});

test('the driver cancels while the rider has a dialog open: the dialog’s button then changes nothing', async ({
  rider,
  driver,
  service,
}) => {
  const order = await openTogether(rider, driver, service);
  await write(rider, 'Không gửi nữa');
  await press(rider, 'Hủy đơn trước khi nhận hàng');
  await write(driver, 'Xe hỏng');
  await press(driver, 'Hủy đơn trước khi nhận hàng');
  await answer(driver, 'Hủy đơn');
  await says(driver, 'Đã hủy đơn');
  await expect(rider.getByText('Đã hủy đơn')).toBeAttached();
  await answer(rider, 'Hủy đơn');
  await expect(rider.getByText('Đơn đã cập nhật. Kiểm tra lại.')).toBeInViewport(); // far above the button
  expect(await service.requests({ method: 'POST', path: `/deliveries/${order.id}/commands` })).toHaveLength(1);
});

test('a parcel that nobody accepts at the drop-off is returned to its sender', async ({ rider, driver, service }) => {
  const order = await openTogether(rider, driver, service);
  for (const step of ['ARRIVE_PICKUP', 'PICKUP']) await service.play('deliveries', order.id, { as: 'driver', step });
  await service.play('deliveries', order.id, { as: 'operator', step: 'return' });
  await says(driver, 'Hoàn về người gửi');
  await says(rider, 'Đang hoàn hàng');
  await swipe(driver, 'Đã trả hàng cho người gửi');
  await says(rider, 'Đã hoàn hàng');
});

test('if a step’s request or answer gets lost, the app shows the server’s state in the end', async ({
  rider,
  driver,
  service,
}) => {
  await driver.clock.install(); // before the app starts, because this resets `performance.now()`
  const order = await openTogether(rider, driver, service);
  const path = `/deliveries/${order.id}/commands`;
  const sent = () => service.requests({ method: 'POST', path });

  await service.answer('POST', path, { cut: 'after' });
  await withoutAnswer(driver, () => swipe(driver, 'Đã đến lấy hàng'));
  await says(rider, 'Tài xế đã đến lấy hàng');
  await expect(button(driver, 'Đã nhận hàng và thu cước')).toBeEnabled();
  await expect(driver.getByText('Thao tác chưa được xác nhận')).toHaveCount(0);

  await service.answer('POST', path, { cut: 'before' });
  await withoutAnswer(driver, () => swipe(driver, 'Đã nhận hàng và thu cước'));
  await says(driver, 'Thao tác chưa được xác nhận. Tải lại hoặc thử lại.');
  await swipe(driver, 'Đã nhận hàng và thu cước');
  await says(rider, 'Đang giao hàng');
  const keys = (await sent()).map(({ body }) => (body as { key: string }).key);
  expect([keys.length, new Set(keys).size]).toEqual([3, 2]);
});

test('a run with two parcels continues if one of them is cancelled', async ({ rider, driver, service }) => {
  const order = await startParcelTogether(rider, driver, service, { isShared: true });
  const other = (await service.call('POST', '/__local/deliveries')) as { id: string };
  await service.play('deliveries', other.id, { as: 'driver', step: 'accept', phone: DRIVER });
  await openParcel(driver, order);
  await press(driver, 'Xem thứ tự lấy / giao');
  await says(driver, 'Chuyến giao · 2 đơn đang thực hiện');
  await says(driver, 'Hai đơn 4H cùng tuyến');

  await service.play('deliveries', order.id, { as: 'rider', step: 'cancel' });
  await says(driver, 'Chuyến giao · 1 đơn đang thực hiện');
  const code = other.id.slice(0, 8).toUpperCase();
  await press(driver, `Lấy hàng · ${code}`);
  for (const step of ['Đã đến lấy hàng', 'Đã nhận hàng và thu cước', 'Đã đến điểm giao', 'Đã bàn giao hàng']) {
    await button(driver, step).evaluate((thumb) => thumb.scrollIntoView({ block: 'start' }));
    await swipe(driver, step);
    await expect(driver.getByText(`Mã đơn ${code}`)).toBeInViewport(); // the next stop is shown below it
  }
  await says(driver, 'Đã giao hàng');
});
