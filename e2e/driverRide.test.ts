// A whole ride on the phones of its driver and its rider.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, DRIVER, dialog, press, RIDER, says, swipe, tapNotification } from './phone.ts';
import { bookRide, openRide, startRideTogether } from './rides.ts';

/**
 * A swipe label also shows how far a ride has come: PICKUP is offered until the arrival is
 * reported, then START, then DESTINATION. The tests use a label both to act and to check which
 * step the service has accepted.
 */
const PICKUP = 'Vuốt tới điểm đón';
const START = 'Vuốt để chở khách';
const DESTINATION = 'Vuốt để đến nơi';
/**
 * One object serves both sides: its three fields are spread into the rider's change of drop-off,
 * and driveTo later reads lat and lng from it, so the driver ends up at the point that the rider
 * has chosen.
 */
const CATHEDRAL = { lat: 10.7798, lng: 106.699, address: 'Nhà thờ Đức Bà, Quận 1' };

const driverHome = (driver: Page) => button(driver, 'Mở menu tài xế');
/**
 * Takes lat and lng as the service writes them and renames them to the latitude and longitude that
 * the test device expects. The call returns after one reading of the position is due, so a swipe
 * may follow directly.
 */
async function driveTo(driver: Page, { lat, lng }: { lat: number; lng: number }) {
  await driver.evaluate((position) => window.testDevice.set('position', position), { latitude: lat, longitude: lng });
  await driver.waitForTimeout(1_100); // the app reads a position each second
}

/** The rider books, and the driver accepts the offer. Both phones then show the ride. */
async function meet(rider: Page, driver: Page, service: LocalService) {
  // Signing in only stores a session, so the page has to be opened afterwards. The driver goes
  // online before the rider books, so there is somebody to receive the offer.
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await driver.getByRole('switch', { name: 'Đã tắt' }).click();
  await says(driver, 'Đang hoạt động', 20_000);
  await startSignedIn(rider, service, 'rider', RIDER);
  const rideId = await bookRide(rider, service);
  await openRide(rider);
  await press(driver, 'Nhận chuyến');
  await says(rider, 'Tài xế đang đến');
  return rideId;
}

// Holds for each test in this file. Single steps may already wait up to 20 seconds, and several
// need that more than once.
test.setTimeout(120_000);

test('a whole ride: pickup, changed drop-off, payment in cash and rating', async ({ rider, driver, service }) => {
  const rideId = await meet(rider, driver, service);
  // About 860 m from the pickup, mostly to the north: 0.0075 degrees of latitude are some 830 m
  // and 0.002 of longitude some 220 m. The swipe therefore asks a question instead of reporting
  // the arrival.
  await driveTo(driver, { lat: 10.78, lng: 106.7 });
  await swipe(driver, PICKUP);
  await expect(dialog(driver)).toContainText(/^Còn cách điểm đón/);
  await press(driver, 'Xem lại');
  // The point where both phones start in the fixtures. Here the same swipe goes through without a
  // question, and the rider's phone starts to count the wait.
  await driveTo(driver, { lat: 10.7725, lng: 106.698 });
  await swipe(driver, PICKUP);
  await says(rider, /^Đã chờ \d+ phút/);
  await swipe(driver, START);
  await says(driver, 'Đang chở khách');

  // The service acts for the rider here, so the driver's phone has to learn of the change without
  // any action on the rider's page.
  await service.play('rides', rideId, { as: 'rider', step: 'changeDropoff', ...CATHEDRAL });
  await says(driver, /Khách đã đổi/);
  await driveTo(driver, CATHEDRAL);
  await swipe(driver, DESTINATION);
  await press(driver, 'Tiếp tục');
  await says(rider, /tiền mặt/i);
  await press(driver, 'Hoàn thành');
  await says(rider, 'Chuyến đi hoàn thành');
  // Without exact, the name would also match a longer label that contains the word.
  await rider.getByRole('radio', { name: 'Thích', exact: true }).click();
  await press(rider, 'Đánh giá');
  await press(driver, 'Xong'); // the earnings stay on screen while the rider rates
  await expect(driverHome(driver)).toBeVisible();
});

