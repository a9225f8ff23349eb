// A rider books a parcel, although answers get lost: it is booked once, and the form keeps its entries.
import type { Page } from '@playwright/test';
import { callAs } from './deliveries.ts';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, closeDialog, press, RIDER, says } from './phone.ts';
import { phoneField } from './signIn.ts';

const BOOK = '/deliveries';
const MAP_LIMIT_MS = 20_000;

const field = (rider: Page, name: string | RegExp) => rider.getByRole('textbox', { name });

async function openBooking(rider: Page, service: LocalService) {
  await startSignedIn(rider, service, 'rider', RIDER);
  await rider.goto('/');
  await rider.getByRole('button', { name: 'Giao hàng ›' }).click();
  await press(rider, 'Đặt giao hàng');
}

async function chooseAddress(rider: Page, name: string, words: string, adjust = async () => {}) {
  await press(rider, new RegExp(`^${name}: `));
  await field(rider, 'Tìm địa chỉ').fill(words);
  await press(rider, new RegExp(`^${words}`));
  await adjust();
  await press(rider, 'Xác nhận địa chỉ');
  await expect(button(rider, 'Xác nhận địa chỉ')).toHaveCount(0);
}

async function seePrice(rider: Page) {
  await chooseAddress(rider, 'Địa chỉ lấy hàng', 'Nhà thờ Đức Bà');
  await chooseAddress(rider, 'Địa chỉ giao hàng', 'Landmark 81');
  await field(rider, /^Trọng lượng/).fill('1,5');
  await press(rider, 'Xem cước giao hàng');
}

async function enterRecipient(rider: Page) {
  await field(rider, 'Tên người nhận').fill('Trần Thu Hà');
  await field(rider, 'SĐT người nhận').fill('+84 987 654 321');
  await field(rider, 'Mô tả hàng').fill('Hộp bánh trung thu');
}

async function book(rider: Page) {
  await press(rider, 'Xác nhận đặt giao hàng');
  await press(rider, 'Đặt giao hàng');
}

/** Checks that the order's page is open and that all requests had the same key, so that they made one order. */
async function expectOneParcel(rider: Page, service: LocalService) {
  await says(rider, 'Đang tìm tài xế');
  const keys = (await bookings(service)).map(({ headers }) => headers['idempotency-key']);
  expect(new Set(keys).size).toBe(1);
}

const bookings = (service: LocalService) => service.requests({ method: 'POST', path: BOOK });

test('a parcel within four hours with cash on delivery, whose pin is moved on the map', async ({ rider, service }) => {
  await openBooking(rider, service);
  await press(rider, 'Xem cước giao hàng');
  await closeDialog(rider);
  await says(rider, 'Chọn địa chỉ lấy hàng.');
  await chooseAddress(rider, 'Địa chỉ lấy hàng', 'Nhà thờ Đức Bà');
  await chooseAddress(rider, 'Địa chỉ giao hàng', 'Landmark 81', async () => {
    await says(rider, 'Kéo bản đồ để chỉnh vị trí ghim.', MAP_LIMIT_MS);
    await rider.mouse.move(250, 250);
    await rider.mouse.down();
    await rider.mouse.move(180, 350, { steps: 8 });
    await rider.waitForTimeout(200); // so that the map stops at once
    await rider.mouse.up();
  });
  await expect(button(rider, /^Địa chỉ giao hàng: \d+ Tân Cảng/)).toBeVisible();

  await field(rider, /^Trọng lượng/).fill('1,5');
  await press(rider, 'Trong 4 giờ');
  await rider.getByRole('switch', { name: 'Ứng tiền COD' }).click();
  await field(rider, /^Tiền hàng cần thu hộ/).click();
  await rider.waitForTimeout(300); // the tap selects the amount
  await rider.keyboard.type('500000');
  await press(rider, 'Người nhận trả cước khi giao');
  await press(rider, 'Xem cước giao hàng');
  await says(rider, /^Gồm tiền hàng 500\.000/);
  await enterRecipient(rider);
  await book(rider);
  await expectOneParcel(rider, service);
});

for (const cut of ['before', 'after'] as const) {
  test(`the connection breaks ${cut} the booking is carried out: the rider gets one parcel`, async ({
    rider,
    service,
  }) => {
    await openBooking(rider, service);
    await seePrice(rider);
    await enterRecipient(rider);
    await service.answer('POST', BOOK, { cut });
    await service.answer('GET', `${BOOK}/create-result`, { status: 404 });
    await book(rider);
    if (cut === 'before') {
      await says(rider, 'Chưa xác nhận được kết quả đặt đơn. Thử lại để tra đúng đơn.', 20_000);
      await book(rider);
    }
    await expectOneParcel(rider, service);
  });
}

