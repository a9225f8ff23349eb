// The rider chooses pickup and drop-off, for a new booking and for a running ride.
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { closeDialog, dialog, says } from './phone.ts';
import { bookButton, openPicker } from './rides.ts';

/** Long, because a busy machine without a graphics card draws maps slowly. */
const MAP_LIMIT_MS = 20_000;
const HERE = '12 Phan Bội Châu';

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' });
const press = (page: Page, name: string | RegExp) => button(page, name).first().click();
const box = (page: Page) => page.locator('input:focus');

/** Types into the row that has the cursor. */
async function type(rider: Page, text: string) {
  await expect(box(rider)).toHaveValue('');
  await rider.keyboard.type(text);
}

async function choose(rider: Page, words: string, place: RegExp) {
  await type(rider, words);
  await press(rider, place);
}

/** Checks the addresses at the pins of the booking's map. Those of destinations are buttons. */
async function expectTrip(rider: Page, ...places: string[]) {
  for (const place of places) {
    if (place.startsWith(PICKUP)) await says(rider, place.slice(PICKUP.length), MAP_LIMIT_MS);
    else await expect(button(rider, new RegExp(`^Sửa ${place}`))).toBeVisible({ timeout: MAP_LIMIT_MS });
  }
}
const PICKUP = 'Điểm đón: ';

/** The text at the fixed pin. It appears together with the map. */
const pin = (page: Page) => page.getByText('Kéo bản đồ để chỉnh vị trí');
const seeMap = (rider: Page) => expect(pin(rider)).toBeVisible({ timeout: MAP_LIMIT_MS });

async function dragMap(rider: Page, dx: number, dy: number) {
  await seeMap(rider);
  const [x, y] = [250, 100];
  await rider.mouse.move(x, y);
  await rider.mouse.down();
  await rider.mouse.move(x + dx, y + dy, { steps: 8 });
  await rider.waitForTimeout(200); // so that the map stops at once
  await rider.mouse.up();
}

async function countOf(service: LocalService, path: string) {
  return (await service.requests({ path })).length;
}

test('a search without diacritics leads to a booked ride, and makes no unnecessary requests', async ({
  rider,
  service,
}) => {
  await openPicker(rider, service);
  await expect(button(rider, new RegExp(HERE))).toBeVisible();
  await choose(rider, 'nha tho duc ba', /^Nhà thờ Đức Bà/);
  await press(rider, 'Xác nhận điểm đón');
  await expectTrip(rider, `Điểm đón: ${HERE}`, 'Điểm đến: Nhà thờ Đức Bà');
  await expect(bookButton(rider)).toHaveText(/^Đặt xe · [\d.]+/);
  for (const path of ['/map/Geocode', '/map/Place/AutoComplete', '/map/Place/Detail', '/rides/estimate-multi'])
    expect([path, await countOf(service, path)]).toEqual([path, 1]);
});

test('the app asks about a pin that was moved far away, and can put it back', async ({ rider, service }) => {
  await openPicker(rider, service);
  await choose(rider, 'ho con rua', /^Hồ Con Rùa/);
  await expect(button(rider, 'Xác nhận điểm đón')).toBeEnabled();
  const lookups = await countOf(service, '/map/Geocode');
  const place = await pin(rider).boundingBox();

  await service.answer('GET', '/map/Geocode', { delayMs: 500 });
  await dragMap(rider, 0, 100); // to the next street
  await expect(rider.getByText('Đang lấy địa chỉ…')).toBeVisible();
  expect(await pin(rider).boundingBox()).toEqual(place); // the sheet has changed, but the pin has not moved
  await expect(button(rider, `${HERE}, Phường Bến Thành, Quận 1, Thành phố Hồ Chí Minh. Sửa`)).toHaveCount(0);
  expect(await countOf(service, '/map/Geocode')).toBe(lookups + 1);
  await dragMap(rider, -100, 540);
  await expect(rider.getByText(/^Bạn đã kéo cách điểm ban đầu khoảng \d+ m/)).toBeVisible();
  await press(rider, 'Về vị trí cũ');
  await expect(button(rider, new RegExp(HERE))).toBeVisible();
  await press(rider, 'Xác nhận điểm đón');
  await expectTrip(rider, `Điểm đón: ${HERE}`, 'Điểm đến: Hồ Con Rùa');
});

