// A rider follows their ride from the search to the trip, and cancels a search.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import { button, dialog, press, RIDER, says } from './phone.ts';
import { bookRide, openRide } from './rides.ts';
import { home } from './signIn.ts';

/**
 * The button that asks for the cancellation and the one that confirms it are both called 'Huỷ
 * tìm', so the search is limited to the dialog.
 */
const confirm = (rider: Page, name: string) => dialog(rider).getByRole('button', { name }).click();

test('the rider always sees the driver, the destination and the price', async ({ rider, service }) => {
  await startSignedIn(rider, service, 'rider', RIDER);
  const rideId = await bookRide(rider, service);
  await openRide(rider);
  const driver = (step: string, more = {}) => service.play('rides', rideId, { as: 'driver', step, ...more });
  await says(rider, 'Đang tìm tài xế');

  await driver('accept');
  await says(rider, 'Tài xế đang đến');
  await driver('move', { lat: 10.7765, lng: 106.7 });
  await says(rider, /^Dự kiến đến điểm đón lúc/);
  // The rider presses nothing here: the app answers the driver's request for the location by
  // itself.
  await driver('requestLocation');
  await says(rider, 'Đã chia sẻ');

  await driver('cancel'); // the search for another driver begins
  await says(rider, 'Đang tìm tài xế khác.');
  await driver('accept');
  await driver('arrive');
  // The waiting time is awaited first, so that the next line looks at the new driver's screen.
  // There the notice about the search must be gone.
  await says(rider, /^Đã chờ \d+ phút/);
  await expect(rider.getByText('Đang tìm tài xế khác.')).toHaveCount(0);

  await driver('start');
  await driver('move', { lat: 10.7798, lng: 106.699 });
  // `\s` before 'km' also matches a no-break space, which a plain space in the pattern would not.
  await says(rider, /^Dự kiến đến lúc .*\skm$/);
  await service.play('rides', rideId, { as: 'rider', step: 'changeDropoff', ...CATHEDRAL }); // as if on another phone
  await says(rider, /Nhà thờ Đức Bà/);
});

/**
 * Declared below the test that uses it. This works because a test's body runs only after the whole
 * module has been loaded.
 */
const CATHEDRAL = { lat: 10.7798, lng: 106.699, address: 'Nhà thờ Đức Bà, Quận 1' };

test('a search is cancelled and started again, although the answers get lost', async ({ rider, service }) => {
  await startSignedIn(rider, service, 'rider', RIDER);
  await bookRide(rider, service);
  await openRide(rider);

  // The cancellation does not reach the service, so the search goes on, and its button has to be
  // there for the second try.
  await service.answer('POST', '/rides/*/cancel', { cut: 'before' });
  await press(rider, 'Huỷ tìm');
  await confirm(rider, 'Huỷ tìm');
  await expect(dialog(rider)).toContainText('Chưa xác nhận được kết quả');
  await confirm(rider, 'OK');

  // The ride is cancelled this time, although no answer says so. The app has to find that out and
  // offer a new search instead of an error.
  await service.answer('POST', '/rides/*/cancel', { cut: 'after' });
  await press(rider, 'Huỷ tìm');
  await confirm(rider, 'Huỷ tìm');
  await press(rider, /^Tìm lại/);
  // The button to cancel is back, which shows that a new search is running.
  await expect(button(rider, 'Huỷ tìm')).toBeVisible();
});

test('if somebody else cancels the ride, the rider comes back to the home and reads why', async ({
  rider,
  service,
}) => {
  await startSignedIn(rider, service, 'rider', RIDER);
  const rideId = await bookRide(rider, service);
  await openRide(rider);
  await says(rider, 'Đang tìm tài xế');
  // The ride ends without any action on the rider's phone. The app has to notice it, leave the
  // ride and give the reason on the home.
  await service.play('rides', rideId, { as: 'operator', step: 'endSearch' });
  await says(rider, /^Các bác tài đang bận/);
  await expect(home(rider)).toBeVisible();
});
