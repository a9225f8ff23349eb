// A new driver registers, from the phone number to the first signed-in screen. There must always be one account.
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import {
  choice,
  chooseVehicle,
  consent,
  enterCode,
  fillInForm,
  fillInPerson,
  NEW_DRIVER,
  NEW_DRIVER_NAME,
  proveNumber,
  tick,
} from './newDriver.ts';
import { appIs, button, closeDialog, DRIVER, dialog, FIVE_MINUTES, letPass } from './phone.ts';
import { codeField, enterPhone, expectSignedIn, pinField, withoutAnswer } from './signIn.ts';

const home = (phone: Page) => phone.getByText('Xin chào bác tài Thảo');

async function closeNotice(phone: Page, text: string) {
  // After a lost connection, the app waits ten seconds for a new one before it says so.
  await expect(dialog(phone)).toContainText(text, { timeout: 15_000 });
  await closeDialog(phone);
}

const keptRegistrations = (phone: Page) =>
  phone.evaluate(() => Object.keys(localStorage).filter((key) => /registration(_attempt|-draft)/.test(key)));

const accounts = (service: LocalService) => service.accounts('driver', NEW_DRIVER);

for (const [vehicle, vehicleType] of [
  [['Xe máy', 'Điện'], 'BIKE'],
  [['Ô tô', '6 khách', 'Xăng'], 'CAR_GAS_6'],
] as const) {
  test(`a new driver registers: ${vehicle.join(', ')}`, async ({ driver, service }) => {
    await driver.goto('/');
    await proveNumber(driver);
    await fillInForm(driver, vehicle);
    await button(driver, 'Tạo tài khoản').click();
    await expect(home(driver)).toBeVisible();
    expect(await accounts(service)).toMatchObject([{ name: NEW_DRIVER_NAME, driverApplication: { vehicleType } }]);
    await driver.reload();
    await expect(home(driver)).toBeVisible();
  });
}

test('the app is closed at every step: the form keeps its entries', async ({ driver, service }) => {
  await driver.goto('/');
  await enterPhone(driver, NEW_DRIVER);
  await expect(driver.getByRole('textbox', { name: 'Mã xác minh' })).toBeVisible();
  await driver.reload();
  await proveNumber(driver);

  await chooseVehicle(driver, ['Ô tô', '4 khách', 'Điện']);
  await driver.waitForTimeout(400); // entries are stored after a short pause
  await driver.reload();
  await proveNumber(driver);
  await expect(choice(driver, '4 khách')).toBeChecked();
  await button(driver, 'Tiếp tục').click();

  await fillInPerson(driver);
  await driver.waitForTimeout(400);
  await driver.reload();
  await proveNumber(driver);
  await button(driver, 'Tiếp tục').click();
  await expect(driver.getByLabel('Họ tên')).toHaveValue(NEW_DRIVER_NAME);
  await expect(consent(driver)).not.toBeChecked();
  await tick(driver);
  await button(driver, 'Tạo tài khoản').click();
  await expect(home(driver)).toBeVisible();
  expect(await accounts(service)).toHaveLength(1);
});

test('the answer gets lost twice: the same application is sent again until the driver is signed in', async ({
  driver,
  service,
}) => {
  await service.answer('POST', '/auth/driver/register-basic', { cut: 'before' });
  await service.answer('POST', '/auth/driver/register-basic', { status: 502, cut: 'after' });
  await driver.goto('/');
  await proveNumber(driver);
  await fillInForm(driver);
  await button(driver, 'Tạo tài khoản').click();
  // The driver can simply try again, without checking anything first.
  await closeNotice(driver, 'Không kết nối được. Vui lòng kiểm tra mạng rồi thử lại.');
  await button(driver, 'Tiếp tục đăng ký').click();
  await closeNotice(driver, 'Máy chủ đang bận hoặc tạm gián đoạn.');
  expect(await accounts(service)).toHaveLength(1);
  await button(driver, 'Tiếp tục đăng ký').click();

  await expect(home(driver)).toBeVisible();
  expect(await accounts(service)).toHaveLength(1);
  const sent = await service.requests({ path: '/auth/driver/register-basic' });
  expect(sent).toHaveLength(3);
  expect(new Set(sent.map(({ body }) => JSON.stringify(body))).size).toBe(1);
});

