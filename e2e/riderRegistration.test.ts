// A new rider registers, from the phone number to the first signed-in screen. There must always be one account.
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { appIs, CODE, closeDialog, dialog, FIVE_MINUTES, letPass, RIDER, tabTo } from './phone.ts';
import { codeField, enterPhone, expectSignedIn, phoneField, withoutAnswer } from './signIn.ts';

/**
 * No rider account has this number when a test starts, so the accounts counted later are those
 * made by the test.
 */
const NUMBER = '0912345678';

const nameField = (rider: Page) => rider.getByLabel('Tên hiển thị');
const emailField = (rider: Page) => rider.getByLabel('Gmail');
const referralField = (rider: Page) => rider.getByLabel('Mã giới thiệu');
const consent = (rider: Page) => rider.getByRole('checkbox');
const registerButton = (rider: Page) => rider.getByRole('button', { name: 'Đăng ký' });

/**
 * Asks the service and not the screen, because after a lost answer the two can differ.
 */
const accounts = (service: LocalService) => service.accounts('rider', NUMBER);

/**
 * Goes from the phone screen to the form, so a page has to be open already. Waiting for the cursor
 * in the name field makes sure that the form is ready for entries.
 */
async function openForm(rider: Page) {
  await enterPhone(rider, NUMBER);
  await codeField(rider).fill(CODE);
  await expect(nameField(rider)).toBeFocused();
}

/**
 * The consent is clicked, which toggles it. Calling this on a form that has kept its tick would
 * take the consent away.
 */
async function fillIn(rider: Page, name = 'Thanh Hương') {
  await nameField(rider).fill(name);
  await consent(rider).click();
}

test('the registration works by keyboard alone, and each field gets the cursor in turn', async ({ rider, service }) => {
  // Smaller than the form, which must not be scrolled when it opens.
  await rider.setViewportSize({ width: 360, height: 740 });
  await rider.goto('/');
  await expect(phoneField(rider)).toBeFocused();
  await rider.keyboard.type(NUMBER);
  await rider.keyboard.press('Enter');
  await expect(codeField(rider)).toBeFocused();
  // The code is sent as soon as its last digit is typed, without Enter. After the refusal the
  // right code can be typed at once, with nothing to delete first.
  await rider.keyboard.type('000000');
  await expect(rider.getByText('Mã xác minh chưa đúng.')).toBeVisible();
  await rider.keyboard.type(CODE);
  await expect(nameField(rider)).toBeFocused();
  await rider.waitForTimeout(400); // time enough for the form to scroll to its field
  // A ratio of 1 asks for the whole heading to be in view, so even a small scroll of the form
  // fails the test.
  await expect(rider.getByText('Thông tin tài khoản')).toBeInViewport({ ratio: 1 });
  await rider.keyboard.type('Nguyễn Thị Thanh Hương');
  await rider.keyboard.press('Tab');
  await rider.keyboard.type('thanhhuong@gmail.com');
  // The first Tab goes to the referral code, which stays empty, and the second to the consent.
  await rider.keyboard.press('Tab');
  await rider.keyboard.press('Tab');
  await expect(consent(rider)).toBeFocused();
  // Enter has to tick the box here. A plain HTML checkbox reacts to the space bar only.
  await rider.keyboard.press('Enter');
  await expect(consent(rider)).toBeChecked();
  await tabTo(rider, registerButton(rider));
  await rider.keyboard.press('Enter');
  await expectSignedIn(rider);
  // The arrays must have the same length as the expected ones: exactly one account, with exactly
  // two acceptances, whatever these contain.
  expect(await accounts(service)).toMatchObject([
    { name: 'Nguyễn Thị Thanh Hương', email: 'thanhhuong@gmail.com', acceptances: [{}, {}] },
  ]);
});

test('the app is closed at every step: the code can still be used, and the form keeps its entries', async ({
  rider,
  service,
}) => {
  await rider.goto('/');
  await enterPhone(rider, NUMBER);
  // The code field shows that the code has been requested. A reload before that could interrupt
  // the request.
  await expect(codeField(rider)).toBeFocused();
  await rider.reload();
  // The field holds the number without its leading zero: '0912345678' is shown as '912345678'.
  await expect(phoneField(rider)).toHaveValue(NUMBER.slice(1));
  await rider.getByRole('button', { name: 'Tiếp tục' }).click();
  await expect(codeField(rider)).toBeFocused();
  // Pressing the button again after the reload did not request a second code. The first one is
  // still valid and is used below.
  expect(await service.requests({ path: '/auth/registration-phone/request' })).toHaveLength(1);

  await codeField(rider).fill(CODE);
  await fillIn(rider);
  await emailField(rider).fill('thanhhuong@gmail.com');
  await referralField(rider).fill('minhánh-8'); // Vietnamese keyboards add accents
  await rider.waitForTimeout(400); // entries are stored after a short pause
  await rider.reload();
  // The number has to be proved again after a reload, and the same code is accepted once more. The
  // stored entries come back when the form opens.
  await openForm(rider);
  await expect(nameField(rider)).toHaveValue('Thanh Hương');
  await expect(emailField(rider)).toHaveValue('thanhhuong@gmail.com');
  // The code is stored without accent and hyphen and in capitals: 'minhánh-8' becomes 'MINHANH8'.
  await expect(referralField(rider)).toHaveValue('MINHANH8');
  // The consent was kept as well, so fillIn() must not be called again: its click would remove the
  // tick.
  await expect(consent(rider)).toBeChecked();
  await registerButton(rider).click();
  await expectSignedIn(rider);
  await rider.reload();
  await expectSignedIn(rider);
  expect(await accounts(service)).toHaveLength(1);
});

