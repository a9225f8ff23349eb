// The end of a ride: the rider pays, rates the driver, and comes back to the home.
import type { Page } from '@playwright/test';
import type { PaymentMethod } from '@/core/config/paymentMethods';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, dialog, press, RIDER, says } from './phone.ts';
import { bookRide, openRide } from './rides.ts';
import { home } from './signIn.ts';

/**
 * Looks for the button inside the dialog only, so a button of the same name on the screen behind
 * it is not pressed.
 */
const answerDialog = (rider: Page, name: string) => dialog(rider).getByRole('button', { name }).click();

/** Starts a trip. The returned `driver` takes the driver's next steps. */
async function startTrip(rider: Page, service: LocalService, paymentMethod: PaymentMethod) {
  await startSignedIn(rider, service, 'rider', RIDER);
  const rideId = await bookRide(rider, service, paymentMethod);
  const driver = (step: string) => service.play('rides', rideId, { as: 'driver', step });
  // The steps build on each other, so each one is awaited before the next. Afterwards the trip is
  // under way, and the tests go on with 'dropoff'.
  for (const step of ['accept', 'arrive', 'start']) await driver(step);
  return { rideId, driver };
}

test('the rider pays by QR code, and a rating is sent once although the answers get lost', async ({
  rider,
  service,
}) => {
  const { driver } = await startTrip(rider, service, 'BANK_TRANSFER');
  await driver('dropoff');
  await openRide(rider);
  // The drop-off alone does not change what the rider reads. The QR code is expected after
  // 'publishPayment'.
  await says(rider, 'Đang di chuyển');
  await driver('publishPayment');
  await expect(rider.getByRole('img', { name: 'Mã QR chuyển khoản' })).toBeVisible();
  await says(rider, 'TAI XE MO PHONG');

  // On a small screen the details button has to be reached by swiping up, and this is where other
  // buttons could lie over it.
  await rider.setViewportSize({ width: 360, height: 640 });
  await press(rider, 'Vuốt lên để xem thêm');
  await press(rider, 'Xem chi tiết chuyến'); // no button of the map covers it
  await says(rider, 'Thông tin chuyến');
  await rider.goBack();

  await driver('complete');
  await says(rider, 'Chuyến đi hoàn thành');
  await rider.getByRole('radio', { name: 'Không thích' }).click();
  // A dislike needs at least one reason. This press is stopped by the app and sends no request,
  // which the count at the end confirms.
  await press(rider, 'Đánh giá');
  await expect(dialog(rider)).toContainText('Vui lòng chọn ít nhất một mục phù hợp.');
  await answerDialog(rider, 'OK');
  await rider.getByRole('checkbox', { name: 'Xe không giữ vệ sinh' }).click();

  await service.answer('POST', '/rides/*/rate', { cut: 'before' });
  await press(rider, 'Đánh giá');
  await expect(dialog(rider)).toHaveText(/^Không gửi được đánh giá/);
  await answerDialog(rider, 'OK');
  // This time the service has received the rating. The app has to show it as given, without asking
  // the rider to press again.
  await service.answer('POST', '/rides/*/rate', { cut: 'after' });
  await press(rider, 'Đánh giá');
  await expect(button(rider, 'Đã đánh giá')).toBeDisabled();
  await answerDialog(rider, 'Về trang chủ');
  await expect(home(rider)).toBeVisible();
  // One request was lost on its way and one lost its answer. A third would mean that the rating
  // was sent again after it had arrived.
  expect(await service.requests({ path: '/rides/*/rate' })).toHaveLength(2);
});

test('the reward wallet pays a part and cash the rest, and after a while the app returns to the home by itself', async ({
  rider,
  service,
}) => {
  // The farther destination below makes the fare higher than the 45,000 in the wallet, so a part
  // is left to pay in cash.
  await service.changeAccount('rider', RIDER, { rewardBalance: 45_000 });
  const { rideId, driver } = await startTrip(rider, service, 'REFERRAL_WALLET');
  const farther = { lat: 10.8484, lng: 106.6297, address: 'Công viên phần mềm Quang Trung, Quận 12' };
  await service.play('rides', rideId, { as: 'rider', step: 'changeDropoff', ...farther });
  await driver('dropoff');
  await driver('publishPayment');
  // The clock has to be replaced before the page opens, so that the timer for the return to the
  // home runs on it.
  await rider.clock.install();
  await openRide(rider);
  await says(rider, 'Ví thưởng + tiền mặt');
  await says(rider, /^Cần trả tiền mặt: [\d.]+/);

  await driver('complete');
  await says(rider, 'Chuyến đi hoàn thành');
  // The rating at 9 minutes starts the wait anew. At 18 minutes the screen is still there, only 9
  // after the rating, and at 20 minutes, 11 after it, the app is back at the home. Without the new
  // start it would have left before the 18th minute.
  await rider.clock.fastForward(9 * 60_000);
  await rider.getByRole('radio', { name: 'Thích', exact: true }).click();
  await rider.clock.fastForward(9 * 60_000);
  await says(rider, 'Chuyến đi hoàn thành');
  await rider.clock.fastForward(2 * 60_000);
  await expect(home(rider)).toBeVisible();
});
