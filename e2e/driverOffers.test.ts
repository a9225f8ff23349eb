// Offers as a driver meets them: each lives for seconds, and comes while they do something else.
import type { Page } from '@playwright/test';
import type { Ride } from '@/rides/record/ride';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { appIs, button, DRIVER, dialog, press, says } from './phone.ts';

const home = (driver: Page) => button(driver, 'Mở menu tài xế');
const openFunction = async (driver: Page, name: string) => {
  await press(driver, 'Mở chức năng tài xế');
  await press(driver, name);
};

/** The driver looks at their home, and may get offers. */
async function startOnline(driver: Page, service: LocalService, autoAcceptEnabled = false) {
  await startSignedIn(driver, service, 'driver', DRIVER);
  const token = (await driver.evaluate(() => localStorage.auth_token)) as string;
  const wish = { isOnline: true, lat: 10.7725, lng: 106.698, resumeAfterDisconnect: false };
  await service.call('PATCH', '/drivers/me/online', wish, token);
  await service.call('PATCH', '/drivers/me/auto-accept', { autoAcceptEnabled }, token);
  await driver.goto('/');
  await expect(driver.getByRole('switch', { name: /hoạt động/i })).toBeChecked({ timeout: 20_000 });
  // A test machine has time for nothing else while the map is made.
  await expect(driver.getByText('Đang tải bản đồ…')).toHaveCount(0, { timeout: 30_000 });
}

/** Customers of the driver book. Answers the ride of the first one. */
async function book(service: LocalService, booking: { books?: 'now' | 'later'; times?: number } = {}) {
  const booked = await service.call('POST', '/__local/customers', { driver: DRIVER, ...booking });
  return (booked as { rideId: string }[])[0].rideId;
}

const offerComes = (driver: Page) => says(driver, /^Còn \d+ giây để nhận$/, 14_000);

/** The driver's ride goes on. */
async function drive(service: LocalService, rideId: string, ...steps: string[]) {
  for (const step of steps) await service.play('rides', rideId, { as: 'driver', step });
}
async function takeMoney(driver: Page) {
  for (const step of ['Tiếp tục', 'Hoàn thành', 'Xong']) await press(driver, step);
}

test.setTimeout(120_000);

test('an offer comes up over a menu, a keyboard and a dialog, and lets the driver go back there', async ({
  driver,
  service,
}) => {
  await startOnline(driver, service);
  const skipOffer = async () => {
    await book(service);
    await offerComes(driver);
    await press(driver, 'Bỏ qua');
    await expect(button(driver, 'Bỏ qua')).toHaveCount(0);
  };

  await press(driver, 'Mở menu tài xế');
  await skipOffer();
  await press(driver, 'Đóng menu');

  await openFunction(driver, 'Điều hướng');
  const search = driver.getByPlaceholder('Nhập địa chỉ muốn đến');
  await expect(search).toBeFocused();
  await search.fill('nha tho');
  await skipOffer();
  await expect(search).toHaveValue('nha tho');
  await expect(search).not.toBeFocused();
  await press(driver, 'Quay lại');

  await press(driver, 'Dịch vụ');
  await service.answer('PATCH', '/drivers/me/auto-accept', { status: 409, body: { error: 'Chưa đổi được.' } });
  await driver.getByRole('switch', { name: 'Tự nhận chuyến' }).click();
  await expect(dialog(driver)).toContainText('Chưa đổi được.');
  await skipOffer();
  await expect(dialog(driver)).toHaveCount(0);
  await expect(driver.getByRole('switch', { name: 'Tự nhận chuyến' })).not.toBeChecked();
});

