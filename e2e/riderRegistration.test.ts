// A new rider, from the phone number to the first signed-in screen: whatever happens on the way, one account comes of it.
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { appIs, CODE, closeDialog, dialog, FIVE_MINUTES, letPass, RIDER } from './phone.ts';
import { codeField, enterPhone, expectSignedIn, phoneField, withoutAnswer } from './signIn.ts';

const NUMBER = '0912345678';

const nameField = (rider: Page) => rider.getByLabel('Tên hiển thị');
const emailField = (rider: Page) => rider.getByLabel('Gmail');
const referralField = (rider: Page) => rider.getByLabel('Mã giới thiệu');
const consent = (rider: Page) => rider.getByRole('checkbox');
const registerButton = (rider: Page) => rider.getByRole('button', { name: 'Đăng ký' });

const accounts = (service: LocalService) => service.accounts('rider', NUMBER);

async function openForm(rider: Page) {
  await enterPhone(rider, NUMBER);
  await codeField(rider).fill(CODE);
  await expect(nameField(rider)).toBeFocused();
}

async function fillIn(rider: Page, name = 'Thanh Hương') {
  await nameField(rider).fill(name);
  await consent(rider).click();
}

test('by keyboard alone: each field takes the cursor when its turn has come', async ({ rider, service }) => {
  await rider.setViewportSize({ width: 360, height: 740 }); // the form is longer than this, and could open scrolled
  await rider.goto('/');
  await expect(phoneField(rider)).toBeFocused();
  await rider.keyboard.type(NUMBER);
  await rider.keyboard.press('Enter');
  await expect(codeField(rider)).toBeFocused();
  await rider.keyboard.type('000000');
  await expect(rider.getByText('Mã xác minh chưa đúng.')).toBeVisible();
  await rider.keyboard.type(CODE);
  await expect(nameField(rider)).toBeFocused();
  await rider.waitForTimeout(400); // enough for a form that moves to its field
  await expect(rider.getByText('Thông tin tài khoản')).toBeInViewport({ ratio: 1 });
  await rider.keyboard.type('Nguyễn Thị Thanh Hương');
  await rider.keyboard.press('Tab');
  await rider.keyboard.type('thanhhuong@gmail.com');
  await rider.keyboard.press('Tab');
  await rider.keyboard.press('Tab');
  await expect(consent(rider)).toBeFocused();
  await rider.keyboard.press('Enter');
  await expect(consent(rider)).toBeChecked();
  while (!(await registerButton(rider).evaluate((button) => button === document.activeElement))) {
    await rider.keyboard.press('Tab');
  }
  await rider.keyboard.press('Enter');
  await expectSignedIn(rider);
  expect(await accounts(service)).toMatchObject([
    { name: 'Nguyễn Thị Thanh Hương', email: 'thanhhuong@gmail.com', acceptances: [{}, {}] },
  ]);
});

test('the app is closed at every step: the code stays good, and the form comes back as it was', async ({
  rider,
  service,
}) => {
  await rider.goto('/');
  await enterPhone(rider, NUMBER);
  await expect(codeField(rider)).toBeFocused();
  await rider.reload();
  await expect(phoneField(rider)).toHaveValue(NUMBER.slice(1));
  await rider.getByRole('button', { name: 'Tiếp tục' }).click();
  await expect(codeField(rider)).toBeFocused();
  expect(await service.requests({ path: '/auth/registration-phone/request' })).toHaveLength(1);

  await codeField(rider).fill(CODE);
  await fillIn(rider);
  await emailField(rider).fill('thanhhuong@gmail.com');
  await referralField(rider).fill('minhánh-8'); // as Vietnamese keyboards write it
  await rider.waitForTimeout(400); // typing is saved when it pauses
  await rider.reload();
  await openForm(rider);
  await expect(nameField(rider)).toHaveValue('Thanh Hương');
  await expect(emailField(rider)).toHaveValue('thanhhuong@gmail.com');
  await expect(referralField(rider)).toHaveValue('MINHANH8');
  await expect(consent(rider)).toBeChecked();
  await registerButton(rider).click();
  await expectSignedIn(rider);
  await rider.reload();
  await expectSignedIn(rider);
  expect(await accounts(service)).toHaveLength(1);
});

test('answers around the code are lost, before and after the server has acted', async ({ rider, service }) => {
  const NO_ANSWER = /kiểm tra lại kết nối mạng/;
  const loseTwice = async (path: string) => {
    for (const cut of ['before', 'after'] as const) await service.answer('POST', path, { cut });
  };
  await rider.clock.install();
  await rider.goto('/');
  await service.answer('POST', '/auth/registration-phone/request', { cut: 'before' });
  await withoutAnswer(rider, () => enterPhone(rider, NUMBER));
  await expect(dialog(rider)).toHaveText(NO_ANSWER);
  await closeDialog(rider);
  await service.answer('POST', '/auth/registration-phone/request', { cut: 'after' });
  await withoutAnswer(rider, () => rider.getByRole('button', { name: 'Gửi lại mã xác minh' }).click());
  // the code that went out is found again
  await expect(codeField(rider)).toBeFocused();

  await loseTwice('/auth/registration-phone/verify');
  await withoutAnswer(rider, () => codeField(rider).fill(CODE));
  await expect(dialog(rider)).toHaveText(NO_ANSWER);
  await closeDialog(rider);
  await codeField(rider).fill(CODE);
  await expect(nameField(rider)).toBeFocused();
});

