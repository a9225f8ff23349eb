// The driver's home: the menu, the map, and the card of the running ride.
import { expect, startSignedIn, test } from './fixtures.ts';
import { button, DRIVER, press, RIDER, says } from './phone.ts';
import { bookRide, startRideTogether } from './rides.ts';

/**
 * About 300 metres south of the destination used below: the latitudes differ by 0.0028 degrees,
 * and the longitude is the same.
 */
const NEAR_AIRPORT = { latitude: 10.8125, longitude: 106.664 };

test('a driver opens the menu, goes online, and is guided to a place of their choice', async ({ driver, service }) => {
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await says(driver, 'Sẵn sàng cho hành trình mới?');
  await press(driver, 'Mở menu tài xế');
  await press(driver, /^Hộp thư/);
  await press(driver, 'Quay lại');
  await press(driver, 'Đóng menu'); // the menu is still open

  await driver.getByRole('switch', { name: 'Đã tắt' }).click();
  await says(driver, 'Đang hoạt động');
  await expect(driver.getByText('Sẵn sàng cho hành trình mới?')).toBeHidden();

  // The test sets the destination with the driver's own token, as if the app had done it. The
  // event after it tells the open app that something has changed.
  const token = await driver.evaluate(() => localStorage.auth_token);
  const airport = { enabled: true, lat: 10.8153, lng: 106.664, address: 'Ga quốc nội Tân Sơn Nhất' };
  await service.call('PATCH', '/drivers/me/destination', airport, token);
  await service.emit('driver', DRIVER, 'driver:availabilityChanged');
  const locate = button(driver, 'Về vị trí hiện tại');
  await locate.click(); // the map shows the whole way, and this moves it back to the driver
  // The button hides once the map is back at the driver, so its absence shows that the press
  // worked.
  await expect(locate).toBeHidden();

  await driver.context().setGeolocation(NEAR_AIRPORT);
  // Leaves out the first request, which is the test's own PATCH from above; what remains was sent
  // by the app.
  const switchedOff = async () => (await service.requests({ path: '/drivers/me/destination' })).slice(1);
  // Moving close to the destination must switch it off. The list must match in length too, so a
  // second request would fail the test.
  await expect.poll(switchedOff, { timeout: 20_000 }).toMatchObject([{ body: { enabled: false } }]);
});

test('the home has a card of the running ride, with its next stop', async ({ rider, driver, service }) => {
  await startRideTogether(rider, driver, service);
  await driver.goto('/');
  await press(driver, 'Về trang chủ'); // the ride's page has opened by itself
  await says(driver, 'Chuyến đang chạy');
  await says(driver, 'Sắp đến Chợ Bến Thành');
  await press(driver, 'Xem chuyến');
  await expect(button(driver, 'Vuốt tới điểm đón')).toBeVisible();
});

test('an offer opens above the invite that the driver is showing', async ({ rider, driver, service }) => {
  // Both sign in first, and the driver is online before the ride is booked, so that there is
  // someone to offer it to.
  await startSignedIn(rider, service, 'rider', RIDER);
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await driver.getByRole('switch', { name: 'Đã tắt' }).click();
  await says(driver, 'Đang hoạt động');
  await press(driver, 'Mở mã QR giới thiệu');
  await says(driver, 'Mã GT zuvo');

  await bookRide(rider, service);
  await press(driver, 'Bỏ qua');
  // Skipping the offer must uncover the invite again, not the bare home.
  await says(driver, 'Mã GT zuvo');
});
