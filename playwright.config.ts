import { defineConfig } from '@playwright/test';
import { findChromium } from './scripts/chromium.ts';

export default defineConfig({
  testDir: 'e2e',
  workers: '75%', // of the processor's cores
  fullyParallel: true,
  timeout: 90_000,
  retries: 1, // for a busy machine. A journey that passes only then is listed as flaky: mend it
  expect: {
    timeout: 15_000, // the first map is slow without a graphics card
    toPass: { timeout: 20_000 },
  },
  reporter: [['list']],
  use: {
    actionTimeout: 20_000,
    viewport: { width: 412, height: 915 },
    locale: 'vi-VN',
    timezoneId: 'Asia/Ho_Chi_Minh',
    hasTouch: true,
    screenshot: 'only-on-failure',
    launchOptions: {
      executablePath: findChromium() ?? undefined,
      args: [
        '--use-gl=swiftshader',
        '--enable-unsafe-swiftshader',
        '--use-fake-device-for-media-stream', // a camera for the driver's selfie
        '--use-fake-ui-for-media-stream',
      ],
    },
  },
});
