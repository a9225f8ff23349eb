// Trips are measured by the driver's positions. All of them must arrive, even if the app is closed.
import type { Ride } from '../service/rides/ride.ts';
import { expect, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { startRideTogether } from './rides.ts';

const REPORTS = '/drivers/me/location';
const START = { latitude: 10.7725, longitude: 106.698 };
const STEP = 0.0005; // 55 m, far enough for a new report

const stepsOf = (positions: { lat: number }[]) => positions.map(({ lat }) => Math.round((lat - START.latitude) / STEP));

async function arrived(service: LocalService, rideId: string) {
  const state = (await service.call('GET', '/__local/state')) as { rides: { rides: Record<string, Ride> } };
  return stepsOf(state.rides.rides[rideId].travelFixes);
}

test('all positions of a trip arrive, although the connection is lost and the app is closed', async ({
  rider,
  driver,
  service,
}) => {
  const rideId = await startRideTogether(rider, driver, service);
  const play = (step: string) => service.play('rides', rideId, { as: 'driver', step });
  await play('arrive');
  await play('start');

  const waiting = async () =>
    stepsOf(await driver.evaluate(() => JSON.parse(localStorage['@kivra/ride_travel_v1'] ?? '{"pending":[]}').pending));
  const drive = async (from: number, to: number) => {
    for (let step = from; step <= to; step += 1) {
      await driver.context().setGeolocation({ ...START, latitude: START.latitude + step * STEP });
      await expect.poll(waiting, { timeout: 20_000 }).toContain(step);
    }
  };

  await driver.goto('/');
  await expect.poll(() => arrived(service, rideId), { timeout: 30_000 }).toEqual([0]);
  await service.weather({ seed: 1, paths: [REPORTS], cutBefore: 1 });
  await drive(1, 2);
  await driver.reload();
  await drive(3, 4);

  await service.weather({});
  await play('dropoff');
  await expect.poll(waiting, { timeout: 60_000 }).toEqual([]);
  expect([...new Set(await arrived(service, rideId))]).toEqual([0, 1, 2, 3, 4]);
});
