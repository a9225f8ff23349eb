// The map behind a booking and a ride: what can be changed there, and the driver on the way.
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, press, says } from './phone.ts';
import { openPicker } from './rides.ts';

/** Into the row that has the cursor. */
async function choose(rider: Page, words: string, place: RegExp) {
  await expect(rider.locator('input:focus')).toHaveValue('');
  await rider.keyboard.type(words);
  await press(rider, place);
}

async function chooseDestination(rider: Page, service: LocalService) {
  await openPicker(rider, service);
  await choose(rider, 'nha tho duc ba', /^Nhà thờ Đức Bà/);
  await press(rider, 'Xác nhận điểm đón');
}

test('the address at a pin leads to another destination', async ({ rider, service }) => {
  await chooseDestination(rider, service);
  await press(rider, /^Sửa Điểm đến: Nhà thờ Đức Bà/);
  await press(rider, '‹ Sửa điểm đến');
  await press(rider, 'Xóa điểm đến đã nhập');
  await choose(rider, 'landmark', /^Landmark 81/);
  await press(rider, 'Xác nhận điểm đến');
  await expect(button(rider, /^Sửa Điểm đến: Landmark 81/)).toBeVisible();
});

test('the driver is seen on the way, and meets the rider elsewhere', async ({ rider, service }) => {
  await chooseDestination(rider, service);
  await press(rider, /^Đặt xe · /);
  await says(rider, 'Đang tìm tài xế');
  const token = await rider.evaluate(() => localStorage.auth_token);
  const { id } = (await service.call('GET', '/rides/open', undefined, token)) as { id: string };
  await service.play('rides', id, { as: 'driver', step: 'accept' });
  await service.play('rides', id, { as: 'driver', step: 'move', lat: 10.7765, lng: 106.7005 });
  await expect(rider.getByText(/^Dự kiến đến điểm đón lúc/)).toBeVisible();

  await press(rider, 'Mở chức năng chuyến đi');
  await press(rider, 'Đổi điểm đón');
  await press(rider, 'Xóa điểm đón đã nhập');
  await choose(rider, 'saigon centre', /^Saigon Centre/);
  await press(rider, 'Xác nhận điểm đón');
  await press(rider, 'Đồng ý');
  await expect(rider.getByText(/^Saigon Centre/)).toBeVisible();
  await press(rider, 'Mở chức năng chuyến đi');
  await expect(button(rider, 'Đổi điểm đến')).toBeVisible();
  await expect(button(rider, 'Đổi điểm đón')).toBeHidden(); // once is enough

  await service.play('rides', id, { as: 'driver', step: 'arrive' });
  await says(rider, 'Tài xế đang chờ');
  await press(rider, 'Đổi điểm đến'); // the menu was open before
  await expect(button(rider, 'Xóa điểm đến đã nhập')).toBeVisible();
});
