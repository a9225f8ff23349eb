// Rider and driver look for each other in a crowd, and write until they meet.
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';
import { button } from './phone.ts';
import { openRide, startRideTogether } from './rides.ts';

const chatButton = (phone: Page) => button(phone, /^Nhắn tin cho/);
const say = async (phone: Page, text: string) => {
  await phone.getByPlaceholder('Nhập tin nhắn…').fill(text);
  await phone.keyboard.press('Enter');
  await expect(button(phone, 'Gửi tin nhắn')).not.toHaveAttribute('aria-busy', 'true'); // texts are sent one at a time
};
const goBack = (phone: Page) => button(phone, 'Quay lại').last().click();

test('text, photo and position reach the other phone, are unread until they are opened, and the chat ends with the ride', async ({
  rider,
  driver,
  service,
}) => {
  const rideId = await startRideTogether(rider, driver, service);
  await openRide(rider);
  await driver.goto('/');

  await chatButton(driver).click();
  await say(driver, 'Tôi tới rồi, bạn đứng ở đâu?');
  await say(driver, 'Tôi mặc áo xanh');
  await expect(chatButton(rider)).toContainText('2');
  await chatButton(rider).click();
  await expect(rider.getByText('Tôi mặc áo xanh')).toBeVisible();
  await say(rider, 'Cổng số 2, cạnh quán cà phê');
  await expect(driver.getByText('Cổng số 2, cạnh quán cà phê')).toBeVisible();

  await button(rider, 'Gửi ảnh hoặc vị trí').click();
  await button(rider, 'Gửi ảnh').click();
  const picker = rider.waitForEvent('filechooser');
  await button(rider, 'Chọn ảnh').click();
  await (await picker).setFiles('service/pictures/meeting-point.jpg');
  await expect(rider.getByLabel('Ảnh sắp gửi')).toBeVisible();
  await button(rider, 'Gửi ảnh').click();
  await button(driver, 'Xem ảnh trong hội thoại').click();
  await expect(driver.getByText('Ảnh trong hội thoại')).toBeVisible();
  await button(driver, 'Đóng ảnh').click();

  await goBack(driver);
  await expect(chatButton(driver)).not.toContainText(/\d/);
  await button(rider, 'Gửi ảnh hoặc vị trí').click();
  await button(rider, 'Vị trí hiện tại').click();
  await button(rider, 'Chia sẻ vị trí').click();
  await expect(chatButton(driver)).toContainText('1');

  await button(driver, 'Về trang chủ').click();
  await button(driver, 'Mở menu tài xế').click();
  await button(driver, /^Hộp thư/).click();
  await button(driver, 'Tin nhắn').click();
  await driver.getByText(`Chuyến ${rideId.slice(0, 8)}`).click();
  await expect(driver.getByRole('link', { name: 'Mở vị trí đã chia sẻ trên bản đồ' })).toBeVisible();
  for (const step of ['arrive', 'start', 'dropoff']) await service.play('rides', rideId, { as: 'driver', step });
  for (const phone of [rider, driver]) await expect(phone.getByText('Hội thoại chỉ còn để xem')).toBeVisible();
});