test('requests and answers get lost while the code is requested and checked', async ({ rider, service }) => {
  const NO_ANSWER = /kiểm tra lại kết nối mạng/;
  // Queues two losses for the same path: the first request does not arrive, and the next one is
  // handled but its answer is lost.
  const loseTwice = async (path: string) => {
    for (const cut of ['before', 'after'] as const) await service.answer('POST', path, { cut });
  };
  // Installed before the page loads, so that the page's timers run on the test's clock from the
  // beginning.
  await rider.clock.install();
  await rider.goto('/');
  await service.answer('POST', '/auth/registration-phone/request', { cut: 'before' });
  await withoutAnswer(rider, () => enterPhone(rider, NUMBER));
  await expect(dialog(rider)).toHaveText(NO_ANSWER);
  await closeDialog(rider);
  await service.answer('POST', '/auth/registration-phone/request', { cut: 'after' });
  await withoutAnswer(rider, () => rider.getByRole('button', { name: 'Gửi lại mã xác minh' }).click());
  // The app finds the code that was sent.
  await expect(codeField(rider)).toBeFocused();

  // The rider enters the code twice and sees one dialog, although two losses are waiting. The app
  // therefore has to get over at least one of them without the rider's help.
  await loseTwice('/auth/registration-phone/verify');
  await withoutAnswer(rider, () => codeField(rider).fill(CODE));
  await expect(dialog(rider)).toHaveText(NO_ANSWER);
  await closeDialog(rider);
  await codeField(rider).fill(CODE);
  await expect(nameField(rider)).toBeFocused();
});

test('answers to the registration get lost: a rider whose account was made is led to the sign-in', async ({
  rider,
  service,
}) => {
  const path = '/auth/rider/register-direct';
  await rider.goto('/');
  await openForm(rider);
  await fillIn(rider);
  // The names of the rounds are there for the reader only. Each round sets its own loss before the
  // press, and since neither request arrives, there is no account afterwards.
  for (const _press of ['first', 'second within the minute']) {
    await service.answer('POST', path, { cut: 'before' });
    await registerButton(rider).click();
    await expect(dialog(rider)).toHaveText(/Vui lòng kiểm tra mạng rồi thử lại/);
    await closeDialog(rider);
  }
  expect(await accounts(service)).toHaveLength(0);
  await expect(nameField(rider)).toHaveValue('Thanh Hương');

  // Now the account is made, but the rider sees an error as before. Only the count at the service
  // shows the difference.
  await service.answer('POST', path, { cut: 'after' });
  await registerButton(rider).click();
  await closeDialog(rider);
  expect(await accounts(service)).toHaveLength(1);
  // Registering once more must not make a second account. The app notices that the number is taken
  // and offers the sign-in.
  await registerButton(rider).click();
  await expect(rider.getByText('Số này đã có tài khoản khách. Hãy đăng nhập.')).toBeVisible();
  await rider.getByRole('link', { name: 'Đổi số' }).click();
  // The number is still filled in, so the rider only has to continue. The code then signs in to
  // the existing account and does not open the form.
  await rider.getByRole('button', { name: 'Tiếp tục' }).click();
  await codeField(rider).fill(CODE);
  await expectSignedIn(rider);
  expect(await accounts(service)).toHaveLength(1);
});

