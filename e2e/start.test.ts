// The app starts on the right screen, with any data that the last run may have stored.
import type { Locator, Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, dialog, RIDER } from './phone.ts';
import { home, phoneField } from './signIn.ts';

const signInAsRider = (phone: Page, service: LocalService) => startSignedIn(phone, service, 'rider', RIDER);

test('without a session, and with one', async ({ rider, service }) => {
  await rider.goto('/');
  await expect(phoneField(rider)).toBeVisible();

  await signInAsRider(rider, service);
  await rider.goto('/');
  await expect(home(rider)).toBeVisible();
  // Only the sign-in of this test.
  expect(await service.requests({ path: '/auth/login', method: 'POST' })).toHaveLength(1);

  const banner = button(rider, 'Đặt xe ngay, nhận quà liền tay');
  const widthOf = async (part: Locator) => Math.round((await part.boundingBox())?.width ?? 0);
  expect(await widthOf(banner.locator('[style*="home/banner"]'))).toBe(await widthOf(banner));
});

test('with a voucher link, and in the background before anything is drawn: the booking is open when the rider returns', async ({
  rider,
  service,
}) => {
  await signInAsRider(rider, service);
  await rider.addInitScript(() => {
    window.__testDevice = { appState: 'background' };
  });
  await rider.goto('/?voucher=chaoban');
  await rider.waitForTimeout(1_000);
  await expect(rider.getByTestId('splash')).toBeVisible();

  await rider.evaluate(() => window.testDevice.set('appState', 'active'));
  // Maps are slow without a graphics card.
  await expect(rider.getByTestId('splash')).toHaveCount(0, { timeout: 20_000 });
  await expect(button(rider, 'Về chỉnh điểm đi và điểm đến')).toBeVisible();
});

test('with a session of the other role: it is ended on the server and on the phone', async ({ driver, service }) => {
  await signInAsRider(driver, service);
  await driver.goto('/');
  await expect(phoneField(driver)).toBeVisible();
  await expect.poll(() => service.requests({ path: '/auth/logout' })).toHaveLength(1);
  await expect.poll(() => driver.evaluate(() => localStorage.getItem('auth_token'))).toBeNull();
});

test('with a damaged session', async ({ rider, service }) => {
  for (const damage of ['{"id":', '{"id":"","role":"rider"}', '"rider"']) {
    await signInAsRider(rider, service);
    await rider.evaluate((profile) => localStorage.setItem('auth_profile', profile), damage);
    await rider.goto('/');
    await expect(phoneField(rider)).toBeVisible();
  }
});

test('with a storage that does not answer: the app is signed out after a few seconds', async ({ rider, service }) => {
  await signInAsRider(rider, service);
  await rider.addInitScript(() => {
    window.__testDevice = { storageReads: 'hang', secureStorageReads: 'hang' };
  });
  await rider.goto('/');
  await expect(phoneField(rider)).toBeVisible({ timeout: 10_000 });
});

test('with a session, but without a connection: the home opens', async ({ rider, service }) => {
  await signInAsRider(rider, service);
  await service.weather({ seed: 1, cutBefore: 1 });
  await service.closeSockets();
  await rider.goto('/');
  await expect(home(rider)).toBeVisible();

  await service.weather({});
  await service.openSockets();
  await rider.reload();
  await expect(home(rider)).toBeVisible();
  await expect(dialog(rider)).toHaveCount(0);
});

test('with a session, and a failed check for updates: the check is not repeated during the start', async ({
  rider,
  service,
}) => {
  await signInAsRider(rider, service);
  await service.answer('GET', '/platform/app-update-config', { status: 503, times: 10 });
  await rider.goto('/');
  await expect(home(rider)).toBeVisible();
  await expect(rider.getByTestId('splash')).toHaveCount(0);
  expect(await service.requests({ path: '/platform/app-update-config' })).toHaveLength(1);
});

test('with a session, and a slow check for updates: after the splash, the app says that it is checking, and then shows the home', async ({
  rider,
  service,
}) => {
  await signInAsRider(rider, service);
  await service.answer('GET', '/platform/app-update-config', { delayMs: 20_000 });
  await rider.addInitScript(() => {
    const shown: string[] = [];
    Object.assign(window, { shown });
    const look = () => {
      const isSplash = document.querySelector('[data-testid=splash]') !== null;
      const isCheck = document.body?.textContent?.includes('Đang kiểm tra phiên bản');
      const now = isCheck ? 'check' : isSplash ? 'splash' : 'home';
      const hasBegun = isSplash || shown.length > 0;
      if (hasBegun && shown.at(-1) !== now) shown.push(now);
      requestAnimationFrame(look);
    };
    look();
  });
  await rider.goto('/');
  const shown = () => rider.evaluate(() => (window as unknown as { shown: string[] }).shown);
  await expect.poll(shown, { timeout: 15_000 }).toContain('home');
  expect(await shown()).toEqual(['splash', 'check', 'home']);
});
