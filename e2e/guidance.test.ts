// Turn-by-turn guidance, with bad reception and a missed turn.
import type { Locator, Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';
import { press } from './phone.ts';
import { startRideTogether } from './rides.ts';

/**
 * Latitude comes first, in the order that driveTo unpacks.
 */
type Place = [latitude: number, longitude: number];

// Lê Thánh Tôn from the market to the opera, and its crossings.
const START: Place = [10.77264, 106.69811];
const PHAN_BOI_CHAU: Place = [10.77299, 106.69766];
const NAM_KY_KHOI_NGHIA: Place = [10.77451, 106.69939];
const PASTEUR: Place = [10.7756, 106.7006];

const LONG_WAY_OFF = { lat: 10.8, lng: 106.66, address: 'Bệnh viện Thống Nhất, 1 Lý Thường Kiệt, Phường 7, Tân Bình' };
const ZOO = { lat: 10.7875, lng: 106.705, address: 'Thảo Cầm Viên, Quận 1' };

/**
 * Part 0 is the start and part 1 the end. Halfway from Phan Bội Châu to Nam Kỳ Khởi Nghĩa gives
 * 10.77375, 106.698525. A straight line is close enough for a single block.
 */
const between = (from: Place, to: Place, part: number): Place => [
  from[0] + part * (to[0] - from[0]),
  from[1] + part * (to[1] - from[1]),
];

/** Sets the phone's position and waits until the app has read it, which it does every second. */
async function driveTo(phone: Page, [latitude, longitude]: Place, accuracy = 5) {
  await phone.evaluate((position) => window.testDevice.set('position', position), { latitude, longitude, accuracy });
  await phone.waitForTimeout(1_100);
}
const spoken = (phone: Page) => phone.evaluate(() => window.testDevice.records('spokenTexts'));

test('a driver is guided to a turn in spite of bad reception and a tunnel, misses it and gets a new route', async ({
  rider,
  driver: phone,
  service,
}) => {
  const text = (words: string | RegExp) => phone.getByText(words);
  const rideId = await startRideTogether(rider, phone, service);
  // The new pickup decides the route, and with it the turns and the spoken texts that the test
  // expects.
  await service.play('rides', rideId, { as: 'rider', step: 'changePickup', ...ZOO });
  await phone.goto('/');
  await press(phone, 'Dẫn đường trong zuvo');
  await driveTo(phone, START);
  await expect(text('Rẽ phải vào Lê Thánh Tôn')).toBeVisible();
  await driveTo(phone, PHAN_BOI_CHAU);
  // One announcement 60 metres ahead and one at the corner. Waiting for both keeps the later list
  // in a fixed order.
  await expect.poll(() => spoken(phone)).toHaveLength(2);
  const onLeThanhTon = (part: number) => between(PHAN_BOI_CHAU, NAM_KY_KHOI_NGHIA, part);
  // The block is about 254 m long, so after half of it 127 m remain, shown as 130 m.
  for (const part of [0.25, 0.5]) await driveTo(phone, onLeThanhTon(part));
  const turn = text('Rẽ trái vào Nam Kỳ Khởi Nghĩa');
  const distance = text(/^\d+\sm$/);
  await expect(turn).toBeVisible();
  await expect(distance).toHaveText('130 m');

  await service.play('rides', rideId, { as: 'rider', step: 'changeDropoff', ...LONG_WAY_OFF });
  const edges = async (part: Locator) => {
    const { y = 0, height = 0 } = (await part.boundingBox()) ?? {};
    return { top: y, bottom: y + height };
  };
  // The message about the changed drop-off has to lie below the turn. As long as it is missing its
  // top counts as 0, so the poll goes on.
  const isTurnFree = async () => (await edges(text(/^Khách đã đổi/))).top > (await edges(turn)).bottom;
  await expect.poll(isTurnFree).toBe(true);

  // The accuracy of 80 metres marks this position as poor. The guidance must ignore it and not
  // look for a new route, so the distance stays the same.
  await driveTo(phone, [10.7801, 106.6902], 80); // a wrong position, as phones report it between high buildings
  await expect(distance).toHaveText('130 m');

  // No position arrives any more, as in a tunnel. An old instruction could mislead, so it has to
  // disappear after a while.
  await phone.evaluate(() => window.testDevice.set('position', 'hang'));
  await expect(turn).toHaveCount(0, { timeout: 10_000 });
  // With 15 percent of the block left, 38 m remain, shown as 40 m.
  await driveTo(phone, onLeThanhTon(0.85));
  await expect(distance).toHaveText('40 m');
  // The whole list is compared, so an extra announcement caused by the poor position or the tunnel
  // would fail.
  expect(await spoken(phone)).toEqual([
    'Còn 60 mét. Rẽ phải vào Lê Thánh Tôn',
    'Rẽ phải vào Lê Thánh Tôn',
    'Còn 130 mét. Rẽ trái vào Nam Kỳ Khởi Nghĩa',
    'Còn 40 mét. Rẽ trái vào Nam Kỳ Khởi Nghĩa',
  ]);

  // The driver passes the crossing without turning left and stays on Lê Thánh Tôn, so the old turn
  // no longer applies.
  for (const part of [0.1, 0.35, 0.55]) await driveTo(phone, between(NAM_KY_KHOI_NGHIA, PASTEUR, part));
  await expect(turn).toHaveCount(0);
  await expect(text('Rẽ trái vào Pasteur')).toBeVisible({ timeout: 15_000 });
  // The distance is left open, because it depends on where the car is when the new route is
  // announced.
  await expect.poll(async () => (await spoken(phone)).at(-1)).toMatch(/^Còn \d+ mét\. Rẽ trái vào Pasteur$/);
});
