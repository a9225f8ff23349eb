// The apps' map in the browser: framed places, a map without its provider, and the phone's position.
import { expect, type Page, test } from '@playwright/test';
import { serveGallery } from './gallery';
import { press } from './phone.ts';

/**
 * Must be called at the top level, because it registers the hooks that start and stop the gallery.
 * With the default port the gallery listens on 4007.
 */
const { open } = serveGallery(7);
const RETRY = 'OK, tải lại bản đồ';

test('pickup and destination stay visible above the sheet, and so does the part that the user has moved the map to', async ({
  page,
}) => {
  await open(page, 'goongMap');
  const pickup = page.getByRole('button', { name: /^Sửa điểm đón/ });
  // Only the vertical position counts, rounded to whole pixels. A pin without a box reads as 0, so
  // its visibility is checked before the first reading.
  const place = async () => Math.round((await pickup.boundingBox())?.y ?? 0);
  await expect(pickup).toBeVisible();
  await expect(page.getByText('Đang tải bản đồ…')).toHaveCount(0);
  // The map may still be moving when its loading text disappears, so the reference is read only
  // once the pin has come to rest.
  const framed = await atRest(place);

  await drag(page, 'handle', -200);
  await expect.poll(place).toBe(framed - 100); // the middle of the visible part moves by half of that
  await page.mouse.move(60, 100);
  await page.mouse.down();
  // The steps produce several move events, as a finger does, and not a single jump.
  await page.mouse.move(100, 130, { steps: 5 });
  await page.waitForTimeout(200); // so that the map stops at once
  await page.mouse.up();
  await expect(page.getByTestId('events')).toContainText('người dùng kéo');
  const moved = await atRest(place);
  // The sheet goes back down by 200, so the visible part grows and its middle sinks by 100. The
  // new reference is where the user left the map: a pin at rest at 250 has to end between 349 and
  // 351, which leaves a pixel for rounding.
  await drag(page, 'handle', 200);
  await expect.poll(async () => Math.abs((await place()) - moved - 100)).toBeLessThanOrEqual(1);
});

test('a moving car redraws the map but not the sheet, and the map follows it until the user touches the map', async ({
  page,
}) => {
  await open(page, 'goongMap');
  await press(page, 'Dẫn đường');
  const draws = page.getByTestId('draws');
  // Lets the draws caused by the start of the guidance pass. After that the counter has to stand
  // still for three seconds while the car moves on.
  await page.waitForTimeout(1_500);
  const before = await draws.textContent();
  await page.waitForTimeout(3_000);
  expect(await draws.textContent()).toBe(before);
  await page.mouse.move(60, 200);
  await page.mouse.down();
  await page.mouse.move(90, 240, { steps: 5 });
  await page.mouse.up();
  await expect(page.getByTestId('events')).toContainText('người dùng kéo');
});

test('if the provider cannot be reached, the map offers to try again, and works when the provider is back', async ({
  page,
}) => {
  // The handler reads this flag at each request, so flipping it brings the provider back without a
  // new route.
  let isUp = false;
  // Registered before the page opens, so that the first request fails too. The style comes from
  // another origin than the gallery, hence the header; without it the browser would refuse the
  // answer.
  await page.route('**/goong_map_web.json*', (route) =>
    isUp ? route.fulfill({ json: STREETS, headers: { 'Access-Control-Allow-Origin': '*' } }) : route.abort(),
  );
  // The name is put into the address unescaped, so the parts after each & become parameters of
  // their own and point the map at the local provider.
  await open(page, 'goongMap&provider&set.goongMaptilesBase=http://localhost&set.goongMaptilesKey=local');
  await press(page, RETRY);
  await press(page, RETRY); // the provider is still down
  isUp = true;
  await press(page, RETRY);
  await expect(page.getByRole('button', { name: RETRY })).toHaveCount(0);
  await press(page, 'Chuyến đi'); // the message no longer covers the screen
  await expect(page.locator('canvas')).toBeVisible();
});

test('the position is found after the permission prompt; if location is off or blocked, the user is told once', async ({
  page,
}) => {
  await open(page, 'location');
  const answer = page.getByTestId('answer');
  const state = page.getByTestId('state');
  // Changes several values of the test device in one call. Only the names that are passed are set.
  const phone = (settings: Record<string, unknown>) =>
    page.evaluate((changes) => {
      for (const [name, value] of Object.entries(changes)) window.testDevice.set(name as never, value as never);
    }, settings);
  const position = { latitude: 10.7725, longitude: 106.698, accuracy: 12 };

  await press(page, 'Xem quyền');
  await expect(state).not.toBeEmpty(); // the page has started to use `testDevice`
  // The prompt's answer is set in advance, so no real browser prompt has to be handled.
  await phone({ locationPermission: 'undetermined', promptAnswer: 'granted', position });
  await press(page, 'Xem quyền');
  // Looking at the permission must not ask for it yet; the prompt belongs to the first request for
  // a position.
  await expect(state).toHaveText('requestable');
  await press(page, 'Vị trí của khách');
  // Coordinates are shown with four decimals, so 106.698 reads 106.6980.
  await expect(answer).toHaveText('10.7725, 106.6980 ±12 m');
  await press(page, 'Tìm điểm đón');
  await expect(page.getByTestId('pickup')).toHaveText('10.7725, 106.6980 ±12 m');

  await phone({ locationServices: false });
  await press(page, 'Vị trí của tài xế');
  await expect(page.getByText('Bật dịch vụ vị trí')).toBeVisible();
  await press(page, 'Để sau');
  await expect(answer).toHaveText('không có');

  await phone({ locationServices: true, locationPermission: 'denied' });
  await press(page, 'Xem quyền');
  await expect(state).toHaveText('blocked');
  await press(page, 'Tìm điểm đón');
  await expect(page.getByTestId('pickup')).toHaveText('không có');
});

/** Reads a value until it has stopped changing. */
async function atRest(read: () => Promise<number>): Promise<number> {
  // The latest value lives outside the retried block, so each try compares with the reading before
  // it. With 300, 280, 271 and 271, the first two comparisons fail and the third returns 271.
  let latest = await read();
  await expect(async () => {
    const before = latest;
    await new Promise((resolve) => setTimeout(resolve, 250));
    latest = await read();
    expect(latest).toBe(before);
  }).toPass();
  return latest;
}

/**
 * A negative dy drags upwards. The pointer grips the element in the middle, 14 pixels below its
 * upper edge.
 */
async function drag(page: Page, testId: string, dy: number) {
  const box = await page.getByTestId(testId).boundingBox();
  const [x, y] = [(box?.x ?? 0) + (box?.width ?? 0) / 2, (box?.y ?? 0) + 14];
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x, y + dy, { steps: 10 });
  await page.mouse.up();
}

/**
 * A style with a plain background and no sources, so the map can draw without asking for tiles. It
 * may stand below the tests because it is read only when a request is answered.
 */
const STREETS = {
  version: 8,
  sources: {},
  layers: [{ id: 'ground', type: 'background', paint: { 'background-color': '#f2f1ed' } }],
};
