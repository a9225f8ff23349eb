// Signing in to an existing account, in both apps: by PIN, by code, with a forgotten PIN, and with lost answers.
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';
import { CODE, closeDialog, DRIVER, dialog, FIVE_MINUTES, letPass, RIDER } from './phone.ts';
import { codeField, enterPhone, expectSignedIn, phoneField, pinField, signInWithPin, withoutAnswer } from './signIn.ts';

const NUMBERS = { rider: RIDER, driver: DRIVER };

const resendButton = (phone: Page) => phone.getByRole('button', { name: 'Gửi lại mã xác minh' });
const newPinField = (phone: Page) => phone.getByLabel('Mật khẩu mới (6 số)');
const saveButton = (phone: Page) => phone.getByRole('button', { name: 'Lưu mật khẩu mới' });

async function forgetPin(phone: Page, number: string) {
  await phone.goto('/');
  await enterPhone(phone, number);
  await phone.getByRole('link', { name: 'Quên mật khẩu' }).click();
}

async function chooseNewPin(phone: Page, pin: string) {
  await newPinField(phone).fill(pin);
  await phone.getByLabel('Nhập lại mật khẩu mới').fill(pin);
  await saveButton(phone).click();
}

test('after a tap on the first digit of a PIN, the cursor is still behind the last one', async ({ rider }) => {
  await signInWithPin(rider, RIDER, '1234');
  await pinField(rider).click({ position: { x: 8, y: 20 } });
  await rider.keyboard.type('56');
  await expectSignedIn(rider);
});

test('digits of an Arabic keyboard are accepted', async ({ rider }) => {
  await signInWithPin(rider, '٠٩٠١٢٣٤٥٦٧', '١٢٣٤٥٦');
  await expectSignedIn(rider);
});

test('a number that begins with 084 and has a digit too many: the screen says so, and the rider can correct it', async ({
  rider,
}) => {
  await rider.goto('/');
  await expect(phoneField(rider)).toBeFocused();
  await rider.keyboard.type('08433456785');
  await expect(rider.getByRole('alert')).toHaveText('Chỉ nhập 9 chữ số sau +84.');
  await expect(rider.getByRole('button', { name: 'Tiếp tục' })).toBeDisabled();
  await rider.keyboard.press('Backspace');
  await rider.keyboard.press('Enter');
  await expect(rider.getByText('+84 843 345 678')).toBeVisible();
});

