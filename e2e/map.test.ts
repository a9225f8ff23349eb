// The map in the browser: the same camera, markers, line and events with and without WebGL.
import { chromium, expect, type Locator, type Page, test } from '@playwright/test';
import { findChromium } from '../scripts/chromium';
import { serveGallery } from './gallery';
import { press } from './phone.ts';

const { open } = serveGallery(8);

test('markers and line follow the camera, moved by the app and by hand', async ({ page }) => {
  await open(page, 'map');
  await followsTheCamera(page);
});

test('markers and line follow the camera without WebGL, too', async () => {
  const browser = await chromium.launch({
    executablePath: findChromium() ?? undefined,
    args: ['--disable-gpu', '--disable-3d-apis'],
  });
  const page = await browser.newPage({ viewport: { width: 412, height: 915 } });
  await open(page, 'map');
  await followsTheCamera(page);
  await browser.close();
});

test('twenty maps are opened one after the other: each one frees its WebGL context, since browsers allow about 16', async ({
  page,
}) => {
  const warnings: string[] = [];
  page.on('console', (message) => message.text().includes('contexts') && warnings.push(message.text()));
  await open(page, 'map');
  for (let count = 0; count < 20; count++) await press(page, 'Bản đồ mới');
  await expect(page.getByTestId('events')).toContainText('loaded');
  await expect(page.locator('canvas')).toHaveCount(1);
  expect(warnings).toEqual([]);
});

async function followsTheCamera(page: Page) {
  const events = page.getByTestId('events');
  const label = page.getByRole('button', { name: 'Nhà hát Thành phố' }); // its lower left corner is at the marked point
  await expect(events).toContainText('loaded');

  await press(page, 'Ngay');
  await expect(events).toContainText('end by code');
  const map = { width: 412, height: 725 };
  await expect.poll(() => cornerOf(label)).toEqual([map.width / 2, Math.round(map.height / 2)]);

  await page.mouse.move(200, 300);
  await page.mouse.down();
  await page.mouse.move(230, 240, { steps: 5 });
  await page.waitForTimeout(200); // so that the map stops at once
  await page.mouse.up();
  await expect(events).toContainText('end by user');
  const [x, y] = await cornerOf(label);
  expect(Math.abs(x - (map.width / 2 + 30))).toBeLessThanOrEqual(3); // the map ignores the first few pixels of a drag
  expect(Math.abs(y - (map.height / 2 - 60))).toBeLessThanOrEqual(3);

  await label.click();
  await expect(events).toHaveText(/^label/);
  await page.mouse.click(60, 60);
  await expect(events).toHaveText(/^press/);
}

async function cornerOf(marker: Locator): Promise<[x: number, y: number]> {
  const box = await marker.boundingBox();
  return box ? [Math.round(box.x), Math.round(box.y + box.height)] : [NaN, NaN];
}