test('the driver’s steps are carried out, although answers get lost and the app is closed', async ({
  rider,
  driver,
  service,
}) => {
  await startRideTogether(rider, driver, service);
  await driver.goto('/');
  // The arrival is carried out but its answer is lost. The driver must still get to START, without
  // swiping a second time.
  await service.answer('POST', '/rides/*/arrived', { cut: 'after' });
  await swipe(driver, PICKUP);
  await expect(button(driver, START)).toBeVisible();

  // This time the request is cut before it takes effect. The app can't tell this from a lost
  // answer, so it says that the result is unconfirmed, and START has to stay usable.
  await service.answer('POST', '/rides/*/start', { cut: 'before' });
  await swipe(driver, START);
  await expect(dialog(driver)).toContainText('Chưa xác nhận được kết quả.');
  await press(driver, 'Đóng');
  // The delay leaves time to reload while the step is unanswered. The new page can then only know
  // from the service that the ride has started.
  await service.answer('POST', '/rides/*/start', { cut: 'after', delayMs: 2_000 });
  await swipe(driver, START);
  await driver.reload();
  await expect(button(driver, DESTINATION)).toBeVisible({ timeout: 20_000 });
  await says(driver, 'Đang chở khách');
});

test('a driver cancels without a fee if the rider does not come', async ({ rider, driver, service }) => {
  // Eight seconds keep the wait well below the 20 seconds in which the question has to appear.
  await service.changeSettings({ noShow: { waitSeconds: 8 } });
  await startRideTogether(rider, driver, service);
  await driver.goto('/');
  await swipe(driver, PICKUP);
  await says(driver, 'Khách chưa đến?', 20_000);
  await press(driver, 'Tiếp tục đợi');
  await expect(button(driver, 'Tiếp tục đợi')).toHaveCount(0); // the question also has a "Huỷ chuyến"
  await press(driver, 'Xem chi tiết chuyến');
  await press(driver, 'Huỷ chuyến');
  // Cancelling from the ride's details leads to the same question again, so the second press is
  // the one that confirms.
  await says(driver, 'Khách chưa đến?');
  await press(driver, 'Huỷ chuyến');
  await expect(driverHome(driver)).toBeVisible();
  // The home alone would not show why the ride ended. The array also has to match in length, so a
  // second cancel request would fail here.
  const sent = await service.requests({ path: '/rides/*/cancel' });
  expect(sent).toMatchObject([{ body: { reason: 'NO_SHOW' } }]);
});

test('a driver cancels a ride, and the search for another driver begins', async ({ rider, driver, service }) => {
  await startRideTogether(rider, driver, service);
  await openRide(rider);
  await driver.goto('/');
  await press(driver, 'Xem chi tiết chuyến');
  await press(driver, 'Huỷ chuyến');
  await expect(dialog(driver)).toContainText('Bạn có thể bị phạt.');
  // The button that opened the dialog has the same name, so the search is limited to the dialog.
  await dialog(driver).getByRole('button', { name: 'Huỷ chuyến' }).click();
  await expect(driverHome(driver)).toBeVisible();
  await says(rider, 'Đang tìm tài xế khác.');
});

test('the rider cancels while the driver’s connection is lost: the driver comes back to the home and reads why', async ({
  rider,
  driver,
  service,
}) => {
  const rideId = await startRideTogether(rider, driver, service);
  await driver.goto('/');
  // The ride must be on screen before the sockets close, or the page could simply load the
  // cancelled state.
  await says(driver, 'Đến đón khách', 20_000);
  // The cancellation happens while no socket is open, so the driver's phone gets no live event and
  // has to catch up once it is connected again.
  await service.closeSockets();
  await service.play('rides', rideId, { as: 'rider', step: 'cancel' });
  await service.openSockets();
  await says(driver, 'Khách đã huỷ chuyến.', 20_000);
  await expect(driverHome(driver)).toBeVisible();
});

test('a notification opens an earlier ride above the running one, which is still there afterwards', async ({
  rider,
  driver,
  service,
}) => {
  const earlier = await startRideTogether(rider, driver, service);
  // The steps must run in this order. They finish the first ride, so that the next booking becomes
  // the running one.
  for (const step of ['arrive', 'start', 'dropoff', 'complete']) {
    await service.play('rides', earlier, { as: 'driver', step });
  }
  const running = await bookRide(rider, service);
  await service.play('rides', running, { as: 'driver', step: 'accept', phone: DRIVER });
  await driver.goto('/');
  await press(driver, 'Dẫn đường trong zuvo');
  const guided = button(driver, PICKUP);
  await expect(guided).toBeVisible();
  // Waits for at least one such request, so that the notification is tapped in an app that has
  // begun to load its data.
  await expect.poll(() => service.requests({ path: '/notifications/unread-count' })).not.toHaveLength(0);

  await tapNotification(driver, { id: 'rated', title: 'Đánh giá mới', body: '5 sao', data: { rideId: earlier } });
  await says(driver, 'Chi tiết chuyến');
  // The pages underneath may have a back button too; the last one in the document belongs to the
  // page on top.
  await driver.getByRole('button', { name: 'Quay lại' }).last().click();
  await expect(guided).toBeVisible();
});
