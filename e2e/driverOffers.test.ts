// Offers of rides. They last for seconds, and arrive while the driver does something else.
import type { Page } from '@playwright/test';
import type { Ride } from '@/rides/record/ride';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { appIs, button, DRIVER, dialog, press, says } from './phone.ts';

/**
 * The menu button stands for the home: when it is visible, no offer or ride covers the page.
 */
const home = (driver: Page) => button(driver, 'Mở menu tài xế');
const openFunction = async (driver: Page, name: string) => {
  await press(driver, 'Mở chức năng tài xế');
  await press(driver, name);
};

/** Opens the home of a driver who is online. */
async function startOnline(driver: Page, service: LocalService, autoAcceptEnabled = false) {
  await startSignedIn(driver, service, 'driver', DRIVER);
  // The token is in the page's storage after signing in, so this cannot come earlier.
  const token = (await driver.evaluate(() => localStorage.auth_token)) as string;
  const wish = { isOnline: true, lat: 10.7725, lng: 106.698, resumeAfterDisconnect: false };
  // Online state and automatic acceptance are set through the service before the page opens, so
  // the app starts with both. Acceptance is off by default; otherwise an offer would be taken
  // before a test could react to it.
  await service.call('PATCH', '/drivers/me/online', wish, token);
  await service.call('PATCH', '/drivers/me/auto-accept', { autoAcceptEnabled }, token);
  await driver.goto('/');
  await expect(driver.getByRole('switch', { name: /hoạt động/i })).toBeChecked({ timeout: 20_000 });
  // A test machine is too busy for anything else until the map has been drawn.
  await expect(driver.getByText('Đang tải bản đồ…')).toHaveCount(0, { timeout: 30_000 });
}

/** Customers of the driver book rides. Returns the id of the first. */
async function book(service: LocalService, booking: { books?: 'now' | 'later'; times?: number } = {}) {
  const booked = await service.call('POST', '/__local/customers', { driver: DRIVER, ...booking });
  // With times: 3 there are three rides, but only the first id comes back. A test that needs
  // another one has to look it up.
  return (booked as { rideId: string }[])[0].rideId;
}

/**
 * Accepts any number of seconds, because the countdown is already running when the text is found.
 */
const offerComes = (driver: Page) => says(driver, /^Còn \d+ giây để nhận$/, 14_000);

/** Takes the next steps of the driver's ride. */
async function drive(service: LocalService, rideId: string, ...steps: string[]) {
  // One after the other, because a ride must arrive before it starts, and start before the
  // drop-off.
  for (const step of steps) await service.play('rides', rideId, { as: 'driver', step });
}
async function takeMoney(driver: Page) {
  for (const step of ['Tiếp tục', 'Hoàn thành', 'Xong']) await press(driver, step);
}

// Applies to every test of this file: they wait for the map, for offers and for expiry.
test.setTimeout(120_000);

test('an offer opens above a menu, a search and a dialog, and the driver gets back to the page below', async ({
  driver,
  service,
}) => {
  await startOnline(driver, service);
  // Books a ride, waits for its offer and skips it. It returns only when the offer is gone, so
  // that the next press reaches the page below.
  const skipOffer = async () => {
    await book(service);
    await offerComes(driver);
    await press(driver, 'Bỏ qua');
    await expect(button(driver, 'Bỏ qua')).toHaveCount(0);
  };

  await press(driver, 'Mở menu tài xế');
  await skipOffer();
  // Works only if the menu is still open under the closed offer.
  await press(driver, 'Đóng menu');

  await openFunction(driver, 'Điều hướng');
  const search = driver.getByPlaceholder('Nhập địa chỉ muốn đến');
  await expect(search).toBeFocused();
  await search.fill('nha tho');
  await skipOffer();
  // The search page must survive the offer with its text, but without the focus that it had
  // before.
  await expect(search).toHaveValue('nha tho');
  await expect(search).not.toBeFocused();
  await press(driver, 'Quay lại');

  await press(driver, 'Dịch vụ');
  // Makes the next change of the setting fail, which is how the test gets an error dialog to put
  // an offer above.
  await service.answer('PATCH', '/drivers/me/auto-accept', { status: 409, body: { error: 'Chưa đổi được.' } });
  await driver.getByRole('switch', { name: 'Tự nhận chuyến' }).click();
  await expect(dialog(driver)).toContainText('Chưa đổi được.');
  await skipOffer();
  // Unlike the menu and the search, the dialog is gone after the offer. The switch must show the
  // real state, off, since the change was refused.
  await expect(dialog(driver)).toHaveCount(0);
  await expect(driver.getByRole('switch', { name: 'Tự nhận chuyến' })).not.toBeChecked();
});

