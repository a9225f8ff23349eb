// A rider's avatar: an operator approves it before others see it.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import { button, dialog, press, RIDER, says } from './phone.ts';

const openAvatar = (rider: Page) => press(rider, 'Cập nhật ảnh đại diện');

/**
 * Starts waiting for the file chooser before the presses that open it, and awaits it after them.
 * If the wait began later, the event could already be over.
 */
async function takePhoto(rider: Page) {
  const camera = rider.waitForEvent('filechooser');
  await press(rider, 'Xem Ảnh đại diện');
  await press(rider, 'Chụp lại ảnh');
  await (await camera).setFiles('service/pictures/meeting-point.jpg');
}

/**
 * The cancel button stands for the whole avatar screen: once it is hidden, the screen has closed
 * and the sending is done.
 */
const closed = (rider: Page) => expect(button(rider, 'Hủy')).toBeHidden();

test('a new avatar is sent once although the answer gets lost, rejected, replaced, and used after its approval', async ({
  rider,
  service,
}) => {
  const decide = (step: string, more: object = {}) =>
    service.play('rider-reviews', RIDER, { as: 'operator', step, ...more });
  // Collects the different values of `v` in the requests for the avatar. Loading the same picture
  // again adds nothing, so the size tells how many versions the app has asked for.
  const shownAvatars = async () =>
    new Set((await service.requests({ path: '/me/avatar' })).map(({ query }) => Object(query).v));
  await startSignedIn(rider, service, 'rider', RIDER);
  await rider.goto('/');
  await rider.getByRole('tab', { name: 'Tài khoản' }).click();

  await openAvatar(rider);
  await takePhoto(rider);
  await service.answer('POST', '/me/rider-review', { cut: 'before' });
  await press(rider, 'Cập nhật');
  await expect(dialog(rider)).toContainText('Chưa xác nhận được kết quả cập nhật.');
  await press(rider, 'OK');
  await service.answer('POST', '/me/rider-review', { cut: 'after' });
  await press(rider, 'Cập nhật');
  await closed(rider);
  // The second press uses the photo that was already uploaded: one request for an upload, but two
  // for the review, the first lost on its way and the second without its answer.
  expect(await service.requests({ path: '/me/rider-identity/uploads' })).toHaveLength(1);
  expect(await service.requests({ method: 'POST', path: '/me/rider-review' })).toHaveLength(2);

  await openAvatar(rider);
  await says(rider, 'Đang chờ duyệt');
  // An avatar that waits for approval cannot be removed. The text above is awaited first, so that
  // this does not pass on a screen that is still empty.
  await expect(button(rider, /^Xóa Ảnh đại diện/)).toHaveCount(0);
  await decide('reject', { reason: 'Ảnh cần thấy rõ khuôn mặt.' });
  await says(rider, 'Ảnh cần thấy rõ khuôn mặt.');
  expect((await shownAvatars()).size).toBe(1); // only the approved avatar is shown

  await takePhoto(rider);
  await press(rider, 'Cập nhật');
  await closed(rider);
  await decide('verify');
  await rider.reload();
  await rider.getByRole('tab', { name: 'Tài khoản' }).click();
  // The request for the picture may come a little after the tab opens, so the count is polled. The
  // two versions are the earlier avatar and the newly approved one.
  await expect.poll(async () => (await shownAvatars()).size).toBe(2);
});