test('the code expires, and later the proof of the number: both are renewed, and the form is then sent by itself', async ({
  rider,
  service,
}) => {
  await rider.clock.install();
  await rider.goto('/');
  await enterPhone(rider, NUMBER);
  // Two digits are not a whole code, so nothing is sent, and the code expires while the rider is
  // still typing it.
  await codeField(rider).fill('12');
  await letPass(FIVE_MINUTES, rider, service);
  await expect(dialog(rider)).toHaveText(/Vui lòng yêu cầu mã mới/);
  await closeDialog(rider);
  await rider.getByRole('button', { name: 'Gửi lại mã xác minh' }).click();
  await expect(codeField(rider)).toBeFocused();
  await codeField(rider).fill(CODE);

  await fillIn(rider);
  // Only the service's clock moves on by a day. The page does not notice, so the expired proof
  // comes to light when the form is sent.
  await service.moveClock(24 * 3600_000);
  await registerButton(rider).click();
  // The button is not pressed again: once the number is proved anew, the app sends the waiting
  // form itself.
  await codeField(rider).fill(CODE);
  await expectSignedIn(rider);
  expect(await accounts(service)).toHaveLength(1);
});

test('the latest invite link fills in its code, and the new account gets that inviter', async ({ rider, service }) => {
  // The account behind the second link. Its id is compared with the inviter of the new account at
  // the end.
  const [minhAnh] = await service.accounts('rider', RIDER);
  await rider.goto('/?invite=vanhung6');
  await openForm(rider);
  await expect(referralField(rider)).toHaveValue('VANHUNG6');
  // An entry made by hand gives way to a link that is opened later.
  await referralField(rider).fill('khac');
  // Delivers a link while the app is already running. The first one came with the address of the
  // page, so both ways are covered.
  await rider.evaluate(() => window.testDevice.send('url', 'kivra-local://invite/minhanh8'));
  await expect(referralField(rider)).toHaveValue('MINHANH8');
  await fillIn(rider);
  await registerButton(rider).click();
  await expectSignedIn(rider);
  expect(await accounts(service)).toMatchObject([{ referrerId: minhAnh.id }]);
  // A used invite must not stay in the storage, where it could be applied again later. The removal
  // may follow shortly after the sign-in, so it is polled.
  await expect.poll(() => rider.evaluate(() => localStorage.getItem('pending_referral_invite'))).toBeNull();
  await expect(dialog(rider)).toHaveCount(0);
});

test('refused entries are explained at their fields, and the form keeps all entries', async ({ rider, service }) => {
  await rider.goto('/');
  await openForm(rider);
  // An empty form shows both missing entries at once and stays on the phone: the number of checks
  // is still one.
  await registerButton(rider).click();
  await expect(rider.getByText('Nhập tên hiển thị.')).toBeVisible();
  await expect(rider.getByText('Vui lòng đồng ý với điều khoản để đăng ký.')).toBeVisible();
  expect(await service.requests({ path: '/auth/phone/check' })).toHaveLength(1); // only the request of the first screen

  await fillIn(rider);
  // No answer is set up for this one: the service itself does not know the code.
  await referralField(rider).fill('KHONGCO');
  await registerButton(rider).click();
  await expect(rider.getByText('Mã giới thiệu không hợp lệ')).toBeVisible();

  // The referral code is optional. It is emptied so that the unknown code does not cause a refusal
  // of its own below.
  await referralField(rider).fill('');
  await emailField(rider).fill('thanhhuong@gmail.com');
  const path = '/auth/rider/register-direct';
  // Pairs of a prepared answer and the text the rider must read. The two known codes get the app's
  // own words, the 422 shows the words sent by the service, and the 500 with an empty body gets a
  // general text.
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
    // Some refusals appear at a field and others in a dialog, which has to be closed before the
    // next press. count() does not wait, but the text is already visible at this point.
    if (await dialog(rider).count()) await closeDialog(rider);
  }
  await expect(nameField(rider)).toHaveValue('Thanh Hương');
  // No prepared answer is left, so the same entries now go through, without being typed again.
  await registerButton(rider).click();
  await expectSignedIn(rider);
  expect(await accounts(service)).toHaveLength(1);
});

test('the rider leaves the app while the form is checked: nothing is sent, and the form keeps its entries', async ({
  rider,
  service,
}) => {
  await rider.goto('/');
  await openForm(rider);
  await fillIn(rider);
  // The delay keeps the check running long enough for the app to be sent to the background
  // meanwhile.
  await service.answer('POST', '/auth/phone/check', { delayMs: 500 });
  await registerButton(rider).click();
  // The locked field shows that the check has begun. Without this wait the app could leave before
  // anything was under way.
  await expect(nameField(rider)).not.toBeEditable();
  await appIs(rider, 'background');
  // The form is unlocked while the app is still in the background, so the rider finds it ready on
  // coming back.
  await expect(nameField(rider)).toBeEditable();
  await appIs(rider, 'active');
  expect(await accounts(service)).toHaveLength(0);
  await expect(dialog(rider)).toHaveCount(0);
  // The interrupted try does not stand in the way of a new one, which makes the only account.
  await registerButton(rider).click();
  await expectSignedIn(rider);
  expect(await accounts(service)).toHaveLength(1);
});