test('the answer gets lost and the app is closed: entering the number is enough to continue', async ({
  driver,
  service,
}) => {
  for (const cut of ['before', 'after'] as const) {
    await service.reset();
    await service.answer('POST', '/auth/driver/register-basic', { cut });
    await driver.goto('/');
    await driver.evaluate(() => localStorage.clear());
    await driver.reload();
    await proveNumber(driver);
    await fillInForm(driver);
    await button(driver, 'Tạo tài khoản').click();
    await expect(button(driver, 'Tiếp tục đăng ký')).toBeVisible();
    await driver.reload();
    await enterPhone(driver, NEW_DRIVER);
    // The account exists, so this signs in.
    if (cut === 'after') await driver.getByRole('textbox', { name: 'Mã xác minh' }).fill('123456');
    await expect(home(driver)).toBeVisible();
    expect(await accounts(service)).toHaveLength(1);
    // A stored registration would make the account again after its deletion.
    await expect.poll(() => keptRegistrations(driver)).toEqual([]);
  }
});

test('a birthday is corrected, and the form is sent while the cursor is still in the field', async ({
  driver,
  service,
}) => {
  const birthday = driver.getByRole('textbox', { name: 'Ngày sinh' });
  const sendHalfCorrected = async () => {
    await birthday.press('Home');
    await birthday.press('Delete');
    await expect(birthday).toHaveValue('8/02/1990');
    await button(driver, 'Tạo tài khoản').click();
  };
  await driver.goto('/');
  await proveNumber(driver);
  await fillInForm(driver);
  // As on phones, pressing a button does not move the cursor.
  await driver.evaluate(() => document.addEventListener('mousedown', (press) => press.preventDefault(), true));

  await driver.getByLabel('Gmail').fill('phuong.thao');
  await sendHalfCorrected();
  await expect(birthday).toHaveValue('08/02/1990');
  await expect(driver.getByText(/^Gmail chưa đúng định dạng/)).toBeVisible();

  await driver.getByLabel('Gmail').fill('phuong.thao@gmail.com');
  await sendHalfCorrected();
  await expect(home(driver)).toBeVisible();
  const [{ driverApplication }] = await accounts(service);
  expect(driverApplication).toMatchObject({ applicantInformation: { dateOfBirth: '1990-02-08' } });
});

test('the code expires before it is entered: the driver asks for a new one', async ({ driver, service }) => {
  await driver.clock.install();
  await driver.goto('/');
  await enterPhone(driver, NEW_DRIVER);
  await expect(driver.getByRole('textbox', { name: 'Mã xác minh' })).toBeEditable(); // the code was sent

  // The phone's clock jumps ahead: only the phone believes that the code has expired.
  await driver.clock.setSystemTime(Date.now() + 600_000);
  await closeNotice(driver, 'Vui lòng yêu cầu mã mới.');
  await button(driver, 'Gửi lại mã xác minh').click();
  await expect(button(driver, /^Mã hết hạn sau 4:/)).toBeDisabled();
  await expect(driver.getByRole('textbox', { name: 'Mã xác minh' })).toBeFocused();
  expect(await service.requests({ path: '/auth/registration-phone/request' })).toHaveLength(1);

  await service.moveClock(301_000);
  await driver.clock.fastForward(301_000);
  await closeNotice(driver, 'Vui lòng yêu cầu mã mới.');
  await button(driver, 'Gửi lại mã xác minh').click();
  await enterCode(driver);
  await fillInForm(driver);
  await button(driver, 'Tạo tài khoản').click();
  await expect(home(driver)).toBeVisible();
  expect(await accounts(service)).toHaveLength(1);
});

test('an earlier request arrives late and replaces the code: the code of the latest message works', async ({
  driver,
  service,
}) => {
  const path = '/auth/registration-phone/request';
  await driver.goto('/');
  await enterPhone(driver, NEW_DRIVER);
  await expect(driver.getByRole('textbox', { name: 'Mã xác minh' })).toBeEditable();
  await service.call('POST', path, { role: 'driver', phone: NEW_DRIVER, restart: true });
  await enterCode(driver);
  await expect(choice(driver, 'Xe máy')).toBeVisible();
  expect(await service.requests({ path })).toHaveLength(2);
});

test('a wrong code is reported as wrong, even if the server does not say which code is open', async ({
  driver,
  service,
}) => {
  await driver.goto('/');
  await enterPhone(driver, NEW_DRIVER);
  const refusal = { error: 'Quá nhiều yêu cầu.', retryAfterSec: 60 };
  await service.answer('POST', '/auth/registration-phone/recover', { status: 429, body: refusal });
  await codeField(driver).fill('111111');
  await expect(driver.getByText('Mã xác minh chưa đúng.')).toBeVisible();
  await enterCode(driver);
  await expect(choice(driver, 'Xe máy')).toBeVisible();
});

