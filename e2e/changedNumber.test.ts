// A driver gets a new number in the middle of the working day.
import { expect, startSignedIn, test } from './fixtures.ts';
import { button, CODE, closeDialog, DRIVER, press, says } from './phone.ts';
import { codeField, openAccount, phoneField } from './signIn.ts';

const NEW_PHONE = '0912345678';

test('after a changed number offers and messages still come, and the next sign-in offers the new one', async ({
  driver,
  service,
}) => {
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await driver.getByRole('switch', { name: 'Đã tắt' }).click();
  await says(driver, 'Đang hoạt động', 20_000);

  await openAccount(driver);
  await press(driver, /^Số điện thoại:/);
  await phoneField(driver).fill(NEW_PHONE);
  const picker = driver.waitForEvent('filechooser');
  await press(driver, 'Chọn ảnh');
  await (await picker).setFiles('service/pictures/meeting-point.jpg');
  await press(driver, 'Gửi duyệt');
  await codeField(driver).fill(CODE);
  await expect(codeField(driver)).toBeHidden();
  await service.moveClock(11 * 60_000); // the former session has ended

  const [{ rideId }] = (await service.call('POST', '/__local/customers', { driver: NEW_PHONE })) as {
    rideId: string;
  }[];
  await says(driver, /^Còn \d+ giây để nhận$/, 14_000);
  await press(driver, 'Nhận chuyến');
  await expect(button(driver, /^Nhắn tin cho/)).toBeVisible({ timeout: 15_000 });
  await service.play('rides', rideId, { as: 'rider', step: 'say', body: 'Tôi ở cổng số 2' });
  await expect(button(driver, /^Nhắn tin cho/)).toContainText('1');

  await service.emit('driver', NEW_PHONE, 'session:replaced');
  await closeDialog(driver);
  await expect(phoneField(driver)).toHaveValue(NEW_PHONE.slice(1));
});
