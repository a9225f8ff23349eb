// The rider's identity card, tax code and bank account: an operator approves them.
import type { Page } from '@playwright/test';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, closeDialog, press, RIDER, says } from './phone.ts';
import { openSettings } from './signIn.ts';

/**
 * Plays an operator's decision on the documents of RIDER. `more` carries what a rejection needs:
 * the reason and, if only some parts are refused, their keys.
 */
const decide = (service: LocalService, step: string, more: object = {}) =>
  service.play('rider-reviews', RIDER, { as: 'operator', step, ...more });

async function openDocuments(rider: Page, service: LocalService) {
  await startSignedIn(rider, service, 'rider', RIDER);
  await rider.goto('/');
  await openSettings(rider);
  await press(rider, 'Thông tin khách hàng');
}

/**
 * Takes a photo through the file chooser, which is awaited from before the press. The button to
 * view the photo has to appear before the test goes on, so a form is not sent while its photo is
 * still missing.
 */
async function takePhoto(rider: Page, name: string, file: string) {
  const camera = rider.waitForEvent('filechooser');
  await press(rider, `Chụp ${name}`);
  await (await camera).setFiles(`service/pictures/${file}`);
  await expect(button(rider, `Xem ${name}`)).toBeVisible();
}

/**
 * The exact match keeps a short label from also finding longer ones that contain it.
 */
const field = (rider: Page, name: string) => rider.getByRole('textbox', { name, exact: true });

test('a new identity card is sent once although the answer gets lost, and a rejected photo is replaced', async ({
  rider,
  service,
}) => {
  await openDocuments(rider, service);
  await press(rider, 'Căn cước công dân, Chờ bổ sung');
  await field(rider, 'Số CCCD').fill('079 090 001 234');
  // The tax code is filled in from the card's number without its spaces: '079 090 001 234' gives
  // '079090001234'.
  await expect(field(rider, 'Mã số thuế')).toHaveValue('079090001234');
  await takePhoto(rider, 'CCCD mặt trước', 'meeting-point.jpg');
  // Only the front has been photographed, so the app lists what is missing and does not send. The
  // count of one request further down includes this press.
  await press(rider, 'Gửi duyệt');
  await says(rider, '• Thêm ảnh CCCD.');
  await closeDialog(rider);
  await takePhoto(rider, 'CCCD mặt sau', 'portrait-rider.png');
  await service.answer('POST', '/me/rider-review', { cut: 'after' });
  await press(rider, 'Gửi duyệt');

  // The answer was lost, so the app has to find out in another way that the card arrived. This
  // gets up to 20 seconds, and the next line checks that it did not send the card again.
  await expect(button(rider, 'Căn cước công dân, Đang xác minh')).toBeVisible({ timeout: 20_000 });
  expect(await service.requests({ method: 'POST', path: '/me/rider-review' })).toHaveLength(1);
  await decide(service, 'verify');
  // Only the back is refused, after the whole card was approved. That is enough to show the card
  // as rejected, and the rider replaces just this photo.
  await decide(service, 'reject', { keys: ['cccdBackUrl'], reason: 'Ảnh bị lóa.' });

  await press(rider, 'Căn cước công dân, Bị từ chối');
  await says(rider, 'Ảnh bị lóa.');
  await press(rider, 'Nộp lại');
  await press(rider, 'Xóa CCCD mặt sau · CCCD mặt sau');
  await takePhoto(rider, 'CCCD mặt sau', 'portrait-driver.png');
  // The button has the same name as the one pressed before: the first opened the form, this one
  // sends it.
  await press(rider, 'Nộp lại');
  await expect(button(rider, 'Căn cước công dân, Đang xác minh')).toBeVisible();
  await decide(service, 'verify');
  await expect(button(rider, 'Căn cước công dân, Đã duyệt')).toBeVisible();
});

test('a bank account is entered and changed; the approved one stays in use until the new one is approved', async ({
  rider,
  service,
}) => {
  await openDocuments(rider, service);
  await press(rider, 'Thông tin ngân hàng, Chờ bổ sung');
  await field(rider, 'Tên (theo tài khoản ngân hàng)').fill('NGUYEN THI LAN');
  await press(rider, /^Tên ngân hàng/);
  await rider.getByText('Techcombank', { exact: true }).click();
  await field(rider, 'Số tài khoản ngân hàng').fill('19031234567');
  await takePhoto(rider, 'QR nhận tiền', 'meeting-point.jpg');
  await press(rider, 'Gửi duyệt');
  await expect(button(rider, 'Thông tin ngân hàng, Đang xác minh')).toBeVisible();
  await decide(service, 'verify');

  await press(rider, 'Thông tin ngân hàng, Đã duyệt');
  await press(rider, 'Cập nhật');
  await field(rider, 'Số tài khoản ngân hàng').fill('19037654321');
  // Leaving with a changed number brings up a question first. The rider chooses to go on editing,
  // and the form can then be sent.
  await press(rider, 'Huỷ bỏ');
  await press(rider, 'Tiếp tục chỉnh sửa');
  await press(rider, 'Gửi duyệt');
  await press(rider, 'Thông tin ngân hàng, Đang xác minh');
  await says(rider, 'Thông tin đang sử dụng');
  // While the new number ending in 54321 is under review, the approved one ending in 34567 is
  // still shown as the one in use.
  await says(rider, '19031234567');
  // No further change can be started until the operator has decided on this one.
  await expect(button(rider, 'Cập nhật')).toHaveCount(0);
});
