// The map behind a booking and a ride: changing addresses, and the driver's position.
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, press, says } from './phone.ts';
import { openPicker } from './rides.ts';

/** Searches in the row that has the cursor, and chooses a result. */
async function choose(rider: Page, words: string, place: RegExp) {
  // Waits until a row has the cursor and is empty. The typing below goes to whatever has the
  // focus, so without this wait letters could be lost or be added to an old address.
  await expect(rider.locator('input:focus')).toHaveValue('');
  await rider.keyboard.type(words);
  await press(rider, place);
}

/**
 * Leaves the rider on the map with a destination chosen and the pickup confirmed, but nothing
 * booked yet.
 */
async function chooseDestination(rider: Page, service: LocalService) {
  await openPicker(rider, service);
  await choose(rider, 'nha tho duc ba', /^Nhà thờ Đức Bà/);
  await press(rider, 'Xác nhận điểm đón');
}

test('the rider changes the destination by pressing the address at its pin', async ({ rider, service }) => {
  await chooseDestination(rider, service);
  await press(rider, /^Sửa Điểm đến: Nhà thờ Đức Bà/);
  await press(rider, '‹ Sửa điểm đến');
  // The old address has to be cleared first, because choose() waits for an empty row.
  await press(rider, 'Xóa điểm đến đã nhập');
  await choose(rider, 'landmark', /^Landmark 81/);
  await press(rider, 'Xác nhận điểm đến');
  await expect(button(rider, /^Sửa Điểm đến: Landmark 81/)).toBeVisible();
});

test('the rider sees the driver on the map, and moves the pickup', async ({ rider, service }) => {
  await chooseDestination(rider, service);
  await press(rider, /^Đặt xe · /);
  await says(rider, 'Đang tìm tài xế');
  // The ride was booked on the screen, so the test has no id for it. It asks the service for the
  // open ride with the rider's own token, and needs the id to play the driver's steps.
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
  // Seeing this button first proves that the menu is open. Otherwise the next check could pass
  // just because the menu had not appeared yet.
  await expect(button(rider, 'Đổi điểm đến')).toBeVisible();
  await expect(button(rider, 'Đổi điểm đón')).toBeHidden(); // the pickup can be moved once

  await service.play('rides', id, { as: 'driver', step: 'arrive' });
  await says(rider, 'Tài xế đang chờ');
  await press(rider, 'Đổi điểm đến'); // the menu was opened before the driver's arrival
  // The search for a new destination opens although the ride's state changed while the menu was
  // open.
  await expect(button(rider, 'Xóa điểm đến đã nhập')).toBeVisible();
});