test('a rider corrects the number after a booking without an answer: the app shows the first parcel, and the form keeps the new number', async ({
  rider,
  service,
}) => {
  await openBooking(rider, service);
  await seePrice(rider);
  await enterRecipient(rider);
  await service.answer('POST', BOOK, { cut: 'after' });
  await service.answer('GET', `${BOOK}/create-result`, { status: 404 });
  await service.answer('GET', `${BOOK}/open`, { status: 500, times: 20 });
  await book(rider);
  await says(rider, 'Chưa xác nhận được kết quả đặt đơn. Thử lại để tra đúng đơn.', 20_000);
  await field(rider, 'SĐT người nhận').fill('0911111111');
  await book(rider);
  await says(rider, /^Đơn đặt trước đó đã được ghi nhận, chưa có những gì bạn vừa sửa/);
  await closeDialog(rider);
  await service.forgetAnswers();
  await expectOneParcel(rider, service);

  const { id } = await callAs(rider, service, 'GET', '/deliveries/open');
  await service.play('deliveries', id, { as: 'operator', step: 'cancel' });
  await says(rider, 'Đã hủy đơn');
  await press(rider, 'Quay lại');
  await press(rider, 'Đặt giao hàng');
  await press(rider, 'Xem cước giao hàng');
  await expect(field(rider, 'SĐT người nhận')).toHaveValue('0911111111');
});

test('the rider leaves before the answer arrives: the parcel is booked, and the next form is empty', async ({
  rider,
  service,
}) => {
  await openBooking(rider, service);
  await seePrice(rider);
  await enterRecipient(rider);
  await service.answer('POST', BOOK, { delayMs: 3_000 });
  await book(rider);
  await press(rider, 'Quay lại');
  await expectOneParcel(rider, service);
  await rider.waitForTimeout(3_000); // until the answer has come

  const { id } = await callAs(rider, service, 'GET', '/deliveries/open');
  await service.play('deliveries', id, { as: 'operator', step: 'cancel' });
  await press(rider, 'Đặt giao hàng');
  await expect(button(rider, 'Địa chỉ lấy hàng: Tìm địa chỉ / chọn trên bản đồ')).toBeVisible();
  expect(await bookings(service)).toHaveLength(1);
});

test('if the fee has changed or the level is paused, the form says so and keeps its entries', async ({
  rider,
  service,
}) => {
  await openBooking(rider, service);
  const cheap = { feeVnd: 1_000, distanceKm: 4, durationMin: 12, serviceLevel: 'INSTANT', batchEligible: false };
  await service.answer('POST', `${BOOK}/estimate`, { status: 200, body: { ...cheap, pickupWithinMin: 20, cod: null } });
  await seePrice(rider);
  await enterRecipient(rider);
  await book(rider);
  await says(rider, 'Cước giao hàng đã thay đổi. Vui lòng xem lại cước.');
  await closeDialog(rider);

  await press(rider, 'Xem cước giao hàng');
  await service.changeSettings({ deliveryCapabilities: { available: false } });
  await book(rider);
  await says(rider, 'Mức giao hàng này đang tạm ngưng nhận đơn.');
  await service.changeSettings({ deliveryCapabilities: { available: true } });
  await book(rider);
  await says(rider, 'Đang tìm tài xế');
});

test('a rider without a phone number enters one, and the form keeps its entries', async ({ rider, service }) => {
  await rider.addInitScript(() => {
    const profile = JSON.parse(localStorage.getItem('auth_profile') ?? 'null');
    if (profile) localStorage.setItem('auth_profile', JSON.stringify({ ...profile, phone: '' }));
  });
  await openBooking(rider, service);
  await service.changeAccount('rider', RIDER, { phone: '' });
  await seePrice(rider);
  await field(rider, 'SĐT người gửi').fill('0912345678');
  await enterRecipient(rider);
  await book(rider);
  await phoneField(rider).fill('+84 912 345 678');
  await press(rider, 'Lưu');
  await press(rider, 'Quay lại');
  await says(rider, 'Chưa đặt giao hàng. Xác nhận lại để tiếp tục.');
  await book(rider);
  await expectOneParcel(rider, service);
});