test('too many wrong codes: the field can be used again as soon as the server accepts codes', async ({
  driver,
  service,
}) => {
  const path = '/auth/registration-phone/verify';
  await driver.clock.install();
  await driver.goto('/');
  await enterPhone(driver, NEW_DRIVER);
  await service.answer('POST', path, { status: 503, headers: { 'Retry-After': '3600' }, times: 2 });
  await enterCode(driver);
  await closeNotice(driver, 'Máy chủ đang bận');
  await expect(codeField(driver)).toBeEditable(); // this refusal was not about the code

  const refusal = { error: 'Vui lòng thử lại sau 30 giây.', retryAfterSec: 30 };
  await service.answer('POST', path, { status: 429, body: refusal });
  await enterCode(driver);
  await closeNotice(driver, 'Vui lòng thử lại sau 30 giây.');
  await driver.reload();
  await button(driver, 'Tiếp tục').click();
  await expect(button(driver, /^Thử lại sau 0:/)).toBeDisabled();
  await expect(codeField(driver)).not.toBeEditable();
  await letPass(30_000, driver, service);
  await enterCode(driver);
  await expect(choice(driver, 'Xe máy')).toBeVisible();
});

test('the proof of the number has expired: the driver enters a new code, and the form keeps its entries', async ({
  driver,
  service,
}) => {
  await driver.goto('/');
  await proveNumber(driver);
  await fillInForm(driver);
  await service.moveClock(25 * 3_600_000);
  await button(driver, 'Tạo tài khoản').click();
  await closeNotice(driver, 'Vui lòng xác minh lại số điện thoại.');
  await button(driver, 'Tạo tài khoản').click();
  await enterCode(driver);
  await expect(home(driver)).toBeVisible();
  expect(await accounts(service)).toHaveLength(1);
});

test('a refused application says why, keeps its entries and can be corrected', async ({ driver, service }) => {
  await driver.goto('/');
  await proveNumber(driver);
  await fillInForm(driver);
  await driver.getByLabel('Mã giới thiệu').fill('SAI0');
  await button(driver, 'Tạo tài khoản').click();
  await closeNotice(driver, 'Mã giới thiệu không đúng.');
  await driver.getByLabel('Mã giới thiệu').fill('');

  await service.answer('POST', '/auth/driver/register-basic', {
    status: 409,
    body: { code: 'EMAIL_ALREADY_REGISTERED', error: 'Email này đã được dùng cho tài khoản khác.' },
  });
  await button(driver, 'Tạo tài khoản').click();
  await closeNotice(driver, 'Email này đã được dùng cho tài khoản khác.');
  await driver.getByLabel('Gmail').fill('thao.moi@gmail.com');
  await button(driver, 'Tạo tài khoản').click();
  await expect(home(driver)).toBeVisible();
  expect(await accounts(service)).toMatchObject([{ email: 'thao.moi@gmail.com' }]);
});

test('an invite link that is opened during the registration fills in its code, and the account gets that inviter', async ({
  driver,
  service,
}) => {
  const [inviter] = await service.accounts('driver', DRIVER);
  await driver.goto('/');
  await proveNumber(driver);
  await fillInForm(driver);
  await driver.getByLabel('Mã giới thiệu').fill('SAI0');
  await driver.evaluate(
    (code) => window.testDevice.send('url', `kivra-driver-local://invite/${code}`),
    inviter.referralCode,
  );
  await expect(driver.getByLabel('Mã giới thiệu')).toHaveValue(inviter.referralCode);
  await button(driver, 'Tạo tài khoản').click();
  await expect(home(driver)).toBeVisible();
  expect(await accounts(service)).toMatchObject([{ referrerId: inviter.id }]);
});

test('a phone call interrupts the sending of the application, which then continues', async ({ driver, service }) => {
  await service.answer('POST', '/auth/driver/register-basic', { delayMs: 1_000 });
  await driver.goto('/');
  await proveNumber(driver);
  await fillInForm(driver);
  const sent = driver.waitForRequest('**/register-basic');
  await button(driver, 'Tạo tài khoản').click();
  await sent;
  await appIs(driver, 'background');
  await expect.poll(() => accounts(service)).toHaveLength(1);
  await appIs(driver, 'active');
  await button(driver, 'Tiếp tục đăng ký').click();
  await expect(home(driver)).toBeVisible();
  expect(await accounts(service)).toHaveLength(1);
});

