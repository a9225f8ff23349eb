// Users change their phone number and e-mail address, although answers get lost and the app is closed.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { CODE, closeDialog, DRIVER, dialog, FIVE_MINUTES, letPass, press, RIDER, says } from './phone.ts';
import { bookButton, openBookingForm } from './rides.ts';
import { codeField, openAccount, phoneField } from './signIn.ts';

const NEW_PHONE = '0912345678';
const PROOF = 'service/pictures/meeting-point.jpg';
const RIDER_CHANGE = '/me/rider-phone-change';

const TAKEN = { code: 'EMAIL_ALREADY_REGISTERED', error: 'Email này đã được dùng cho tài khoản khác.' };

/** A row of the page. Its name also contains the value. */
const row = (label: string) => new RegExp(`^${label}: `);
const savedPhone = (phone: Page) => phone.evaluate(() => JSON.parse(localStorage.auth_profile).phone);

async function openContact(rider: Page, service: LocalService, contact: 'Số điện thoại' | 'Gmail') {
  await startSignedIn(rider, service, 'rider', RIDER);
  await startApp(rider, contact);
}

/** Opens the app and, on the page of the account, the row `contact`. */
async function startApp(rider: Page, contact: string) {
  await rider.goto('/');
  await openAccount(rider);
  await press(rider, 'Thông tin cá nhân');
  await press(rider, row(contact));
}

async function enterNewPhone(phone: Page, number = NEW_PHONE) {
  await expect(phoneField(phone)).toHaveValue(/^9/); // the current number
  await phoneField(phone).fill(number);
  const picker = phone.waitForEvent('filechooser');
  await press(phone, 'Chọn ảnh');
  await (await picker).setFiles(PROOF);
  await expect(phone.getByRole('button', { name: 'Xóa Thông tin thuê bao · Thông tin thuê bao' })).toBeVisible();
}

test('a rider’s new number is rejected, then approved, and its first code gets lost: the app and the next sign-in have the number', async ({
  rider,
  service,
}) => {
  await rider.clock.install();
  await service.changeSettings({ phoneChangeReview: { on: true } });
  await openContact(rider, service, 'Số điện thoại');
  await enterNewPhone(rider, '+84 912 345 678');
  await press(rider, 'Gửi duyệt');
  await says(rider, 'Đang chờ duyệt');

  const openChange = async () => {
    const token = await rider.evaluate(() => localStorage.auth_token);
    return (await service.call('GET', RIDER_CHANGE, undefined, token)) as { requestId: string };
  };
  const reject = async () =>
    service.play('phone-changes', (await openChange()).requestId, {
      as: 'operator',
      step: 'reject',
      reason: 'Ảnh mờ.',
    });
  await reject();
  await rider.clock.fastForward(5_000);
  await says(rider, 'Ảnh mờ.');
  await press(rider, 'Huỷ bỏ'); // closes the rejected request
  await press(rider, row('Số điện thoại'));
  await expect(phoneField(rider)).toHaveValue(RIDER.slice(1));

  await letPass(FIVE_MINUTES, rider, service);
  await enterNewPhone(rider);
  await press(rider, 'Gửi duyệt');
  await says(rider, 'Đang chờ duyệt');
  await service.play('phone-changes', (await openChange()).requestId, { as: 'operator', step: 'approve' });
  await says(rider, /^Mã hết hạn sau [45]:/);
  await letPass(FIVE_MINUTES, rider, service); // the text message did not arrive
  await press(rider, 'Gửi duyệt');
  await codeField(rider).fill('000000');
  await expect(dialog(rider)).toContainText('Mã xác minh không đúng.');
  await closeDialog(rider);
  await codeField(rider).fill(CODE);
  await expect.poll(() => savedPhone(rider), { timeout: 30_000 }).toBe(NEW_PHONE);

  // The socket of the new session connects, and the sign-in remembers the new number.
  await expect(async () => {
    await service.emit('rider', NEW_PHONE, 'session:replaced');
    await expect(dialog(rider)).toBeVisible({ timeout: 2_000 });
  }).toPass({ timeout: 30_000 });
  await closeDialog(rider);
  await expect(phoneField(rider)).toHaveValue(NEW_PHONE.slice(1));
});

test('a rider’s number is changed once, although answers get lost and the app is closed between the steps', async ({
  rider,
  service,
}) => {
  await openContact(rider, service, 'Số điện thoại');
  await enterNewPhone(rider);
  await service.answer('POST', `${RIDER_CHANGE}/request`, { cut: 'after' });
  await press(rider, 'Gửi duyệt');
  await says(rider, 'Thử lại');

  await startApp(rider, 'Số điện thoại');
  await says(rider, '+84 912 345 678');
  await service.answer('POST', `${RIDER_CHANGE}/verify`, { cut: 'after' });
  await codeField(rider).fill(CODE);
  await expect.poll(() => service.requests({ method: 'POST', path: `${RIDER_CHANGE}/verify` })).toHaveLength(1);

  await startApp(rider, 'Số điện thoại'); // with the old session
  await expect.poll(() => savedPhone(rider)).toBe(NEW_PHONE);
  for (const step of ['request', 'verify']) {
    expect(await service.requests({ method: 'POST', path: `${RIDER_CHANGE}/${step}` })).toHaveLength(1);
  }
});

