// A rider who waits hears what becomes of the ride, on whatever page the app is, also after the connection was lost.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import { bookRide } from './rides.ts';

const RIDER = '0901234567';

/** What stands in the phone's list of notifications about the ride. */
const outsideTheApp = (rider: Page) =>
  rider.evaluate(() => {
    const last = window.testDevice.records('rideActivity').at(-1);
    return typeof last === 'object' ? last.title : last;
  });

test('a ride is found again at the start, and its changes are told as they come', async ({ rider, service }) => {
  await startSignedIn(rider, service, 'rider', RIDER);
  const rideId = await bookRide(rider, service);
  await rider.goto('/');
  await expect.poll(() => outsideTheApp(rider)).toBe('Đang tìm tài xế');

  await service.play('rides', rideId, { as: 'driver', step: 'accept' });
  await expect.poll(() => outsideTheApp(rider)).toBe('Tài xế đang đến đón');
  await service.play('rides', rideId, { as: 'driver', step: 'cancel' });
  await expect(rider.getByText('Đang tìm tài xế khác.')).toBeVisible();

  await service.closeSockets();
  await service.play('rides', rideId, { as: 'operator', step: 'cancel' });
  await service.openSockets();
  await expect(rider.getByText('zuvo đã huỷ chuyến.')).toBeVisible();
  await expect.poll(() => outsideTheApp(rider)).toBe('ended');
});
