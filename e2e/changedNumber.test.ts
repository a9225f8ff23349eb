// After an account has got another phone number, even if the app has not received the answer.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, CODE, closeDialog, DRIVER, press, RIDER, says } from './phone.ts';
import { codeField, enterPhone, home, openAccount, phoneField, pinField, signInWithPin } from './signIn.ts';

const NEW_PHONE = '0912345678';
const ELEVEN_MINUTES = 11 * 60_000; // after this, the former session has ended

/** Enters the new number with a photo, and waits for the field of the code. */
async function requestCode(phone: Page) {
  await phoneField(phone).fill(NEW_PHONE);
  const picker = phone.waitForEvent('filechooser');
  await press(phone, 'Chọn ảnh');
  await (await picker).setFiles('service/pictures/meeting-point.jpg');
  await press(phone, 'Gửi duyệt');
  await expect(codeField(phone)).toBeEditable();
}

/** The server accepts the code, and the app is closed before the answer arrives. */
async function closeDuringCheck(phone: Page, service: LocalService, role: 'rider' | 'driver') {
  const change = role === 'rider' ? '/me/rider-phone-change' : '/drivers/me/phone-change';
  await service.answer('POST', `${change}/verify`, { cut: 'after' });
  await codeField(phone).fill(CODE);
  await expect.poll(() => service.accounts(role, NEW_PHONE)).toHaveLength(1);
  await phone.goto('/nothing.txt');
}

const savedPhone = (phone: Page) => phone.evaluate(() => JSON.parse(localStorage.auth_profile).phone);

test('after a changed number, offers, messages and positions still work, and the next sign-in suggests the new number', async ({
  driver,
  service,
}) => {
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await driver.getByRole('switch', { name: 'Đã tắt' }).click();
  await says(driver, 'Đang hoạt động', 20_000);

  await openAccount(driver);
  await press(driver, /^Số điện thoại:/);
  await requestCode(driver);
  await codeField(driver).fill(CODE);
  await expect(codeField(driver)).toBeHidden();
  await service.moveClock(ELEVEN_MINUTES);

  const [{ rideId }] = (await service.call('POST', '/__local/customers', { driver: NEW_PHONE })) as {
    rideId: string;
  }[];
  await says(driver, /^Còn \d+ giây để nhận$/, 14_000);
  await press(driver, 'Nhận chuyến');
  await expect(button(driver, /^Nhắn tin cho/)).toBeVisible({ timeout: 15_000 });
  await driver.context().setGeolocation({ latitude: 10.7735, longitude: 106.698, accuracy: 5 });
  const lastReport = async () => (await service.requests({ path: '/drivers/me/location' })).at(-1)?.body;
  await expect.poll(lastReport).toMatchObject({ rideId, lat: 10.7735 });
  await service.play('rides', rideId, { as: 'rider', step: 'say', body: 'Tôi ở cổng số 2' });
  await expect(button(driver, /^Nhắn tin cho/)).toContainText('1');

  await service.emit('driver', NEW_PHONE, 'session:replaced');
  await closeDialog(driver);
  await expect(phoneField(driver)).toHaveValue(NEW_PHONE.slice(1));
});

test('a rider’s app is closed while the code is checked: after the next start, it has the new number', async ({
  rider,
  service,
}) => {
  await signInWithPin(rider, RIDER);
  await openAccount(rider);
  await press(rider, 'Thông tin cá nhân');
  await press(rider, /^Số điện thoại:/);
  await requestCode(rider);
  await closeDuringCheck(rider, service, 'rider');

  await rider.goto('/');
  await expect.poll(() => savedPhone(rider), { timeout: 15_000 }).toBe(NEW_PHONE);
  await service.moveClock(ELEVEN_MINUTES);
  await rider.reload();
  await openAccount(rider);
  await says(rider, NEW_PHONE);
});

test('the app is opened long after its number has changed: the sign-in suggests the new number, and accepts the old one', async ({
  rider,
  driver,
  service,
}) => {
  test.setTimeout(120_000);
  for (const [phone, role, number] of [
    [rider, 'rider', RIDER],
    [driver, 'driver', DRIVER],
  ] as const) {
    await startSignedIn(phone, service, role, number);
    await phone.evaluate(([key, last]) => localStorage.setItem(key, last), [`auth_last_phone_${role}`, number]);
    await phone.goto('/');
    await openAccount(phone);
    if (role === 'rider') await press(phone, 'Thông tin cá nhân');
    await press(phone, /^Số điện thoại:/);
    await requestCode(phone);
    await closeDuringCheck(phone, service, role);
  }
  await service.moveClock(ELEVEN_MINUTES);
  await driver.goto('/');
  await expect(phoneField(driver)).toHaveValue(NEW_PHONE.slice(1));

  await rider.goto('/');
  await enterPhone(rider, RIDER);
  await pinField(rider).fill('123456');
  await expect(home(rider)).toBeVisible();
  expect(await savedPhone(rider)).toBe(NEW_PHONE);
});
