// The inbox, the news, and the settings for sounds.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import { button, DRIVER, dialog, press, RIDER } from './phone.ts';
import { enterPhone, openSettings, pinField, signInWithPin, signOut, takeSelfie, withoutAnswer } from './signIn.ts';

/**
 * With a string, exact demands the whole name, so a tab named without a count has nothing unread.
 * It has no effect on a regular expression.
 */
const tab = (phone: Page, name: string | RegExp) => phone.getByRole('tab', { name, exact: true });
/** A tab of the app's menu at the lower edge. The inbox has tabs, too, one of them with the same name. */
const menu = (phone: Page, name: RegExp) => phone.getByRole('tablist').last().getByRole('tab', { name });

test('a rider reads the news, scrolls the inbox to its end, and marks everything as read', async ({
  rider,
  service,
}) => {
  const notice = { role: 'rider', phone: RIDER, type: 'ADMIN_MESSAGE', title: 'Bảo trì', body: 'Lúc 2 giờ sáng.' };
  // Forty copies make the list long enough to need scrolling. Together with the six unread
  // notifications that the rider already has, they give the 46 below.
  await service.call('POST', '/__local/notifications', { ...notice, times: 40 });
  await startSignedIn(rider, service, 'rider', RIDER);
  await rider.goto('/');
  await button(rider, /^Tin tức: Đặt xe theo giờ hẹn/).click();
  await expect(rider.getByText(/Bạn có thể đặt xe trước từ 30 phút/)).toBeVisible();
  await press(rider, 'Quay lại');
  await expect(menu(rider, /^Tin tức, 21 chưa đọc/)).toBeVisible();

  await press(rider, 'Thông báo, 46 chưa đọc');
  await rider.keyboard.press('Tab'); // skips the home, which is covered
  // Something must have the focus, and the next check demands that it isn't inside a hidden page.
  // Either check alone would let a lost or a covered focus pass.
  await expect(rider.locator(':focus')).toHaveCount(1);
  await expect(rider.locator('[aria-hidden=true] :focus')).toHaveCount(0);
  await button(rider, /^Chưa đọc. Bảo trì/)
    .first()
    .click();
  await expect(rider.getByRole('heading', { name: 'Bảo trì' })).toBeVisible();
  await press(rider, 'Quay lại');
  // Opening one notification lowers the count by exactly one, from 46 to 45.
  await expect(tab(rider, 'Thông báo, 45 chưa đọc')).toBeVisible();

  const oldest = button(rider, /Chào mừng bạn đến với Zuvo/);
  // The list loads more as it is scrolled, so one turn of the wheel isn't enough. Each try scrolls
  // again and looks for only half a second; the pointer has to be over the list for the wheel to
  // reach it.
  await expect(async () => {
    await rider.mouse.move(180, 400);
    await rider.mouse.wheel(0, 3_000);
    await expect(oldest).toBeVisible({ timeout: 500 });
  }).toPass();
  await press(rider, 'Đánh dấu tất cả là đã đọc');
  await expect(tab(rider, 'Thông báo')).toBeVisible();
  await expect(button(rider, /^Chưa đọc/)).toHaveCount(0);

  await menu(rider, /^Tin tức/).click(); // the page still shows the notifications
  await press(rider, 'Đánh dấu tất cả là đã đọc');
  // The closing anchor rules out a name that goes on with a number of unread news.
  await expect(menu(rider, /^Tin tức$/)).toBeVisible();
  await expect(button(rider, /Tin chưa đọc$/)).toHaveCount(0);
});

test('after a sign-out and a new sign-in, the home shows the news again', async ({ rider }) => {
  // The locator looks anew at each check, so it can be used again for the home after the second
  // sign-in.
  const news = button(rider, /^Tin tức: Đặt xe theo giờ hẹn/);
  await signInWithPin(rider, RIDER);
  await expect(news).toBeVisible();
  await signOut(rider);
  await enterPhone(rider, RIDER);
  await pinField(rider).fill('123456');
  await expect(news).toBeVisible();
});

test('a driver opens the subject of a notification from the inbox', async ({ driver, service }) => {
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await press(driver, 'Mở menu tài xế');
  await press(driver, 'Hộp thư, 28 chưa đọc');
  const notice = { role: 'driver', phone: DRIVER, type: 'ADMIN_MESSAGE', title: 'Tin mới', body: 'Xem ngay.' };
  // Sent while the menu is open, so the inbox has to show it without a new start of the app. The
  // screen in its data decides what a tap opens.
  await service.call('POST', '/__local/notifications', { ...notice, data: { screen: 'News' } });
  await button(driver, 'Chưa đọc. Tin mới. Xem ngay.').click();
  await button(driver, /^Tin tức: Mùa mưa/).click();
  await expect(driver.getByText(/hẹn đón ở nơi có mái che/)).toBeVisible();
  await press(driver, 'Quay lại');
  await press(driver, 'Quay lại');
  // The count covers notifications and news: 28 and the new notice make 29, and reading the notice
  // and then one of the news leaves 27.
  await expect(button(driver, 'Hộp thư, 27 chưa đọc')).toBeVisible();
});

