// Booking a ride, although answers get lost and the rider leaves the page.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { appIs, button, DRIVER, press, RIDER, says } from './phone.ts';
import { bookButton, bookRide, openBookingForm, openRide } from './rides.ts';
import { home } from './signIn.ts';

const searching = (rider: Page) => rider.getByText('Đang tìm tài xế', { exact: true });

const BACK_TO_PLACES = 'Về chỉnh điểm đi và điểm đến';
/** The back button of an Android phone. */
const pressBackButton = (rider: Page) => rider.evaluate(() => void window.testDevice.send('hardwareBack'));

/** The rides that are searching for a driver. */
async function searches(service: LocalService) {
  const state = (await service.call('GET', '/__local/state')) as {
    rides: { rides: Record<string, { id: string; status: string }> };
  };
  return Object.values(state.rides.rides).filter(({ status }) => status === 'SEARCHING');
}

test('the rider chooses a car, books it, stops the search and starts it again', async ({ rider, service }) => {
  await openBookingForm(rider, service);
  await rider.getByRole('radio', { name: 'Xăng 4 khách' }).click();
  await expect(bookButton(rider)).toHaveText(/^Đặt xe · [\d.]+/);
  await bookButton(rider).click();
  await expect(searching(rider)).toBeVisible();
  expect(await service.requests({ path: '/rides/estimate-multi' })).toHaveLength(1); // the picker's request was enough

  await press(rider, 'Huỷ tìm');
  await rider.getByRole('alertdialog').getByRole('button', { name: 'Huỷ tìm' }).click();
  await expect(rider.getByRole('radio', { name: 'Xăng 4 khách' })).toBeChecked();
  await expect(bookButton(rider)).toHaveText(/^Tìm lại/);
  await bookButton(rider).click();
  await expect(searching(rider)).toBeVisible();
  expect(await searches(service)).toHaveLength(1);
});

test('one press books one ride, although the answer never arrives and the rider switches to another app', async ({
  rider,
  service,
}) => {
  await openBookingForm(rider, service);
  await service.answer('POST', '/rides/', { delayMs: 60_000 });
  await bookButton(rider).click();
  await expect.poll(() => service.requests({ path: '/rides/' }).then((all) => all.length)).toBeGreaterThan(0);
  await appIs(rider, 'background');
  await appIs(rider, 'active');
  await expect(searching(rider)).toBeVisible({ timeout: 10_000 });
  expect(await searches(service)).toHaveLength(1);
});

test('one press books one ride, although the rider goes back before the answer arrives', async ({ rider, service }) => {
  await openBookingForm(rider, service);
  await service.answer('POST', '/rides/', { delayMs: 60_000 });
  await bookButton(rider).click();
  await rider.goBack();
  await expect(bookButton(rider)).toBeHidden();
  await expect(searching(rider)).toBeVisible({ timeout: 10_000 });
  expect(await searches(service)).toHaveLength(1);
});

test('the outcome of a booking is unknown: the rider sees the ride as soon as a driver has accepted it', async ({
  rider,
  service,
}) => {
  await openBookingForm(rider, service);
  await service.answer('POST', '/rides/', { status: 502, cut: 'after' });
  await service.answer('GET', '/rides/create-result', { status: 503, times: 50 });
  await bookButton(rider).click();
  await expect.poll(() => searches(service)).toHaveLength(1);
  const [ride] = await searches(service);
  await service.play('rides', ride.id, { as: 'driver', step: 'accept', phone: DRIVER });
  await expect(bookButton(rider)).toBeHidden({ timeout: 8_000 });
  await says(rider, 'Tài xế đang đến');
});

test('after each way back from the prices, the choices stay, and the next step back leads to the home', async ({
  rider,
  service,
}) => {
  await openBookingForm(rider, service);
  const lowInTheList = rider.getByRole('radio', { name: 'Điện 4 khách' });
  await lowInTheList.click();
  await press(rider, 'Đặt trước');
  await press(rider, 'Xác nhận');

  for (const goBack of [() => press(rider, BACK_TO_PLACES), () => pressBackButton(rider), () => rider.goBack()]) {
    await goBack();
    await press(rider, 'Chọn trên bản đồ');
    await press(rider, 'Xác nhận điểm đón');
    await expect(lowInTheList).toBeChecked();
    await expect(lowInTheList).toBeInViewport({ ratio: 0.9 });
    await expect(button(rider, /^Đặt trước, đón lúc/)).toBeVisible();
  }
  await press(rider, BACK_TO_PLACES);
  await press(rider, 'Quay lại');
  await expect(home(rider)).toBeVisible();
});

