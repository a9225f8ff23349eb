// The rider is told of every change of their ride, on every page, even after a lost connection.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import { RIDER, says } from './phone.ts';
import { bookButton, bookRide, openBookingForm, openRide } from './rides.ts';

/** The state of the ride in the phone's own list of notifications. */
const outsideTheApp = (rider: Page) =>
  rider.evaluate(() => {
    const last = window.testDevice.records('rideActivity').at(-1);
    return typeof last === 'object' ? last.title : last;
  });

test('the app finds the open ride when it starts, and shows every change of it', async ({ rider, service }) => {
  await startSignedIn(rider, service, 'rider', RIDER);
  const rideId = await bookRide(rider, service);
  await openRide(rider);
  await expect.poll(() => outsideTheApp(rider)).toBe('Đang tìm tài xế');

  await service.play('rides', rideId, { as: 'driver', step: 'accept' });
  await expect.poll(() => outsideTheApp(rider)).toBe('Tài xế đang đến đón');
  await service.play('rides', rideId, { as: 'driver', step: 'cancel' });
  await expect(rider.getByText('Đang tìm tài xế khác.')).toBeVisible();

  await service.closeSockets();
  await service.play('rides', rideId, { as: 'operator', step: 'cancel' });
  await service.openSockets();
  await says(rider, 'zuvo đã huỷ chuyến.', 15_000); // phones reconnect after a random delay
  await expect.poll(() => outsideTheApp(rider)).toBe('ended');
});

test('malformed answers and events break neither the ride nor the app', async ({ rider, service }) => {
  await openBookingForm(rider, service);
  await service.answer('POST', '/rides/', { status: 200, body: {} });
  await service.answer('GET', '/rides/create-result', { status: 200, body: {} });
  await bookButton(rider).click();
  await expect(rider.getByText(/^Chưa xác nhận được kết quả/)).toBeVisible();
  await bookButton(rider).click();
  await expect(rider.getByText('Đang tìm tài xế', { exact: true })).toBeVisible();

  const token = await rider.evaluate(() => localStorage.auth_token);
  const { id } = (await service.call('GET', '/rides/open', undefined, token)) as { id: string };
  await service.emit('rider', RIDER, 'ride:updated');
  await service.emit('rider', RIDER, 'ride:updated', { id, status: 'ACCEPTED', driver: { name: 7 } });
  await service.play('rides', id, { as: 'driver', step: 'accept' });
  await expect(rider.getByText('Tài xế đang đến', { exact: true })).toBeVisible();
});