test('on a slow connection the inbox shows that it is loading, and its count always fits its list', async ({
  rider,
  service,
}) => {
  // Installed before the app is loaded, so that the timers which the app starts run on the test's
  // clock.
  await rider.clock.install();
  await startSignedIn(rider, service, 'rider', RIDER);
  // The wait begins before the page opens, because the socket may appear during the load. It is
  // awaited only afterwards.
  const socket = rider.waitForEvent('websocket');
  await rider.goto('/');
  // A frame that begins with these characters is taken as the sign that the connection has been
  // accepted.
  const isConnected = ({ payload }: { payload: string | Buffer }) => String(payload).startsWith('40');
  await (await socket).waitForEvent('framereceived', isConnected);
  await rider.waitForTimeout(1_000); // the inbox subscribes to events a moment after the connection
  // The list is held back for four seconds, while the new notice still arrives over the socket.
  await service.answer('GET', '/notifications/', { delayMs: 4_000 });
  const notice = { role: 'rider', phone: RIDER, type: 'ADMIN_MESSAGE', title: 'Bảo trì', body: 'Lúc 2 giờ sáng.' };
  await service.call('POST', '/__local/notifications', notice);
  await press(rider, 'Thông báo, 7 chưa đọc');
  // At first only the pushed notice is known, although the count already says 7. Once the delayed
  // answer is in, the six earlier ones join it and the progress bar goes.
  await expect(button(rider, /^Chưa đọc/)).toHaveCount(1);
  await expect(rider.getByRole('progressbar')).toBeVisible();
  await expect(button(rider, /^Chưa đọc/)).toHaveCount(7);
  await expect(rider.getByRole('progressbar')).toHaveCount(0);

  // The service marks everything as read, but the phone never hears of it. List and count must
  // both end at zero, and no error may be shown for it.
  await service.answer('POST', '/notifications/read-all', { cut: 'after' });
  await withoutAnswer(rider, () => press(rider, 'Đánh dấu tất cả là đã đọc'));
  await expect(button(rider, /^Chưa đọc/)).toHaveCount(0);
  await expect(tab(rider, 'Thông báo')).toBeVisible();

  // Both the inbox and the menu can have a tab with this name and a count; the first one belongs
  // to the inbox.
  await tab(rider, /^Tin tức, \d+ chưa đọc/)
    .first()
    .click();
  await expect(button(rider, /Tin chưa đọc$/).first()).toBeVisible();
  await service.answer('POST', '/platform/news/read-all', { cut: 'after' });
  await withoutAnswer(rider, () => press(rider, 'Đánh dấu tất cả là đã đọc'));
  await expect(button(rider, /Tin chưa đọc$/)).toHaveCount(0);
  await expect(menu(rider, /^Tin tức$/)).toBeVisible();
  await expect(dialog(rider)).toHaveCount(0); // nothing has failed
});

test('sounds that a driver has switched off while offline are also off on their next phone', async ({
  driver,
  browser,
  service,
}) => {
  // Used on both phones, so that the switches are read on the same page where the first phone
  // changed them.
  const openChoices = async (phone: Page) => {
    await openSettings(phone);
    await press(phone, 'Cài đặt chung');
  };
  const sound = (phone: Page) => phone.getByRole('switch', { name: 'Âm thanh thông báo' });
  await startSignedIn(driver, service, 'driver', DRIVER);
  await driver.goto('/');
  await openChoices(driver);
  await driver.context().setOffline(true);
  await service.closeSockets(); // Chromium keeps open sockets when it goes offline
  await sound(driver).click();
  // Leaves the app time to try while there is no connection, so the change has to be kept and sent
  // later.
  await driver.waitForTimeout(1_000);
  await driver.context().setOffline(false);
  await service.openSockets();
  // The change must have reached the service before the next phone signs in, or that phone could
  // still read the old choice.
  await expect.poll(() => service.requests({ method: 'PATCH', path: '/me/preferences' })).toHaveLength(1);

  // A page made by the browser gets a context of its own and shares no storage with the first
  // phone. No fixture closes it, so the test does that at the end.
  const nextPhone = await browser.newPage({ baseURL: service.driverApp });
  await signInWithPin(nextPhone, DRIVER);
  // This phone lacks the entries that startSignedIn stores, so it goes through the selfie and the
  // introduction to the permissions.
  await takeSelfie(nextPhone);
  await press(nextPhone, 'Để sau'); // the phone's permissions
  await openChoices(nextPhone);
  await expect(sound(nextPhone)).not.toBeChecked();
  // The other switch is still on, so only the changed choice was carried over as off.
  await expect(nextPhone.getByRole('switch', { name: 'Rung khi có chuyến' })).toBeChecked();
  await nextPhone.close();
});