test('a map with a fixed pin cannot be rotated, because the pin would then mark another place', async ({
  rider,
  service,
}) => {
  await openPicker(rider, service);
  await choose(rider, 'ho con rua', /^Hồ Con Rùa/);
  await seeMap(rider);
  await rider.mouse.move(200, 150);
  await rider.mouse.down({ button: 'right' });
  await rider.mouse.move(100, 200, { steps: 8 });
  await rider.mouse.up({ button: 'right' });
  await dragMap(rider, 100, 0);
  await expect.poll(() => countOf(service, '/map/Geocode')).toBe(2);
  const asked = await service.requests({ path: '/map/Geocode' });
  const [before, after] = asked.map(({ query }) => (query as { latlng: string }).latlng.split(',').map(Number));
  expect(after[0]).toBeCloseTo(before[0], 5); // straight to the west
  expect(after[1]).toBeLessThan(before[1]);
});

test('if the drop-off is chosen before the pickup has an address, the pickup is confirmed next', async ({
  rider,
  service,
}) => {
  await service.answer('GET', '/map/Geocode', { delayMs: 20_000 });
  await openPicker(rider, service);
  await expect(button(rider, 'Điểm đón: Vị trí hiện tại')).toBeVisible();
  await press(rider, 'Chọn trên bản đồ');
  await dragMap(rider, 0, 400);
  await press(rider, 'Xác nhận điểm đến');
  await press(rider, 'Xác nhận điểm đón');
  await expectTrip(rider, `Điểm đón: ${HERE}`);
});

test('for the airport, the rider must choose a terminal, which the map then shows', async ({ rider, service }) => {
  await openPicker(rider, service);
  await type(rider, 'san bay tan son nhat');
  await press(rider, 'Chọn Tân Sơn Nhất – T2 · Quốc tế');
  await press(rider, 'Xác nhận điểm đến');
  await press(rider, 'Xác nhận điểm đón');
  await expectTrip(rider, 'Điểm đến: Tân Sơn Nhất – T2 · Quốc tế');
  expect(await countOf(service, '/map/Place/AutoComplete')).toBe(0);
});

test('a recent place is stored as "home", and is chosen with one press later', async ({ rider, service }) => {
  await openPicker(rider, service);
  await choose(rider, 'landmark', /^Landmark 81/);
  await press(rider, 'Xác nhận điểm đón');
  await rider.goBack();

  await press(rider, /^Điểm đến: Landmark 81/);
  await expect(box(rider)).toHaveValue(/^Landmark 81/);
  await rider.keyboard.type(', cổng sau');
  await expect(box(rider)).toHaveValue(/^Landmark 81.*, cổng sau$/);
  await press(rider, 'Xóa điểm đến đã nhập');
  await choose(rider, 'cho tan dinh', /^Chợ Tân Định/);
  await press(rider, 'Xác nhận điểm đón');
  await rider.goBack();
  await press(rider, /^Điểm đến: Chợ Tân Định/);
  await press(rider, 'Lưu địa điểm yêu thích');
  await press(rider, 'Nhà riêng');
  await rider.getByRole('tab', { name: 'Yêu thích' }).click();
  await press(rider, /^Nhà riêng: Landmark 81/);
  await press(rider, 'Xác nhận điểm đón');
  await expectTrip(rider, 'Điểm đến: Landmark 81');
});

test('a shortcut starts with the pickup, and two destinations are added without opening the map again', async ({
  rider,
  service,
}) => {
  await openPicker(rider, service, 'Chọn Đặt trước');
  await press(rider, 'Xác nhận điểm đón');
  await choose(rider, 'landmark', /^Landmark 81/);
  await press(rider, 'Đóng');
  await expectTrip(rider, 'Điểm đến: Landmark 81');
  await expect(rider.getByRole('radio').first()).toBeChecked();
  await rider.goBack();
  await press(rider, 'Thêm điểm đến');
  await choose(rider, 'cho ben thanh', /^Chợ Bến Thành/); // the rider's own position
  await expectTrip(rider, 'Điểm đến 1: Landmark 81', 'Điểm đến 2: Chợ Bến Thành');
});

