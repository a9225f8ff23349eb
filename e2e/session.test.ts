// Signing in and out while answers get lost. The app must say what has really happened, and send nothing twice.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import { appIs, closeDialog, DRIVER, dialog, press, RIDER } from './phone.ts';
import {
  chooseFirstPin,
  codeField,
  enterPhone,
  home,
  openAccount,
  phoneField,
  pinField,
  signInWithPin,
  signOut,
  signOutButton,
  takeSelfie,
} from './signIn.ts';

const NO_CONNECTION = 'Mạng không ổn định. Vui lòng kiểm tra mạng rồi thử lại.';
const REPLACED = 'Tài khoản đã đăng nhập trên thiết bị khác nên thiết bị này đã đăng xuất.';
const LOCKED = 'Tài khoản đã bị khóa. Vui lòng liên hệ hỗ trợ zuvo.';

const signIn = (phone: Page) => signInWithPin(phone, RIDER);

test('the answer to a sign-in gets lost: each attempt is sent once, and the app says what has happened', async ({
  rider,
  service,
}) => {
  await service.answer('POST', '/auth/login', { cut: 'before' });
  await service.answer('POST', '/auth/login', { cut: 'after' });
  await signIn(rider);
  await expect(dialog(rider)).toHaveText(new RegExp(NO_CONNECTION));
  await closeDialog(rider);
  await pinField(rider).fill('123456');
  await expect.poll(() => service.requests({ path: '/auth/login' })).toHaveLength(2);
  // Another text, because the notice about the connection is shown once a minute at most.
  await expect(dialog(rider)).toHaveText(/Không kết nối được/);
  await closeDialog(rider);
  await pinField(rider).fill('123456');
  await expect(home(rider)).toBeVisible();
  expect(await service.requests({ path: '/auth/login' })).toHaveLength(3);
});

test('one account on two phones: the first one is told why it is signed out', async ({ rider, browser, service }) => {
  await signIn(rider);
  await expect(home(rider)).toBeVisible();
  const otherPhone = await browser.newPage({ baseURL: service.riderApp });
  await signIn(otherPhone);

  await expect(dialog(rider)).toHaveText(new RegExp(REPLACED));
  await closeDialog(rider);
  await expect(phoneField(rider)).toBeVisible();
  await expect(dialog(rider)).toHaveCount(0);
  await rider.reload();
  await expect(phoneField(rider)).toBeVisible();
  await expect(home(otherPhone)).toBeVisible();
  await otherPhone.close();
});

test('the server refuses the stored session: the app signs out, and says why if there is a reason', async ({
  rider,
  service,
}) => {
  for (const [refusal, text] of [
    [{ status: 401, body: { error: 'Phiên đã hết hạn.' } }, null],
    [{ status: 403, body: { code: 'ACCOUNT_LOCKED', error: 'Tài khoản đã bị khóa.' } }, LOCKED],
  ] as const) {
    await startSignedIn(rider, service, 'rider', RIDER);
    await service.answer('GET', '/platform/app-update-config', refusal);
    await rider.goto('/');
    await expect(phoneField(rider)).toBeVisible();
    if (text) await expect(dialog(rider)).toHaveText(new RegExp(text));
    else await expect(dialog(rider)).toHaveCount(0);
  }
});

test('an outdated app is covered by the update card, and still shows that the account is locked', async ({
  rider,
  service,
}) => {
  await service.changeSettings({ appUpdateConfig: { riderMinimumBuild: 42 } });
  await startSignedIn(rider, service, 'rider', RIDER);
  await rider.goto('/?set.applicationId=com.kivra.rider&set.nativeBuild=41');
  await expect(rider.getByText('Đã có phiên bản mới')).toBeVisible();
  for (let step = 0; step < 5; step += 1) {
    await rider.keyboard.press('Tab'); // the cursor must not reach the covered app
    await expect(rider.getByRole('dialog').locator(':focus')).toHaveCount(1);
  }

  await service.changeAccount('rider', RIDER, { locked: true });
  await service.emit('rider', RIDER, 'account:locked');
  await expect(dialog(rider)).toHaveText(new RegExp(LOCKED));
  await closeDialog(rider);
  await expect(phoneField(rider)).toBeVisible();
  await expect(rider.getByText('Đã có phiên bản mới')).toHaveCount(0);
});

