// How long a page takes, in a browser as slow as a plain phone, until its first screen can be used.
import type { Browser } from '@playwright/test';

const CPU_SLOWDOWN = 4;

interface PageToOpen {
  address: string;
  /** Stands on the first screen once it can be used. */
  text: string;
  /** What an earlier run left on the phone. */
  stored?: Record<string, string>;
}

/** Opens the page with nothing in its cache. */
export async function openFirstScreen(browser: Browser, { address, text, stored = {} }: PageToOpen) {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, locale: 'vi-VN' });
  const page = await context.newPage();
  const devtools = await context.newCDPSession(page);
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN });
  await page.addInitScript((entries) => {
    for (const [key, value] of Object.entries(entries)) localStorage.setItem(key, value);
  }, stored);

  await page.goto(address, { waitUntil: 'commit' });
  const measured = await page.evaluate(untilUsable, text);
  await context.close();
  return measured;
}

/** Runs in the page: waits until nothing covers the text any more. */
function untilUsable(text: string): Promise<{ ms: number; kB: number }> {
  return new Promise((resolve) => {
    const look = () => {
      const found = document.evaluate(`//*[text()="${text}"]`, document, null, 9).singleNodeValue as Element | null;
      const box = found?.getBoundingClientRect();
      const onTop = box && document.elementFromPoint(box.x + box.width / 2, box.y + box.height / 2);
      if (!onTop || !(onTop.contains(found) || found?.contains(onTop))) return requestAnimationFrame(look);

      const loaded = performance.getEntries() as PerformanceResourceTiming[];
      const bytes = loaded.reduce((sum, { transferSize = 0 }) => sum + transferSize, 0);
      resolve({ ms: performance.now(), kB: bytes / 1000 });
    };
    look();
  });
}