test('an approved application is finished with its code and a PIN, after some typing mistakes', async ({
  driver,
  service,
}) => {
  const notice = dialog(driver);
  const confirmCode = () => button(driver, 'Nhập OTP').click();
  await service.play('applications', NEW_DRIVER, { as: 'operator', role: 'driver', step: 'approve' });
  const noCode = { status: 'UNAVAILABLE', expiresAt: null, serverTime: new Date().toISOString() };
  await service.answer('POST', '/auth/otp/status', { status: 200, body: noCode });
  await driver.clock.install();
  await driver.goto('/');
  await enterPhone(driver, NEW_DRIVER);
  await button(driver, 'Gửi lại mã xác minh').click();
  await expect(button(driver, /^Mã hết hạn sau/)).toBeDisabled();
  await driver.getByRole('textbox', { name: 'Mã xác minh' }).fill('12345');
  await confirmCode();
  await closeNotice(driver, 'Nhập đủ 6 số OTP.');

  await service.moveClock(301_000);
  await driver.clock.fastForward(301_000);
  await enterCode(driver);
  await confirmCode();
  await expect(notice).toContainText('Mã xác minh đã hết hạn.');
  await button(driver, 'OK').click();
  for (const [status, told] of [
    [204, 'Vui lòng thử lại.'],
    [503, 'Máy chủ đang bận'],
  ] as const) {
    await service.answer('POST', '/driver-applications/resend-otp', { status });
    await button(driver, 'Gửi lại mã xác minh').click();
    await closeNotice(driver, told);
    await expect(button(driver, /^Gửi lại mã xác minh \([45]:/)).toBeDisabled();
    await letPass(FIVE_MINUTES, driver, service);
  }
  await button(driver, 'Gửi lại mã xác minh').click();
  await expect(button(driver, /^Mã hết hạn sau/)).toBeDisabled();
  const tooManyTries = { error: 'Vui lòng thử lại sau 30 giây.', retryAfterSec: 30 };
  await service.answer('POST', '/auth/driver/verify-registration-otp', { status: 429, body: tooManyTries });
  await enterCode(driver);
  await confirmCode();
  await closeNotice(driver, 'Vui lòng thử lại sau 30 giây.');
  await expect(button(driver, /^Thử lại sau 0:/)).toBeDisabled();
  await expect(button(driver, 'Nhập OTP')).toBeDisabled();
  await letPass(30_000, driver, service);
  await confirmCode();

  // As fast as people type: a moment after it has appeared, the field takes the cursor once more.
  await driver.getByLabel('Mật khẩu mới').pressSequentially('246810', { delay: 50 });
  await driver.getByLabel('Xác nhận mật khẩu').fill('246811');
  await expect(notice).toContainText('Xác nhận mật khẩu không khớp');
  await button(driver, 'OK').click();
  await expect(driver.getByLabel('Xác nhận mật khẩu')).toHaveValue('');
  await expect(driver.getByLabel('Xác nhận mật khẩu')).toBeFocused();
  await driver.keyboard.type('246810');
  await expectSignedIn(driver);
  expect(await accounts(service)).toMatchObject([{ pin: '246810' }]);
});

test('staff never gave out the code of an approved application: the driver asks for another one', async ({
  driver,
  service,
}) => {
  await service.changeSettings({ otpDelivery: { delivery: 'ADMIN', smsGateway: false, gatewayOutcome: null } });
  await service.play('applications', NEW_DRIVER, { as: 'operator', role: 'driver', step: 'approve' });
  await driver.clock.install();
  await driver.goto('/');
  await enterPhone(driver, NEW_DRIVER);
  await expect(driver.getByText('Mã do Zuvo cấp. Nhập mã khi nhận được.')).toBeVisible();
  await button(driver, 'Gửi lại mã xác minh').click();
  await closeNotice(driver, 'Mã do Zuvo cấp.');
  await letPass(2 * FIVE_MINUTES, driver, service);
  await button(driver, 'Gửi lại mã xác minh').click();
  await expect.poll(() => service.requests({ path: '/driver-applications/resend-otp' })).toHaveLength(1);
});

test('the account of an approved application is made, but the answer gets lost: the driver signs in with the new PIN', async ({
  driver,
  service,
}) => {
  await service.play('applications', NEW_DRIVER, { as: 'operator', role: 'driver', step: 'approve' });
  await driver.clock.install();
  await driver.goto('/');
  await proveNumber(driver);
  await button(driver, 'Nhập OTP').click();
  await driver.getByLabel('Mật khẩu mới').fill('246810');
  await service.answer('POST', '/auth/driver/complete-registration', { cut: 'after' });
  await withoutAnswer(driver, () => driver.getByLabel('Xác nhận mật khẩu').fill('246810'));
  await expect(dialog(driver)).toContainText('Số này đã có tài khoản tài xế. Hãy đăng nhập.');
  await button(driver, 'OK').click();
  await pinField(driver).fill('246810');
  await expectSignedIn(driver);
});