test('answers to the registration are lost: whoever has the account by then is led to the sign-in', async ({
  rider,
  service,
}) => {
  const path = '/auth/rider/register-direct';
  await rider.goto('/');
  await openForm(rider);
  await fillIn(rider);
  for (const _press of ['first', 'second within the minute']) {
    await service.answer('POST', path, { cut: 'before' });
    await registerButton(rider).click();
    await expect(dialog(rider)).toHaveText(/Vui lòng kiểm tra mạng rồi thử lại/);
    await closeDialog(rider);
  }
  expect(await accounts(service)).toHaveLength(0);
  await expect(nameField(rider)).toHaveValue('Thanh Hương');

  await service.answer('POST', path, { cut: 'after' });
  await registerButton(rider).click();
  await closeDialog(rider);
  expect(await accounts(service)).toHaveLength(1);
  await registerButton(rider).click();
  await expect(rider.getByText('Số này đã có tài khoản khách. Hãy đăng nhập.')).toBeVisible();
  await rider.getByRole('link', { name: 'Đổi số' }).click();
  await rider.getByRole('button', { name: 'Tiếp tục' }).click();
  await codeField(rider).fill(CODE);
  await expectSignedIn(rider);
  expect(await accounts(service)).toHaveLength(1);
});

test('the code lapses, and later the proof of the number: both are renewed, and the form goes on by itself', async ({
  rider,
  service,
}) => {
  await rider.clock.install();
  await rider.goto('/');
  await enterPhone(rider, NUMBER);
  await codeField(rider).fill('12');
  await letPass(FIVE_MINUTES, rider, service);
  await expect(dialog(rider)).toHaveText(/Vui lòng yêu cầu mã mới/);
  await closeDialog(rider);
  await rider.getByRole('button', { name: 'Gửi lại mã xác minh' }).click();
  await expect(codeField(rider)).toBeFocused();
  await codeField(rider).fill(CODE);

  await fillIn(rider);
  await service.moveClock(24 * 3600_000);
  await registerButton(rider).click();
  await codeField(rider).fill(CODE);
  await expectSignedIn(rider);
  expect(await accounts(service)).toHaveLength(1);
});

test('the newest invite link fills in its code, and the new account belongs to who sent it', async ({
  rider,
  service,
}) => {
  const [minhAnh] = await service.accounts('rider', RIDER);
  await rider.goto('/?invite=vanhung6');
  await openForm(rider);
  await expect(referralField(rider)).toHaveValue('VANHUNG6');
  await referralField(rider).fill('khac');
  await rider.evaluate(() => window.testDevice.send('url', 'kivra-local://invite/minhanh8'));
  await expect(referralField(rider)).toHaveValue('MINHANH8');
  await fillIn(rider);
  await registerButton(rider).click();
  await expectSignedIn(rider);
  expect(await accounts(service)).toMatchObject([{ referrerId: minhAnh.id }]);
  await expect.poll(() => rider.evaluate(() => localStorage.getItem('pending_referral_invite'))).toBeNull();
  await expect(dialog(rider)).toHaveCount(0);
});

test('what the server refuses stands at its field, and nothing typed is lost', async ({ rider, service }) => {
  await rider.goto('/');
  await openForm(rider);
  await registerButton(rider).click();
  await expect(rider.getByText('Nhập tên hiển thị.')).toBeVisible();
  await expect(rider.getByText('Vui lòng đồng ý với điều khoản để đăng ký.')).toBeVisible();
  expect(await service.requests({ path: '/auth/phone/check' })).toHaveLength(1); // that of the phone entry

  await fillIn(rider);
  await referralField(rider).fill('KHONGCO');
  await registerButton(rider).click();
  await expect(rider.getByText('Mã giới thiệu không hợp lệ')).toBeVisible();

  await referralField(rider).fill('');
  await emailField(rider).fill('thanhhuong@gmail.com');
  const path = '/auth/rider/register-direct';
  const refusals = [
    [{ status: 409, body: { code: 'EMAIL_ALREADY_REGISTERED' } }, 'Gmail này đã được dùng để đăng ký.'],
    [{ status: 409, body: { code: 'REFERRAL_CODE_INACTIVE' } }, 'Mã giới thiệu không hợp lệ'],
    [{ status: 422, body: { error: 'Tên hiển thị đã bị từ chối.' } }, 'Tên hiển thị đã bị từ chối.'],
    [{ status: 500, body: {} }, 'Máy chủ đang bận hoặc tạm gián đoạn. Vui lòng thử lại.'],
  ] as const;
  for (const [refusal, text] of refusals) {
    await service.answer('POST', path, refusal);
    await registerButton(rider).click();
    await expect(rider.getByText(text)).toBeVisible();
    if (await dialog(rider).count()) await closeDialog(rider);
  }
  await expect(nameField(rider)).toHaveValue('Thanh Hương');
  await registerButton(rider).click();
  await expectSignedIn(rider);
  expect(await accounts(service)).toHaveLength(1);
});

test('the app is left while the form is checked: nothing is sent, and the form waits as it was', async ({
  rider,
  service,
}) => {
  await rider.goto('/');
  await openForm(rider);
  await fillIn(rider);
  await service.answer('POST', '/auth/phone/check', { delayMs: 500 });
  await registerButton(rider).click();
  await expect(nameField(rider)).not.toBeEditable();
  await appIs(rider, 'background');
  await expect(nameField(rider)).toBeEditable();
  await appIs(rider, 'active');
  expect(await accounts(service)).toHaveLength(0);
  await expect(dialog(rider)).toHaveCount(0);
  await registerButton(rider).click();
  await expectSignedIn(rider);
  expect(await accounts(service)).toHaveLength(1);
});