test('a rider’s new e-mail address: the first belongs to somebody else; the next needs several codes', async ({
  rider,
  service,
}) => {
  await rider.clock.install();
  const address = rider.getByRole('textbox', { name: 'Gmail' });
  await openContact(rider, service, 'Gmail');
  await address.fill('minhanh');
  await press(rider, 'Gửi duyệt');
  await says(rider, 'Gmail chưa đúng định dạng (vd tenban@gmail.com).');
  await address.fill('minhanh@gmail.com');
  await service.answer('POST', '/me/email-verification/request', { status: 409, body: TAKEN });
  await press(rider, 'Gửi duyệt');
  await expect(dialog(rider)).toContainText(TAKEN.error);
  await press(rider, 'OK');
  await says(rider, TAKEN.error);
  await address.fill(' MinhAnh.Moi@gmail.com');
  await says(rider, /^Yêu cầu lại sau [45]:/);
  await letPass(FIVE_MINUTES, rider, service);
  await press(rider, 'Gửi duyệt');
  await press(rider, row('Gmail')); // the code was sent, and the page has closed
  await says(rider, 'minhanh.moi@gmail.com');

  await codeField(rider).fill('000000');
  await expect(dialog(rider)).toBeVisible();
  await closeDialog(rider);
  await service.answer('POST', '/me/email-verification/verify', { status: 429, body: { retryAfterSec: 90 } });
  await codeField(rider).fill(CODE);
  await expect(dialog(rider)).toBeVisible();
  await closeDialog(rider);
  await expect(codeField(rider)).not.toBeEditable();
  await says(rider, /^Thử lại sau 1:[23]/);

  await letPass(FIVE_MINUTES, rider, service);
  await expect(address).toHaveValue('minhanh.moi@gmail.com'); // the code has expired
  await press(rider, 'Gửi duyệt');
  await press(rider, row('Gmail'));
  await service.answer('PATCH', '/me/', { cut: 'after' });
  await codeField(rider).fill(CODE);
  await closeDialog(rider); // the outcome is unknown until the page has asked the server
  await press(rider, row('Gmail'));
  await expect(address).toHaveValue('minhanh.moi@gmail.com');

  await address.fill('');
  await press(rider, 'Gửi duyệt');
  await press(rider, row('Gmail'));
  await expect(address).toHaveValue('');
});

test('a rider without a phone number must enter one before booking', async ({ rider, service }) => {
  await rider.addInitScript(() => {
    const profile = JSON.parse(localStorage.getItem('auth_profile') ?? 'null');
    if (profile) localStorage.setItem('auth_profile', JSON.stringify({ ...profile, phone: '' }));
  });
  await openBookingForm(rider, service);
  await service.changeAccount('rider', RIDER, { phone: '' });
  await bookButton(rider).click();

  await service.answer('PATCH', '/me/rider-phone', { cut: 'after' });
  await phoneField(rider).fill('+84 912 345 678');
  await press(rider, 'Lưu');
  await says(rider, 'Chưa đặt xe. Nhấn Đặt xe để tiếp tục.');
  await bookButton(rider).click();
  await says(rider, 'Đang tìm tài xế');
  expect(await service.requests({ method: 'PATCH', path: '/me/rider-phone' })).toHaveLength(1);
});

test('a driver changes their number between two offers', async ({ driver, service }) => {
  test.setTimeout(120_000);
  await startSignedIn(driver, service, 'driver', DRIVER);
  const token = (await driver.evaluate(() => localStorage.auth_token)) as string;
  const wish = { isOnline: true, lat: 10.7725, lng: 106.698, resumeAfterDisconnect: false };
  await service.call('PATCH', '/drivers/me/online', wish, token);
  await driver.goto('/');
  await expect(driver.getByRole('switch', { name: /hoạt động/i })).toBeChecked({ timeout: 20_000 });
  const getOffer = async (phone: string) => {
    await service.call('POST', '/__local/customers', { driver: phone });
    await says(driver, /^Còn \d+ giây để nhận$/, 14_000);
    await press(driver, 'Bỏ qua');
  };

  await openAccount(driver);
  await press(driver, row('Số điện thoại'));
  await enterNewPhone(driver);
  await getOffer(DRIVER); // the form closes for the offer, and comes back unchanged
  await expect(phoneField(driver)).toHaveValue(NEW_PHONE.slice(1));
  await press(driver, 'Gửi duyệt');
  await codeField(driver).fill(CODE);
  await expect.poll(() => savedPhone(driver)).toBe(NEW_PHONE);
  await getOffer(NEW_PHONE);
});