for (const role of ['rider', 'driver'] as const) {
  const number = NUMBERS[role];

  test(`${role}: the sign-in works by keyboard alone, and the number is filled in the next time`, async ({
    rider,
    driver,
  }) => {
    const phone = role === 'rider' ? rider : driver;
    await phone.goto('/');
    await expect(phoneField(phone)).toBeFocused();
    await phone.keyboard.type(number);
    await phone.keyboard.press('Enter');
    await expect(pinField(phone)).toBeFocused();
    await phone.keyboard.type('111111');
    await expect(phone.getByText('Mật khẩu chưa đúng')).toBeVisible();
    await phone.keyboard.type('1');
    await expect(phone.getByText('Mật khẩu chưa đúng')).toHaveCount(0);
    await phone.reload();
    await expect(phoneField(phone)).toHaveValue(number.slice(1));
    await expect(phoneField(phone)).toBeFocused();
    await phone.keyboard.press('Enter');
    await expect(pinField(phone)).toBeFocused();
    await phone.keyboard.type('123456');
    await expectSignedIn(phone);
  });

  test(`${role}: too many wrong PINs lock this number for a while`, async ({ rider, driver, service }) => {
    const phone = role === 'rider' ? rider : driver;
    await phone.clock.install();
    await signInWithPin(phone, number, '000000');
    for (const wrong of ['000001', '000002', '000003', '000004']) {
      await expect(phone.getByText('Mật khẩu chưa đúng')).toBeVisible();
      await pinField(phone).fill(wrong);
    }
    await expect(dialog(phone)).toHaveText(/nhập sai mã PIN quá nhiều lần/);
    await closeDialog(phone);
    await expect(pinField(phone)).not.toBeEditable();
    await expect(phone.getByText(/^Thử lại sau [45]:/)).toBeVisible();

    await phone.clock.setSystemTime(Date.now() - 24 * 3_600_000); // the phone's clock is set back by a day
    await letPass(FIVE_MINUTES, phone, service);
    await expect(pinField(phone)).toBeFocused();
    await pinField(phone).fill('123456');
    await expectSignedIn(phone);
  });

  test(`${role}: a forgotten PIN is replaced, although the app is closed after every step`, async ({
    rider,
    driver,
    service,
  }) => {
    const phone = role === 'rider' ? rider : driver;
    await forgetPin(phone, number);
    await codeField(phone).fill('000000');
    await expect(phone.getByText('Mã xác minh sai hoặc đã hết hạn.')).toBeVisible();

    for (const _closing of ['with the code on its way', 'before the new PIN is saved']) {
      await phone.reload();
      await expect(phoneField(phone)).toHaveValue(number.slice(1));
      await phone.getByRole('button', { name: 'Tiếp tục' }).click();
      await codeField(phone).fill(CODE);
      await newPinField(phone).fill('24');
    }
    await saveButton(phone).click();
    await expect(phone.getByText('Mật khẩu gồm đúng 6 chữ số')).toBeVisible();
    await chooseNewPin(phone, '246810');
    await phone.getByRole('button', { name: 'Tiếp tục' }).click();
    await pinField(phone).fill('246810');
    await expectSignedIn(phone);
    expect(await service.requests({ path: '/auth/otp/request' })).toHaveLength(1);
  });

  test(`${role}: the code for a new PIN expires, and the user asks for another one`, async ({
    rider,
    driver,
    service,
  }) => {
    const phone = role === 'rider' ? rider : driver;
    await phone.clock.install();
    await forgetPin(phone, number);
    await expect(codeField(phone)).toBeEditable();
    await letPass(FIVE_MINUTES, phone, service);
    await expect(phone.getByText('Chưa có mã còn hiệu lực.')).toBeVisible();
    await expect(codeField(phone)).not.toBeEditable();

    await service.answer('POST', '/auth/otp/request', { status: 503 });
    await resendButton(phone).click();
    await closeDialog(phone);
    await expect(phone.getByRole('button', { name: /^Gửi lại mã xác minh \([45]:/ })).toBeDisabled();
    await letPass(FIVE_MINUTES, phone, service);
    await resendButton(phone).click();
    await expect(codeField(phone)).toBeFocused();
    await codeField(phone).fill(CODE);
    await expect(newPinField(phone)).toBeFocused();
    await letPass(FIVE_MINUTES, phone, service);
    await chooseNewPin(phone, '246810'); // only now does the app learn that the code has expired again
    await resendButton(phone).click();
    await expect(codeField(phone)).toBeFocused();
    await codeField(phone).fill(CODE);
    await expect(newPinField(phone)).toBeFocused();
    await chooseNewPin(phone, '246810');
    await expect(phoneField(phone)).toHaveValue(number.slice(1));
  });

  test(`${role}: an account without a PIN signs in by code, although the app is closed before the code is entered`, async ({
    rider,
    driver,
    service,
  }) => {
    const phone = role === 'rider' ? rider : driver;
    await service.changeAccount(role, number, { pin: null });
    await phone.clock.install();
    await phone.goto('/');
    await enterPhone(phone, number);
    await codeField(phone).fill('000000');
    await expect(phone.getByText('Mã xác minh sai hoặc đã hết hạn.')).toBeVisible();

    await letPass(FIVE_MINUTES, phone, service);
    await resendButton(phone).click();
    await expect(codeField(phone)).toBeFocused();
    await phone.reload();
    await phone.clock.setSystemTime(Date.now() - 24 * 3_600_000); // the phone's clock is set back by a day
    await phone.getByRole('button', { name: 'Tiếp tục' }).click();
    await codeField(phone).fill(CODE);
    await expectSignedIn(phone);
    expect(await service.requests({ path: '/auth/login-otp/request' })).toHaveLength(2);
  });

  test(`${role}: while the PIN screen is open, the account is set to sign in by code`, async ({
    rider,
    driver,
    service,
  }) => {
    const phone = role === 'rider' ? rider : driver;
    await phone.clock.install();
    await phone.goto('/');
    await enterPhone(phone, number);
    await expect(pinField(phone)).toBeVisible();
    await service.changeAccount(role, number, { signsInByCode: true });
    await pinField(phone).fill('123456');
    await service.answer('POST', '/auth/login-otp/verify', { cut: 'after' });
    await withoutAnswer(phone, () => codeField(phone).fill(CODE));
    await expectSignedIn(phone);
  });
}

test('the rider switches to another app while the sign-in code is requested, and can then enter it', async ({
  rider,
  service,
}) => {
  await service.changeAccount('rider', NUMBERS.rider, { pin: null });
  await service.answer('POST', '/auth/login-otp/request', { delayMs: 1_500 });
  await rider.goto('/');
  const asked = rider.waitForRequest('**/login-otp/request');
  await enterPhone(rider, NUMBERS.rider);
  await asked;
  for (const state of ['background', 'active'] as const) {
    await rider.evaluate((next) => window.testDevice.set('appState', next), state);
  }
  await codeField(rider).fill(CODE);
  await expectSignedIn(rider);
});

test('the driver goes back and forth while the sign-in code is requested, and can then enter it', async ({
  driver,
  service,
}) => {
  await service.changeAccount('driver', NUMBERS.driver, { pin: null });
  await service.answer('POST', '/auth/login-otp/request', { delayMs: 3_000 });
  await driver.goto('/');
  const asked = driver.waitForRequest('**/login-otp/request');
  await enterPhone(driver, NUMBERS.driver);
  await asked;
  await driver.goBack();
  await driver.getByRole('button', { name: 'Tiếp tục' }).click();
  await codeField(driver).fill(CODE);
  await expectSignedIn(driver);
  expect(await service.requests({ path: '/auth/login-otp/request' })).toHaveLength(1);
});

test('the rider leaves the page while the code for a new PIN is requested: one code is sent, and can be entered', async ({
  rider,
  service,
}) => {
  await service.answer('POST', '/auth/otp/request', { delayMs: 3_000 });
  const asked = rider.waitForRequest('**/otp/request');
  await forgetPin(rider, NUMBERS.rider);
  await asked;
  for (const state of ['background', 'active'] as const) {
    await rider.evaluate((next) => window.testDevice.set('appState', next), state);
  }
  await expect(rider.getByRole('button', { name: /^Gửi lại mã xác minh \(4:/ })).toBeDisabled();
  await expect(rider.getByText('Chưa có mã còn hiệu lực.')).toBeHidden();
  await rider.goBack();
  await rider.getByRole('link', { name: 'Quên mật khẩu' }).click();
  await codeField(rider).fill(CODE);
  await expect(newPinField(rider)).toBeFocused();
  expect(await service.requests({ path: '/auth/otp/request' })).toHaveLength(1);
});

test('if the server refuses a phone number, the first screen says why and keeps the number', async ({
  rider,
  service,
}) => {
  await rider.clock.install();
  await rider.goto('/');
  for (const [answer, text] of [
    [{ status: 429, body: { error: 'Thử lại sau 30 giây.', lockedForSec: 30 } }, 'Thử lại sau 30 giây.'],
    [{ status: 403, body: { code: 'ACCOUNT_LOCKED' } }, 'Tài khoản đã bị khóa. Vui lòng liên hệ hỗ trợ zuvo.'],
    [{ status: 500 }, 'Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.'],
    [{ status: 400 }, 'Chưa kiểm tra được số điện thoại. Vui lòng thử lại.'],
  ] as const) {
    await service.answer('POST', '/auth/phone/check', answer);
    await enterPhone(rider, NUMBERS.rider);
    await expect(dialog(rider)).toHaveText(new RegExp(text));
    await closeDialog(rider);
    await expect(phoneField(rider)).toHaveValue('901234567');
  }

  await service.answer('POST', '/auth/phone/check', { cut: 'before' });
  await withoutAnswer(rider, () => enterPhone(rider, NUMBERS.rider));
  // Two time limits end at the same moment, so either message can appear.
  await expect(dialog(rider)).toHaveText(/Không kết nối được|hết thời gian chờ/);
  await closeDialog(rider);

  await service.changeAccount('rider', NUMBERS.rider, { socialSignInOnly: true });
  await enterPhone(rider, '+84 901 234 567');
  await expect(dialog(rider)).toHaveText(/Tài khoản này dùng Google hoặc Facebook/);
});

test('after too many wrong PINs, a new PIN works at once, and can be replaced five minutes later', async ({
  rider,
  service,
}) => {
  await rider.clock.install();
  await signInWithPin(rider, NUMBERS.rider, '000000');
  for (const wrong of ['000001', '000002', '000003', '000004']) {
    await expect(rider.getByText('Mật khẩu chưa đúng')).toBeVisible();
    await pinField(rider).fill(wrong);
  }
  await closeDialog(rider);
  for (const pin of ['246810', '135791']) {
    await rider.getByRole('link', { name: 'Quên mật khẩu' }).click();
    await codeField(rider).fill(CODE);
    await chooseNewPin(rider, pin);
    await rider.getByRole('button', { name: 'Tiếp tục' }).click();
    await expect(pinField(rider)).toBeEditable();
    await letPass(FIVE_MINUTES, rider, service);
  }
  await pinField(rider).fill('135791');
  await expectSignedIn(rider);
});

test('the check of a PIN gets no answer: the app says so each time', async ({ rider, service }) => {
  await rider.clock.install();
  await rider.goto('/');
  await enterPhone(rider, NUMBERS.rider);
  for (const _try of [1, 2]) {
    await service.answer('POST', '/auth/login', { delayMs: 25_000 });
    const sent = rider.waitForRequest('**/auth/login');
    await pinField(rider).fill('123456');
    await sent;
    await rider.clock.fastForward(15_000);
    await expect(dialog(rider)).toHaveText(/Vui lòng kiểm tra mạng rồi thử lại\./);
    await closeDialog(rider);
  }
});

test('the code for a new PIN could not be sent: the rider sees when they can ask for another one', async ({
  rider,
  service,
}) => {
  await rider.clock.install();
  await service.answer('POST', '/auth/otp/request', { status: 503 });
  await forgetPin(rider, NUMBERS.rider);
  await closeDialog(rider);
  await expect(rider.getByText('Chưa có mã còn hiệu lực.')).toBeVisible();
  await expect(rider.getByRole('button', { name: /^Gửi lại mã xác minh \([45]:/ })).toBeDisabled();
  await letPass(FIVE_MINUTES, rider, service);
  await resendButton(rider).click();
  await codeField(rider).fill(CODE);
  await expect(newPinField(rider)).toBeFocused();
});

test('after too many wrong codes, the field is locked until the server accepts codes again', async ({
  rider,
  service,
}) => {
  await rider.clock.install();
  await forgetPin(rider, NUMBERS.rider);
  const refusal = { error: 'Vui lòng thử lại sau 30 giây.', retryAfterSec: 30 };
  await service.answer('POST', '/auth/password/reset/verify-otp', { status: 429, body: refusal });
  await codeField(rider).fill('000000');
  await closeDialog(rider);
  await expect(codeField(rider)).not.toBeEditable();
  await rider.goBack();
  await rider.getByRole('link', { name: 'Quên mật khẩu' }).click();
  await expect(rider.getByRole('button', { name: /^Thử lại sau 0:/ })).toBeDisabled();
  await expect(codeField(rider)).not.toBeEditable();
  await letPass(30_000, rider, service);
  await codeField(rider).fill(CODE);
  await expect(newPinField(rider)).toBeFocused();
});

test('staff never gave out the code: the rider asks for another one', async ({ rider, service }) => {
  await service.changeSettings({ otpDelivery: { delivery: 'ADMIN', smsGateway: false, gatewayOutcome: null } });
  await rider.clock.install();
  await forgetPin(rider, NUMBERS.rider);
  await expect(rider.getByText('Mã do Zuvo cấp. Nhập mã khi nhận được.')).toBeVisible();
  await letPass(2 * FIVE_MINUTES, rider, service);
  await resendButton(rider).click();
  await expect.poll(() => service.requests({ path: '/auth/otp/request' })).toHaveLength(2);
});

test('answers get lost while the PIN is replaced: the code still works, and the new PIN is saved', async ({
  rider,
  service,
}) => {
  await service.answer('POST', '/auth/otp/request', { cut: 'after' });
  await rider.clock.install();
  await withoutAnswer(rider, () => forgetPin(rider, NUMBERS.rider));
  // The rider can simply try again, without checking anything first.
  await expect(dialog(rider)).toHaveText(/mạng rồi thử lại|hết thời gian chờ/);
  await closeDialog(rider);
  await codeField(rider).fill(CODE);

  await expect(newPinField(rider)).toBeFocused();
  await service.answer('POST', '/auth/password/reset', { cut: 'before' });
  await withoutAnswer(rider, () => chooseNewPin(rider, '246810'));
  await expect(dialog(rider)).toHaveText(/Chưa xác nhận được kết quả/);
  await closeDialog(rider);
  await expect(newPinField(rider)).toHaveValue('246810');
  await saveButton(rider).click();
  await expect(phoneField(rider)).toBeVisible();
  await signInWithPin(rider, NUMBERS.rider, '246810');
  await expectSignedIn(rider);
});

test('a new PIN is saved, but the answer gets lost: the rider can go back and sign in with it', async ({
  rider,
  service,
}) => {
  await forgetPin(rider, NUMBERS.rider);
  await codeField(rider).fill(CODE);
  await service.answer('POST', '/auth/password/reset', { cut: 'after' });
  await chooseNewPin(rider, '246810');
  await expect.poll(() => service.requests({ path: '/auth/password/reset' })).toHaveLength(1);

  await rider.reload();
  await rider.getByRole('button', { name: 'Tiếp tục' }).click();
  await expect(rider.getByText('Chưa có mã còn hiệu lực.')).toBeVisible();
  await rider.getByRole('button', { name: 'Quay lại' }).click();
  await rider.getByRole('button', { name: 'Tiếp tục' }).click();
  await pinField(rider).fill('246810');
  await expectSignedIn(rider);
});

test('the account gets a PIN while the rider enters the code: the sign-in starts again at the number', async ({
  rider,
  service,
}) => {
  await service.changeAccount('rider', NUMBERS.rider, { pin: null });
  await rider.goto('/');
  await enterPhone(rider, NUMBERS.rider);
  await expect(codeField(rider)).toBeEditable();
  await service.changeAccount('rider', NUMBERS.rider, { pin: '246810' });
  await codeField(rider).fill(CODE);
  await expect(phoneField(rider)).toHaveValue('901234567');
  await rider.getByRole('button', { name: 'Tiếp tục' }).click();
  await pinField(rider).fill('246810');
  await expectSignedIn(rider);
});

test('a rider goes back from the code to correct a mistyped number, and signs in', async ({ rider }) => {
  await rider.goto('/');
  await enterPhone(rider, '0901234560');
  await expect(codeField(rider)).toBeFocused();
  await rider.getByRole('button', { name: 'Quay lại' }).click();
  await expect(phoneField(rider)).toHaveValue('901234560');
  await enterPhone(rider, NUMBERS.rider);
  await expect(dialog(rider)).toHaveText(/Số điện thoại này không thể đăng ký/);
  await closeDialog(rider);
  await rider.getByRole('button', { name: 'Tiếp tục' }).click();
  await pinField(rider).fill('123456');
  await expectSignedIn(rider);
});