test('signing out ends the session on the server once, and sends nothing with it afterwards', async ({
  rider,
  service,
}) => {
  await signIn(rider);
  await rider.waitForTimeout(2_000); // waits for the app's requests after the connection
  await signOut(rider);
  await expect(phoneField(rider)).toBeVisible();
  await rider.waitForTimeout(500);
  const sent = (await service.requests()).filter(({ headers }) => headers.authorization);
  expect(sent.at(-1)).toMatchObject({ method: 'POST', path: '/auth/logout' });
  expect(sent.filter(({ path }) => path === '/auth/logout')).toHaveLength(1);
});

for (const [role, number] of [
  ['rider', RIDER],
  ['driver', DRIVER],
] as const) {
  test(`a ${role} without a PIN must choose one before signing out, and can sign in with it`, async ({
    rider,
    driver,
    service,
  }) => {
    const phone = { rider, driver }[role];
    await service.changeAccount(role, number, { pin: null });
    await phone.goto('/');
    await enterPhone(phone, number);
    await codeField(phone).fill('123456');
    if (role === 'driver') {
      await takeSelfie(phone);
      await phone.getByRole('button', { name: 'Để sau' }).click(); // the phone's permissions
    }
    await openAccount(phone);
    await signOutButton(phone).click();
    await dialog(phone).getByRole('button', { name: 'Huỷ' }).click();
    await expect(signOutButton(phone)).toBeEnabled();

    await signOut(phone);
    await expect(phone.getByText('Tạo mật khẩu 6 số để đăng nhập lại sau khi đăng xuất.')).toBeVisible();
    await phone.getByRole('button', { name: 'Quay lại' }).click();
    await service.answer('GET', `/auth/${role}/pin`, { status: 500 });
    await signOut(phone);
    await expect(dialog(phone)).toHaveText(/Chưa đăng xuất được. Vui lòng thử lại./);
    await closeDialog(phone);

    await signOut(phone);
    // The PIN is saved, but the answer is an error.
    await service.answer('POST', `/auth/${role}/pin`, { status: 503, cut: 'after' });
    await chooseFirstPin(phone, '246810');
    await phone.getByRole('button', { name: 'Tiếp tục' }).click();
    await pinField(phone).fill('246810');
    if (role === 'driver') await takeSelfie(phone);
    await expect(home(phone)).toBeVisible();
  });
}

test('the next user of a phone sees nothing of the former one, who later finds their places again', async ({
  rider,
  service,
}) => {
  const places = JSON.stringify([{ label: '7 Hẻm Nhà An', lat: 10.7801, lng: 106.6951 }]);
  const openPlaces = async () => {
    await press(rider, 'Đặt xe ngay, nhận quà liền tay');
    await expect(rider.getByRole('tab', { name: 'Gần đây' })).toBeVisible();
  };
  const place = rider.getByText('7 Hẻm Nhà An');
  await signIn(rider);
  await expect(home(rider)).toBeVisible();
  // As an older version stored them.
  await rider.evaluate((stored) => localStorage.setItem('recent_destinations', stored), places);
  const message = { id: 'push-1', title: 'Minh Anh', body: 'Tôi đang tới.', data: {} };
  await appIs(rider, 'background');
  await rider.evaluate((push) => window.testDevice.send('notification', push), message);
  await appIs(rider, 'active');
  const shown = () => rider.evaluate(() => window.testDevice.send('shownNotifications')[0]);
  expect(await shown()).toHaveLength(1);
  await signOut(rider);
  await expect(phoneField(rider)).toBeVisible();
  expect(await shown()).toEqual([]);

  const next = '0998000000';
  await service.call('POST', '/__local/customers', { driver: DRIVER, books: 'nothing' });
  await service.changeAccount('rider', next, { pin: '123456' });
  await startSignedIn(rider, service, 'rider', next);
  await rider.goto('/');
  await press(rider, 'Để sau'); // the permissions are explained again after a sign-out
  await openPlaces();
  await expect(place).toHaveCount(0);

  await startSignedIn(rider, service, 'rider', RIDER);
  await rider.goto('/');
  await openPlaces();
  await expect(place).toBeVisible();
});
