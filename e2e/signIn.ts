// The way from the phone number to the home screen, for journeys that begin with it.
import { expect, type Page } from '@playwright/test';

/** The field of the first screen that a user sees who is not signed in. */
export const phoneField = (phone: Page) => phone.getByRole('textbox', { name: 'Số điện thoại' });
export const pinField = (phone: Page) => phone.getByLabel('Mật khẩu 6 số');
export const codeField = (phone: Page) => phone.getByRole('textbox', { name: 'Mã xác minh' });

export async function enterPhone(phone: Page, number: string) {
  await phoneField(phone).fill(number);
  await phone.getByRole('button', { name: 'Tiếp tục' }).click();
}

export async function signInWithPin(phone: Page, number: string, pin = '123456') {
  await phone.goto('/');
  await enterPhone(phone, number);
  await pinField(phone).fill(pin);
}

/** A button that only the home screen has: the rider's bell, the driver's menu. */
export const home = (phone: Page) => phone.getByRole('button', { name: /^(Thông báo|Mở menu tài xế)/ });

export const signOutButton = (phone: Page) => phone.getByRole('button', { name: 'Đăng xuất' });

/** The text of the selfie screen, which a driver sees after the sign-in until they nod. */
export const selfieInstruction = (driver: Page) => driver.getByText('Gật đầu xuống');

/** The driver holds still, and nods into the camera. */
export async function takeSelfie(driver: Page) {
  await expect(selfieInstruction(driver)).toBeVisible();
  await expect(async () => {
    for (const pitch of [0, 0, 0, 0, 0, 15, 18]) {
      await driver.evaluate((angle) => window.testDevice.send('faces', [{ pitch: angle, yaw: 0, roll: 0 }]), pitch);
    }
    await expect(selfieInstruction(driver)).toBeHidden({ timeout: 500 }); // the camera takes a moment to start
  }).toPass();
}

/** Opens the page with the sign-out: for riders a tab, for drivers in the menu. */
export async function openAccount(phone: Page) {
  const accountTab = phone.getByRole('tab', { name: 'Tài khoản' });
  const driverMenu = phone.getByRole('button', { name: 'Mở menu tài xế' });
  await accountTab.or(driverMenu).or(signOutButton(phone)).first().waitFor();
  if (await signOutButton(phone).isVisible()) return;
  if (await accountTab.isVisible()) return accountTab.click();
  await driverMenu.click();
  await phone.getByRole('button', { name: 'Thông tin cá nhân', exact: true }).click();
}

/** Opens the settings: for riders in the tab of the account, for drivers in the menu. */
export async function openSettings(phone: Page) {
  const accountTab = phone.getByRole('tab', { name: 'Tài khoản' });
  await accountTab.or(phone.getByRole('button', { name: 'Mở menu tài xế' })).click();
  await phone.getByRole('button', { name: 'Cài đặt', exact: true }).click();
}

export async function signOut(phone: Page) {
  await openAccount(phone);
  await signOutButton(phone).click();
  await phone.getByRole('alertdialog').getByRole('button', { name: 'Đăng xuất' }).click();
}

/** Chooses the PIN that the app asks for at the sign-out if the account has none. */
export async function chooseFirstPin(phone: Page, pin: string) {
  await phone.getByLabel('Mật khẩu mới').fill(pin);
  await phone.getByLabel('Xác nhận mật khẩu').fill(pin);
  await phone.getByRole('button', { name: 'Lưu và đăng xuất' }).click();
}

/** Checks that the phone has a session and that no field of the sign-in is shown. */
export async function expectSignedIn(phone: Page) {
  await expect.poll(() => phone.evaluate(() => localStorage.getItem('auth_token'))).not.toBeNull();
  for (const field of [phoneField, pinField, codeField]) await expect(field(phone)).toHaveCount(0);
}

/** Sends a request whose answer gets lost, and skips the ten seconds in which the app waits for the connection. */
export async function withoutAnswer(phone: Page, act: () => Promise<void>) {
  const lost = phone.waitForEvent('requestfailed');
  await act();
  await lost;
  await phone.clock.fastForward(9_500);
}