test('pickup and drop-off of a running ride are moved after the rider has accepted the price', async ({
  rider,
  service,
}) => {
  await openPicker(rider, service);
  await choose(rider, 'nha tho duc ba', /^Nhà thờ Đức Bà/);
  await press(rider, 'Xác nhận điểm đón');
  await bookButton(rider).click();
  await expect(rider.getByText('Đang tìm tài xế', { exact: true })).toBeVisible();
  const token = await rider.evaluate(() => localStorage.getItem('auth_token') ?? '');
  const { id } = (await service.call('GET', '/rides/open', undefined, token)) as { id: string };
  await service.play('rides', id, { as: 'driver', step: 'accept' });

  await press(rider, 'Mở chức năng chuyến đi');
  await press(rider, 'Đổi điểm đón');
  await expect(rider.getByText('Đổi điểm đón')).toBeVisible();
  await press(rider, 'Xóa điểm đón đã nhập');
  await choose(rider, 'saigon centre', /^Saigon Centre/);
  await press(rider, 'Xác nhận điểm đón');
  await expect(rider.getByText(/^Điểm đón mới: Saigon Centre/)).toBeVisible();
  await press(rider, 'Đồng ý');
  await says(rider, 'Saigon Centre');

  await service.play('rides', id, { as: 'driver', step: 'arrive' });
  await service.play('rides', id, { as: 'driver', step: 'start' });
  await says(rider, 'Đang di chuyển');
  await press(rider, 'Mở chức năng chuyến đi');
  await press(rider, 'Đổi điểm đến');
  await press(rider, 'Xóa điểm đến đã nhập');
  await choose(rider, 'landmark', /^Landmark 81/);
  await press(rider, 'Xác nhận điểm đến');
  await expect(rider.getByText('Tổng mới:')).toBeVisible();
  await press(rider, 'Huỷ bỏ');
  await expect(button(rider, 'Xác nhận điểm đến')).toBeEnabled();
  expect(await countOf(service, `/rides/${id}/change-dropoff`)).toBe(0);
  await press(rider, 'Xác nhận điểm đến');
  await press(rider, 'Đồng ý');
  await says(rider, 'Landmark 81');

  await press(rider, 'Mở chức năng chuyến đi');
  await press(rider, 'Đổi điểm đến');
  await expect(button(rider, 'Xóa điểm đến đã nhập')).toBeVisible();
  await service.play('rides', id, { as: 'driver', step: 'dropoff' });
  await expect(dialog(rider)).toContainText('Chuyến đi không còn đổi được điểm đến.');
  await closeDialog(rider);
  await expect(button(rider, 'Xóa điểm đến đã nhập')).toBeHidden();
  await says(rider, 'Chi tiết');
});

test('the map provider is unreachable, slow and busy: the rider reads why, and can continue when it is back', async ({
  rider,
  service,
}) => {
  await rider.clock.install();
  await openPicker(rider, service);
  await expect(button(rider, new RegExp(HERE))).toBeVisible();
  await service.answer('GET', '/map/Place/AutoComplete', { cut: 'before' });
  await type(rider, 'ben thanh');
  await expect(rider.getByText('Chưa lấy được địa chỉ. Vui lòng kiểm tra kết nối rồi thử lại.')).toBeVisible();

  await service.answer('GET', '/map/Place/AutoComplete', { delayMs: 1_500 });
  await rider.keyboard.type(' m');
  await expect(rider.getByText('Đang tìm địa chỉ…')).toBeVisible();
  await press(rider, /^Ga Metro Bến Thành/);

  await service.answer('GET', '/map/Geocode', { status: 429 });
  await dragMap(rider, 0, 200);
  await expect(rider.getByText(/^Dịch vụ bản đồ đang giới hạn yêu cầu/)).toBeVisible();
  await press(rider, 'Nhập địa chỉ');
  await press(rider, 'Chọn trên bản đồ');
  await dragMap(rider, 0, 200);
  await press(rider, 'Thử lại');
  await expect(rider.getByText(/^Dịch vụ bản đồ đang giới hạn yêu cầu/)).toBeVisible();
  expect(await countOf(service, '/map/Geocode')).toBe(2); // no more requests to a busy provider

  await rider.clock.fastForward('10:01');
  await press(rider, 'Thử lại');
  await press(rider, 'Xác nhận điểm đón');
  await expectTrip(rider, 'Điểm đến: Ga Metro Bến Thành');
});