test('three offers at once come one after the other; a next ride is offered during the trip, and follows it', async ({
  driver,
  service,
}) => {
  await startOnline(driver, service);
  await book(service, { times: 3 });
  for (const skipped of [1, 2]) {
    await offerComes(driver);
    await press(driver, 'Bỏ qua');
    await expect.poll(() => service.requests({ path: '/rides/*/skip' })).toHaveLength(skipped);
  }
  await press(driver, 'Nhận chuyến');
  await says(driver, 'Đến đón khách');
  const token = (await driver.evaluate(() => localStorage.auth_token)) as string;
  const rides = (await service.call('GET', '/rides/', undefined, token)) as Ride[];
  const first = rides.find(({ status }) => status === 'ACCEPTED')?.id ?? '';
  await drive(service, first, 'arrive', 'start');
  await says(driver, 'Đang chở khách');

  const sos = await button(driver, 'SOS gọi khẩn cấp').boundingBox();
  const next = await book(service);
  await button(driver, 'Nhận chuyến nối').waitFor();
  await driver.touchscreen.tap((sos?.x ?? 0) + 20, (sos?.y ?? 0) + 20); // in the moment in which an offer takes no touch
  await expect(dialog(driver)).toContainText('Gọi 113');
  await press(driver, 'Đóng');
  await press(driver, 'Nhận chuyến nối');
  await says(driver, 'Đã giữ chuyến nối.');
  await says(driver, 'Đang chở khách');
  await drive(service, first, 'dropoff');
  await takeMoney(driver);
  await says(driver, 'Đến đón khách');
  await drive(service, next, 'arrive', 'start', 'dropoff');
  await takeMoney(driver);
  await expect(home(driver)).toBeVisible();
});

test('an offer that is taken, withdrawn or runs out leaves the screen', async ({ driver, service }) => {
  await startOnline(driver, service);
  const taken = await book(service);
  await offerComes(driver);
  await service.play('rides', taken, { as: 'driver', step: 'accept' });
  await expect(home(driver)).toBeVisible();

  const withdrawn = await book(service);
  await offerComes(driver);
  await service.play('rides', withdrawn, { as: 'operator', step: 'cancel' });
  await says(driver, 'Chuyến đã được huỷ.');
  await expect(home(driver)).toBeVisible();

  await book(service);
  await offerComes(driver);
  await says(driver, 'Yêu cầu chuyến đã hết hạn.', 20_000);
  await expect(home(driver)).toBeVisible();
});

test('a ride that the service accepts for the driver goes on by itself', async ({ driver, service }) => {
  await startOnline(driver, service, true);
  await book(service);
  await expect(button(driver, 'Vuốt tới điểm đón')).toBeVisible({ timeout: 28_000 });
});

test('an invitation opens by itself once; the driver comes back to it, holds the ride and gives it back', async ({
  driver,
  service,
}) => {
  await startOnline(driver, service);
  await book(service, { books: 'later' });
  await expect(button(driver, 'Nhận lịch')).toBeVisible({ timeout: 14_000 });
  await press(driver, 'Về trang chủ');
  const after = (await service.requests()).at(-1)?.seq;
  const polls = () => service.requests({ path: '/drivers/me/offers', after });
  await expect.poll(async () => (await polls()).length, { timeout: 20_000 }).toBeGreaterThan(1);
  await press(driver, 'Mở menu tài xế'); // no page has come in its way

  await press(driver, 'Khách của tôi');
  await button(driver, /^Xem lịch của/).click();
  await press(driver, 'Nhận lịch');
  await says(driver, 'Lịch đã nhận');
  await button(driver, 'Thu gọn').click({ position: { x: 20, y: 20 } }); // thumbs miss the bar itself
  await button(driver, 'Mở rộng').click({ position: { x: 20, y: 4 } });
  await says(driver, /^Phương thức:/);
  await press(driver, 'Huỷ chuyến');
  await expect(dialog(driver)).toContainText('Bạn muốn huỷ lịch này?');
  await press(driver, 'Huỷ lịch');
  await expect(button(driver, 'Huỷ chuyến')).toHaveCount(0);
});

test('the screen stays awake during the ride, also after a look at another app, and goes dark after it', async ({
  driver,
  service,
}) => {
  await driver.addInitScript(() => {
    const held = new Set<object>();
    const request = async () => {
      const lock = { release: async () => void held.delete(lock) };
      held.add(lock);
      return lock;
    };
    Object.defineProperty(navigator, 'wakeLock', { value: { request, held } });
  });
  const holds = () => driver.evaluate(() => (navigator.wakeLock as unknown as { held: Set<object> }).held.size);

  await startOnline(driver, service);
  expect(await holds()).toBe(0);
  const rideId = await book(service);
  await service.play('rides', rideId, { as: 'driver', step: 'accept', phone: DRIVER });
  await expect.poll(holds, { timeout: 20_000 }).toBe(1);
  await appIs(driver, 'background');
  await expect.poll(holds).toBe(0);
  await appIs(driver, 'active');
  await expect.poll(holds).toBe(1);
  await service.play('rides', rideId, { as: 'rider', step: 'cancel' });
  await expect.poll(holds).toBe(0);
});
