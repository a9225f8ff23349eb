// The driver's panels: wanted destination, services, customers.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, closeDialog, DRIVER, dialog, press, says } from './phone.ts';

const CAR_DRIVER = '0907654322';

async function openHome(driver: Page, service: LocalService, phone = DRIVER) {
  await startSignedIn(driver, service, 'driver', phone);
  await driver.goto('/');
}

/** Opens the panel of functions from the home's map. */
const openFunctions = (driver: Page) => press(driver, 'Mở chức năng tài xế');

async function openCustomers(driver: Page) {
  await press(driver, 'Mở menu tài xế');
  await press(driver, 'Khách của tôi');
}

async function goOnline(driver: Page, service: LocalService) {
  const token = await driver.evaluate(() => localStorage.auth_token);
  const wish = { isOnline: true, lat: 10.7725, lng: 106.698, resumeAfterDisconnect: false };
  await service.call('PATCH', '/drivers/me/online', wish, token);
}

test('a driver sets a wanted destination after a failed search, and switches it off again', async ({
  driver,
  service,
}) => {
  await openHome(driver, service);
  await openFunctions(driver);
  await says(driver, 'Bật hoạt động để sử dụng');
  await press(driver, 'Điều hướng');
  await expect(dialog(driver)).toContainText('Hãy bật hoạt động trước khi dùng điều hướng.');
  await closeDialog(driver);
  await press(driver, 'Quay lại');
  await goOnline(driver, service);

  await openFunctions(driver);
  await press(driver, 'Điều hướng');
  const search = driver.getByPlaceholder('Nhập địa chỉ muốn đến');
  await expect(search).toBeFocused();
  await search.fill('không có nơi này');
  await says(driver, 'Không tìm thấy địa chỉ. Hãy thử từ khóa khác.');
  await service.answer('GET', '/map/Place/AutoComplete', { status: 500 });
  await search.fill('nha tho duc ba');
  await press(driver, 'Thử lại');
  await button(driver, /^Nhà thờ Đức Bà/).click();
  await press(driver, 'Bật điều hướng');

  await press(driver, 'Tắt điều hướng');
  await expect(button(driver, 'Điều hướng')).toBeEnabled();
  expect(await service.requests({ method: 'PATCH', path: '/drivers/me/destination' })).toMatchObject([
    { body: { enabled: true, address: expect.stringMatching(/^Nhà thờ Đức Bà/) } },
    { body: { enabled: false } },
  ]);
});

test('the driver of a large car chooses their services; a refused change is undone', async ({ driver, service }) => {
  await service.changeAccount('driver', CAR_DRIVER, { vehicleType: 'CAR_GAS_6' });
  await openHome(driver, service, CAR_DRIVER);
  await openFunctions(driver);
  await press(driver, 'Dịch vụ');
  const large = driver.getByRole('switch', { name: 'Phổ thông 6 chỗ' });
  const small = driver.getByRole('switch', { name: 'Phổ thông 4 chỗ' });

  const path = '/drivers/me/service-preferences/*';
  await service.answer('PATCH', path, { status: 409, body: { error: 'Chưa đổi được dịch vụ này.' } });
  await small.click();
  await expect(dialog(driver)).toContainText('Chưa đổi được dịch vụ này.');
  await closeDialog(driver);
  await expect(small).toBeChecked();
  await small.click();
  await expect(large).toBeDisabled(); // the last service cannot be switched off
  await expect(small).not.toBeChecked();
  await expect(driver.getByRole('switch', { name: 'Tự nhận chuyến' })).toBeDisabled();
});

test('the list of customers opens a customer’s ride, and can be loaded again after a failure', async ({
  driver,
  service,
}) => {
  await openHome(driver, service);
  await service.answer('GET', '/drivers/me/customers', { status: 409 });
  await openCustomers(driver);
  await says(driver, 'Không tải được danh sách khách.');
  await service.call('POST', '/__local/customers', { driver: DRIVER, books: 'nothing', times: 40 });
  const booking = { driver: DRIVER, books: 'later', name: 'Đỗ Khánh Linh' };
  const [{ rideId }] = (await service.call('POST', '/__local/customers', booking)) as { rideId: string }[];
  await press(driver, 'Thử lại');
  await says(driver, /^Đón lúc \d\d:\d\d/);

  await service.play('rides', rideId, { as: 'driver', step: 'accept' }); // another driver accepts it first
  await press(driver, 'Xem lịch của Đỗ Khánh Linh');
  await says(driver, /Đã có tài xế$/);
  await expect(button(driver, 'Xem lịch của Đỗ Khánh Linh')).toHaveCount(0);

  await service.call('POST', '/__local/customers', { driver: DRIVER, name: 'Lê Văn Đức' });
  await press(driver, 'Tải lại');
  await press(driver, 'Xem chuyến của Lê Văn Đức');
  await expect.poll(() => service.requests({ path: '/drivers/me/customers/*/focus-offer' })).toHaveLength(2);
  await expect(driver.getByText('Khách của tôi').filter({ visible: true })).toHaveCount(0);
});
