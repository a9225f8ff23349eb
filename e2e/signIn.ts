// The way from the phone number to the home screen, for journeys that begin with it.
import type { Page } from '@playwright/test';

/** The field of the first screen that somebody sees who is not signed in. */
export const phoneField = (phone: Page) => phone.getByRole('textbox', { name: 'Số điện thoại' });
export const pinField = (phone: Page) => phone.getByLabel('Mật khẩu 6 số');

export async function enterPhone(phone: Page, number: string) {
  await phoneField(phone).fill(number);
  await phone.getByRole('button', { name: 'Tiếp tục' }).click();
}

export async function signInWithPin(phone: Page, number: string, pin = '123456') {
  await phone.goto('/');
  await enterPhone(phone, number);
  await pinField(phone).fill(pin);
}