test('three offers at once open one after the other; a relay offer is accepted during the trip, and its ride is next', async ({
  driver,
  service,
}) => {
  await startOnline(driver, service);
  await book(service, { times: 3 });
  for (const skipped of [1, 2]) {
    await offerComes(driver);
    await press(driver, 'Bỏ qua');
    // Waits until the service has received this skip, one after the first round and two after the
    // second. The third offer is the one accepted.
    await expect.poll(() => service.requests({ path: '/rides/*/skip' })).toHaveLength(skipped);
  }
  await press(driver, 'Nhận chuyến');
  await says(driver, 'Đến đón khách');
  const token = (await driver.evaluate(() => localStorage.auth_token)) as string;
  const rides = (await service.call('GET', '/rides/', undefined, token)) as Ride[];
  // The accepted ride was the third offer to open, so the id from booking cannot be relied on; the
  // ride is found by its status instead.
  const first = rides.find(({ status }) => status === 'ACCEPTED')?.id ?? '';
  await drive(service, first, 'arrive', 'start');
  await says(driver, 'Đang chở khách');

  // Measured while the button is still free, because the relay offer will cover it.
  const sos = await button(driver, 'SOS gọi khẩn cấp').boundingBox();
  const next = await book(service);
  await button(driver, 'Nhận chuyến nối').waitFor();
  // An offer ignores taps when it has just opened, so this one reaches the SOS button below.
  await driver.touchscreen.tap((sos?.x ?? 0) + 20, (sos?.y ?? 0) + 20);
  await expect(dialog(driver)).toContainText('Gọi 113');
  await press(driver, 'Đóng');
  await press(driver, 'Nhận chuyến nối');
  await says(driver, 'Đã giữ chuyến nối.');
  // Accepting the relay offer must not end the trip that is running; its ride has to wait.
  await says(driver, 'Đang chở khách');
  await drive(service, first, 'dropoff');
  await takeMoney(driver);
  // The relay ride takes over by itself once the first is paid, so nothing is pressed to open it.
  await says(driver, 'Đến đón khách');
  await drive(service, next, 'arrive', 'start', 'dropoff');
  await takeMoney(driver);
  await expect(home(driver)).toBeVisible();
});

test('an offer closes if another driver accepts it, if it is cancelled, and if it expires', async ({
  driver,
  service,
}) => {
  await startOnline(driver, service);
  const taken = await book(service);
  await offerComes(driver);
  // No phone is given, unlike in the last test, where the accepting driver is this one. Here
  // somebody else gets the ride, and the offer must close without a tap.
  await service.play('rides', taken, { as: 'driver', step: 'accept' });
  await expect(home(driver)).toBeVisible();

  const withdrawn = await book(service);
  await offerComes(driver);
  await service.play('rides', withdrawn, { as: 'operator', step: 'cancel' });
  await says(driver, 'Chuyến đã được huỷ.');
  await expect(home(driver)).toBeVisible();

  await book(service);
  await offerComes(driver);
  // Nothing is pressed, so the wait has to outlast the countdown.
  await says(driver, 'Yêu cầu chuyến đã hết hạn.', 20_000);
  await expect(home(driver)).toBeVisible();
});

test('the page of an offer shows the ride when the service has accepted it for the driver', async ({
  driver,
  service,
}) => {
  // Automatic acceptance is on, so "Nhận chuyến" is never pressed: the ride's page must follow
  // from the service's decision alone.
  await startOnline(driver, service, true);
  await book(service);
  await expect(button(driver, 'Vuốt tới điểm đón')).toBeVisible({ timeout: 28_000 });
});

test('an invitation opens by itself once; the driver opens it again, accepts the reservation and cancels it', async ({
  driver,
  service,
}) => {
  await startOnline(driver, service);
  await book(service, { books: 'later' });
  await expect(button(driver, 'Nhận lịch')).toBeVisible({ timeout: 14_000 });
  await press(driver, 'Về trang chủ');
  // Remembers the latest request, so that only polls made after the return home are counted.
  const after = (await service.requests()).at(-1)?.seq;
  const polls = () => service.requests({ path: '/drivers/me/offers', after });
  // At least two more polls must pass. Checking at once would prove nothing, as the app would not
  // yet have had a chance to open the invitation again.
  await expect.poll(async () => (await polls()).length, { timeout: 20_000 }).toBeGreaterThan(1);
  await press(driver, 'Mở menu tài xế'); // the invitation has not opened again

  await press(driver, 'Khách của tôi');
  await button(driver, /^Xem lịch của/).click();
  await press(driver, 'Nhận lịch');
  await says(driver, 'Lịch đã nhận');
  await button(driver, 'Thu gọn').click({ position: { x: 20, y: 20 } }); // beside the bar, where thumbs often tap
  await button(driver, 'Mở rộng').click({ position: { x: 20, y: 4 } });
  await says(driver, /^Phương thức:/);
  // Opens a question only; the reservation is cancelled by "Huỷ lịch" in the dialog.
  await press(driver, 'Huỷ chuyến');
  await expect(dialog(driver)).toContainText('Bạn muốn huỷ lịch này?');
  await press(driver, 'Huỷ lịch');
  await expect(button(driver, 'Huỷ chuyến')).toHaveCount(0);
});

test('the screen stays on during the ride, even after a switch to another app, and can turn off after it', async ({
  driver,
  service,
}) => {
  await driver.addInitScript(() => {
    const held = new Set<object>();
    const request = async () => {
      // Each lock removes itself from the set on release. Nothing else does, so the count falls
      // only when the app lets go of a lock.
      const lock = { release: async () => void held.delete(lock) };
      held.add(lock);
      return lock;
    };
    // The property is read-only in browsers, so a plain assignment would not replace it.
    Object.defineProperty(navigator, 'wakeLock', { value: { request, held } });
  });
  const holds = () => driver.evaluate(() => (navigator.wakeLock as unknown as { held: Set<object> }).held.size);

  await startOnline(driver, service);
  // Being online without a ride must not keep the screen on.
  expect(await holds()).toBe(0);
  const rideId = await book(service);
  // The phone names this driver as the one who accepts, so the ride becomes theirs without a tap
  // in the app.
  await service.play('rides', rideId, { as: 'driver', step: 'accept', phone: DRIVER });
  await expect.poll(holds, { timeout: 20_000 }).toBe(1);
  await appIs(driver, 'background');
  await expect.poll(holds).toBe(0);
  await appIs(driver, 'active');
  // A released lock cannot be used again, so the app must request a new one on its return. Exactly
  // one may be held: a second would be left over after the ride and keep the screen on.
  await expect.poll(holds).toBe(1);
  await service.play('rides', rideId, { as: 'rider', step: 'cancel' });
  await expect.poll(holds).toBe(0);
});
