import { type ChildProcess, fork } from 'node:child_process';
import { type Page, test } from '@playwright/test';

/** Serves the gallery for the tests of one file. Each file needs an offset of its own, from 3 to 9. */
export function serveGallery(portOffset: number) {
  const port = Number(process.env.PORT ?? 4000) + portOffset;
  let gallery: ChildProcess;

  test.describe.configure({ mode: 'default' }); // one gallery for all

  test.beforeAll(async () => {
    gallery = fork('scripts/gallery.ts', { env: { ...process.env, PORT: String(port) }, stdio: 'pipe' });
    await new Promise<void>((started, failed) => {
      gallery.stdout?.on('data', (text) => String(text).includes('http://') && started());
      gallery.once('exit', () => failed(new Error('The gallery did not start.')));
    });
  });

  test.afterAll(() => {
    gallery.kill();
  });

  return { open: (page: Page, name: string) => page.goto(`http://localhost:${port}/?page=${name}`) };
}
