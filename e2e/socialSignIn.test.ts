// Riders who sign in with Google or Facebook, in a build that offers it.
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';
import { button, dialog, press } from './phone.ts';
import { chooseFirstPin, openAccount, phoneField, signOut } from './signIn.ts';

const NAME = 'Đỗ Thanh Mai'; // the rider's name at the other service
const OFFERED = '/?set.riderSocialSignIn=true&set.environment=staging'; // local builds never offer it

/** Accepts the terms, and presses `answer` on the page of the other service. */
async function goThrough(phone: Page, provider: string, answer: 'Tiếp tục' | 'Huỷ') {
  await button(phone, `Tiếp tục với ${provider}`).click();
  const sheet = phone.getByRole('dialog', { name: 'Tiếp tục đăng nhập' });
  await expect(sheet.getByRole('button', { name: 'Tiếp tục' })).toBeDisabled();
  await sheet.getByRole('checkbox').click({ position: { x: 20, y: 20 } });
  const opened = phone.waitForEvent('popup');
  await sheet.getByRole('button', { name: 'Tiếp tục' }).click();
  await (await opened).getByRole('link', { name: answer }).click();
}

test('a new rider signs in, and gets the same account the next time', async ({ rider, service }) => {
  await rider.goto(OFFERED);
  await goThrough(rider, 'Google', 'Huỷ');
  await expect(button(rider, 'Tiếp tục với Google')).toBeEnabled();
  await expect(dialog(rider)).toHaveCount(0);

  await service.answer('POST', '/auth/social/exchange', { cut: 'after' });
  await goThrough(rider, 'Google', 'Tiếp tục');
  await openAccount(rider);
  await expect(rider.getByText(NAME)).toBeVisible();
  await signOut(rider);
  await chooseFirstPin(rider, '246810');
  await expect(phoneField(rider)).toBeVisible();
  await goThrough(rider, 'Google', 'Tiếp tục');
  await press(rider, 'Để sau'); // the phone's permissions are explained again after a sign-out
  await openAccount(rider);
  await expect(rider.getByText(NAME)).toBeVisible();

  const state = (await service.call('GET', '/__local/state')) as { accounts: { accounts: object } };
  const names = Object.values(state.accounts.accounts).map(({ name }) => name);
  expect(names.filter((name) => name === NAME)).toHaveLength(1);
});
