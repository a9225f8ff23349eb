// How long a page takes, in a browser as slow as a plain phone, until its first screen can be used.
import type { Browser } from '@playwright/test';

const CPU_SLOWDOWN = 4;

/** Opens the page with nothing in its cache; `stored` is what an earlier run left on the phone. */
export async function openFirstScreen(browser: Browser, address: string, stored: Record<string, string> = {}) {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, locale: 'vi-VN' });
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
  await page.addInitScript((entries) => {
    for (const [key, value] of Object.entries(entries)) localStorage.setItem(key, value);
  }, stored);

  await page.goto(address, { waitUntil: 'commit' });
  const measured = await page.evaluate(untilUsable);
  await context.close();
  return measured;
}

/** Runs in the page: waits until there is something to read and no splash over it. */
function untilUsable(): Promise<{ ms: number; kB: number }> {
  return new Promise((resolve) => {
    const look = () => {
      const text = document.getElementById('root')?.textContent;
      if (!text || document.querySelector('[data-testid=splash]')) return requestAnimationFrame(look);

      const loaded = performance.getEntries() as PerformanceResourceTiming[];
      const bytes = loaded.reduce((sum, { transferSize = 0 }) => sum + transferSize, 0);
      resolve({ ms: performance.now(), kB: bytes / 1000 });
    };
    look();
  });
}