test('after a cancelled search, changing an address leads back to the prices, and going back leads to the home', async ({
  rider,
  service,
}) => {
  await startSignedIn(rider, service, 'rider', RIDER);
  await bookRide(rider, service);
  await openRide(rider);
  await press(rider, 'Huỷ tìm');
  await rider.getByRole('alertdialog').getByRole('button', { name: 'Huỷ tìm' }).click();

  await press(rider, /^Sửa Điểm đến/);
  await press(rider, '‹ Sửa điểm đến');
  await press(rider, 'Quay lại');
  await expect(bookButton(rider)).toBeVisible();

  await press(rider, BACK_TO_PLACES);
  await press(rider, 'Chọn trên bản đồ');
  await press(rider, 'Xác nhận điểm đến');
  await expect(bookButton(rider)).toHaveText(/^Đặt xe · [\d.]+/);
  await pressBackButton(rider);
  await press(rider, 'Quay lại');
  await expect(home(rider)).toBeVisible();
});

test('the server’s list of vehicles replaces the built-in one, and is scrolled to the chosen vehicle', async ({
  rider,
  service,
}) => {
  // Longer than the built-in list needs to appear.
  await service.answer('GET', '/platform/service-offerings', { delayMs: 6_000 });
  await rider.addInitScript(() => {
    const withoutAnchoring = new CSSStyleSheet(); // phones do not adjust the scroll position, browsers do
    withoutAnchoring.replaceSync('* { overflow-anchor: none !important; }');
    document.adoptedStyleSheets.push(withoutAnchoring);
  });
  await openBookingForm(rider, service);
  await expect(rider.getByRole('radio', { checked: true })).toBeInViewport({ ratio: 0.9 });
});

test('an open dialog of the booking and its entries stay when the phone is rotated', async ({ rider, service }) => {
  await openBookingForm(rider, service);
  await rider.getByRole('radio', { name: 'Xăng 4 khách' }).click();
  await press(rider, /^Số người/);
  await press(rider, 'Tăng số hành khách');
  const name = rider.getByLabel('Họ và tên');
  await name.fill('Nguyễn Thị Hồng Ánh');
  for (const [width, height] of [
    [915, 412],
    [412, 915],
  ]) {
    await rider.setViewportSize({ width, height });
    await expect(name).toBeFocused();
    await expect(name).toHaveValue('Nguyễn Thị Hồng Ánh');
  }
  await rider.setViewportSize({ width: 915, height: 200 }); // what the keyboard leaves free on a rotated phone
  await name.scrollIntoViewIfNeeded();
  await expect(name).toBeInViewport({ ratio: 0.9 });
  await expect(name).toBeFocused();
  await rider.setViewportSize({ width: 412, height: 915 });
  await press(rider, 'Xong');
  await expect(button(rider, 'Số người, 2 khách')).toBeVisible();
  await expect(rider.getByRole('radio', { name: 'Xăng 4 khách' })).toBeInViewport({ ratio: 0.9 });
});

test('the chosen vehicle stays visible when the list changes, unless the rider has scrolled away from it', async ({
  rider,
  service,
}) => {
  await openBookingForm(rider, service);
  const last = rider.getByRole('radio', { name: 'Điện 6 khách' });
  await last.click();
  for (const [width, height] of [
    [412, 640],
    [740, 360],
    [360, 740],
  ]) {
    await rider.setViewportSize({ width, height });
    await expect(last).toBeInViewport({ ratio: 0.9 });
  }
  await last.hover();
  await rider.mouse.wheel(0, -1_000);
  const first = rider.getByRole('radio', { name: 'Xe máy', exact: true });
  await expect(first).toBeInViewport({ ratio: 0.9 });
  await rider.setViewportSize({ width: 360, height: 640 });
  // Time enough for the list to scroll, which it must not do.
  await rider.evaluate(() => new Promise((resolve) => setTimeout(resolve, 300)));
  await expect(first).toBeInViewport({ ratio: 0.9 });
});
