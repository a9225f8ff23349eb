// Journeys import `test` from here. Its parameters give them a local service, and the phones of a rider and a driver.
import { type Browser, test as base, type Page } from '@playwright/test';
import type { Role } from '../service/base/fields.ts';
import { LocalService } from './localService.ts';

export { expect } from '@playwright/test';

interface Phones {
  /** The rider app's phone. It shows nothing until the test opens a page: `await rider.goto('/')`. */
  rider: Page;
  /** The driver app's phone. */
  driver: Page;
  /** Resets the service before every test. */
  freshService: undefined;
}

export const test = base.extend<Phones, { service: LocalService }>({
  service: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads from the pattern what a fixture needs.
    async ({}, use, { parallelIndex }) => {
      const service = await LocalService.start(Number(process.env.PORT ?? 4000) + 10 * parallelIndex);
      await use(service);
      service.stop();
    },
    { scope: 'worker' },
  ],

  freshService: [
    async ({ service }, use, info) => {
      await service.reset();
      service.takeOutput();
      await use(undefined);
      const output = service.takeOutput();
      if (info.status !== info.expectedStatus) await info.attach('local service', { body: output });
      else if (output.includes('Faulty request')) throw new Error(`The app broke the API reference.\n${output}`);
    },
    { auto: true },
  ],

  rider: ({ browser, service }, use) => withPhone(browser, service.riderApp, use),
  driver: ({ browser, service }, use) => withPhone(browser, service.driverApp, use),
});

/**
 * Stores a session on the phone, as an earlier sign-in would have done: the next page that the test opens is the home.
 * A driver has already taken the selfie of today.
 */
export async function startSignedIn(phone: Page, service: LocalService, role: Role, phoneNumber: string) {
  const { token, profile } = await service.signIn(role, phoneNumber);
  if (role === 'driver') {
    await service.changeAccount(role, phoneNumber, { verificationSelfieAt: new Date().toISOString() });
  }
  await phone.goto('/nothing.txt'); // on the app's origin, without the app
  await phone.evaluate(
    (stored) => {
      for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, value);
    },
    {
      auth_token: token,
      auth_profile: JSON.stringify(profile),
      '@zuvo/permission_introduction_v2/driver': 'seen',
      driver_selfie_last_driver_id: profile.id,
    },
  );
}

const BEN_THANH = { latitude: 10.7725, longitude: 106.698 };

async function withPhone(browser: Browser, baseURL: string, use: (phone: Page) => Promise<void>) {
  const context = await browser.newContext({ baseURL, geolocation: BEN_THANH, permissions: ['geolocation'] });
  await use(await context.newPage());
  await context.close();
}
