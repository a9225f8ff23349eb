// Drivers correct what an operator has rejected, and change their emergency contact.
import { readFile } from 'node:fs/promises';
import type { FileChooser, Page } from '@playwright/test';
import type { DriverOnboardingView } from '@/dossier/fields/dossierRecords';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { appIs, button, closeDialog, DRIVER, dialog, press, says } from './phone.ts';

const decide = (service: LocalService, step: string, more: object = {}) =>
  service.play('driver-dossiers', DRIVER, { as: 'operator', step, ...more });

const field = (driver: Page, name: string) => driver.getByRole('textbox', { name, exact: true });
const sends = (service: LocalService) => service.requests({ method: 'PATCH', path: '/drivers/me/onboarding' });

async function openMenu(driver: Page, service: LocalService, entry: string | RegExp) {
  await startSignedIn(driver, service, 'driver', DRIVER);
  await startInMenu(driver, entry);
}

async function startInMenu(driver: Page, entry: string | RegExp) {
  await driver.goto('/');
  await press(driver, 'Mở menu tài xế');
  await press(driver, entry);
}

async function openRefused(driver: Page, service: LocalService, section: string) {
  await startSignedIn(driver, service, 'driver', DRIVER);
  await startInRefused(driver, section);
}

async function startInRefused(driver: Page, section: string) {
  await startInMenu(driver, /^Cài đặt/);
  await press(driver, /^Thông tin tài xế/);
  await press(driver, new RegExp(`^${section}, Cần`));
  await press(driver, 'Nộp lại');
}

type PhotoFile = Parameters<FileChooser['setFiles']>[0];

async function choosePhoto(driver: Page, place: string, file: PhotoFile) {
  const camera = driver.waitForEvent('filechooser');
  await press(driver, `Chụp ${place}`);
  await (await camera).setFiles(file);
}

async function takePhoto(driver: Page, place: string, file: PhotoFile = 'service/pictures/meeting-point.jpg') {
  await choosePhoto(driver, place, file);
  await expect(button(driver, `Xem ${place}`)).toBeVisible();
}

/** Exif data with two entries: the phone was held upright, and was at 10° 46′ 21″ north. */
const EXIF = Buffer.from(
  `FFE1 0064 457869660000 4D4D002A00000008
   0002 0112 0003 00000001 00060000 8825 0004 00000001 00000026 00000000
   0002 0001 0002 00000002 4E000000 0002 0005 00000003 00000044 00000000
   0000000A00000001 0000002E00000001 0000001500000001`.replace(/\s/g, ''),
  'hex',
);

/** A photo of twelve megapixels with Exif data, as a phone takes it. */
async function photoOfCamera(driver: Page) {
  const address = await driver.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 4_000, height: 3_000 });
    canvas.getContext('2d')?.fillRect(0, 0, 2_000, 3_000);
    return canvas.toDataURL('image/jpeg');
  });
  const jpeg = Buffer.from(address.split(',')[1], 'base64');
  const buffer = Buffer.concat([jpeg.subarray(0, 2), EXIF, jpeg.subarray(2)]);
  return { name: 'IMG_1.jpg', mimeType: 'image/jpeg', buffer };
}

/** The photo that the service has received for a field. */
async function sentPhoto(driver: Page, service: LocalService, key: string) {
  const token = await driver.evaluate(() => localStorage.auth_token as string);
  const { fields } = (await service.call('GET', '/drivers/me/onboarding', undefined, token)) as DriverOnboardingView;
  const [path] = fields.find((one) => one.key === key)?.imageUrls ?? [];
  const photo = await fetch(service.origin + path, { headers: { Authorization: `Bearer ${token}` } });
  const jpeg = Buffer.from(await photo.arrayBuffer());
  const size = await driver.evaluate(async (data) => {
    const { width, height } = await createImageBitmap(await (await fetch(`data:image/jpeg;base64,${data}`)).blob());
    return [width, height];
  }, jpeg.toString('base64'));
  return { size, hasExif: jpeg.includes('Exif') };
}

test('a rejected photo is replaced and sent once, although a wrong file is chosen and an answer gets lost', async ({
  driver,
  service,
}) => {
  await decide(service, 'reject', { keys: ['document:licenseFront'], reason: 'Ảnh mờ.' });
  await openRefused(driver, service, 'Bằng lái xe');
  await says(driver, 'Ảnh mờ.');
  await press(driver, /^Xóa Bằng lái mặt trước/);
  await press(driver, 'Nộp lại');
  await says(driver, '• Bổ sung đủ ảnh bằng lái mặt trước.');
  await closeDialog(driver);

  await choosePhoto(driver, 'Bằng lái mặt trước', 'package.json'); // no picture
  await dialog(driver).getByRole('button').click();
  await takePhoto(driver, 'Bằng lái mặt trước');

  await press(driver, 'Quay lại');
  await press(driver, 'Tiếp tục chỉnh sửa');
  await service.answer('POST', '/driver-applications/uploads', { cut: 'before' });
  await service.answer('PATCH', '/drivers/me/onboarding', { cut: 'after', delayMs: 2_000 });
  await press(driver, 'Nộp lại');
  await expect(button(driver, 'Huỷ bỏ')).toBeDisabled();
  await expect.poll(async () => (await sends(service)).length, { timeout: 20_000 }).toBe(1);
  await appIs(driver, 'background');
  await decide(service, 'reject', { keys: ['vehicleColor'] });
  await appIs(driver, 'active');
  await expect(button(driver, 'Bằng lái xe, Chờ duyệt')).toBeVisible({ timeout: 20_000 });
  expect(await sends(service)).toHaveLength(1);
});

test('a photo is sent upright, scaled down, and without the place where it was taken', async ({ driver, service }) => {
  await decide(service, 'reject', { keys: ['document:licenseFront'] });
  await openRefused(driver, service, 'Bằng lái xe');
  await press(driver, /^Xóa Bằng lái mặt trước/);
  await takePhoto(driver, 'Bằng lái mặt trước', await photoOfCamera(driver));
  await press(driver, 'Nộp lại');
  await expect(button(driver, 'Bằng lái xe, Chờ duyệt')).toBeVisible();
  const photo = await sentPhoto(driver, service, 'document:licenseFront');
  expect(photo).toEqual({ size: [1_800, 2_400], hasExif: false });
});

test('the first photo can be taken without a connection', async ({ driver, service }) => {
  await decide(service, 'reject', { keys: ['document:licenseFront'] });
  await openRefused(driver, service, 'Bằng lái xe');
  await press(driver, /^Xóa Bằng lái mặt trước/);
  await driver.context().setOffline(true);
  await takePhoto(driver, 'Bằng lái mặt trước');
});

test('if the phone ends the app while the camera is open, the form keeps its entries and gets the photo', async ({
  driver,
  service,
}) => {
  await decide(service, 'reject', { keys: ['address', 'document:cccdBack'] });
  await openRefused(driver, service, 'Căn cước công dân');
  const address = '99 Lê Lợi, Phường Bến Thành, TP Hồ Chí Minh';
  await field(driver, 'Địa chỉ thường trú').fill(address);
  await press(driver, /^Xóa CCCD mặt sau/);
  const camera = driver.waitForEvent('filechooser');
  await press(driver, 'Chụp CCCD mặt sau');
  await camera;
  // The dossier changes while the camera is open.
  await decide(service, 'reject', { keys: ['document:cccdFront'] });

  const photo = `data:image/jpeg;base64,${await readFile('service/pictures/dossier/cccd-back.jpg', 'base64')}`;
  await driver.addInitScript((uri) => {
    window.__testDevice = { photoTakenBefore: { uri, width: 1_200, height: 800 } };
  }, photo);
  await startInRefused(driver, 'Căn cước công dân'); // without a new sign-in, which would delete the draft
  await expect(button(driver, 'Xem CCCD mặt sau')).toBeVisible();
  await expect(field(driver, 'Địa chỉ thường trú')).toHaveValue(address);
  await press(driver, 'Nộp lại');
  await expect(button(driver, 'Căn cước công dân, Chờ duyệt')).toBeVisible();
});

test('a new identity number can be sent with photos of its card, although another field is missing', async ({
  driver,
  service,
}) => {
  await decide(service, 'set', { fields: { address: { value: '', submitted: false, editable: false } } });
  await decide(service, 'reject', { keys: ['idNumber'], reason: 'Số không khớp với ảnh.' });
  await openRefused(driver, service, 'Căn cước công dân');
  await says(driver, 'Số không khớp với ảnh.');
  await field(driver, 'Số CCCD').fill('079 088 009 999');
  await expect(field(driver, 'Mã số thuế cá nhân')).toHaveValue('079088009999');
  await takePhoto(driver, 'CCCD mặt trước');
  await press(driver, 'Nộp lại');
  await says(driver, '• Bổ sung đủ ảnh cccd mặt sau.');
  await closeDialog(driver);
  await takePhoto(driver, 'CCCD mặt sau');
  await press(driver, 'Nộp lại');
  await expect(button(driver, 'Căn cước công dân, Cần bổ sung')).toBeVisible();
  expect(await sends(service)).toHaveLength(1);
});

test('an emergency contact is changed, rejected, sent again and removed', async ({ driver, service }) => {
  await openMenu(driver, service, 'Thông tin cá nhân');
  const edit = () => press(driver, /^Người liên hệ khẩn cấp/);
  await edit();
  await field(driver, 'Họ tên người liên hệ').fill('Nguyễn Thị Hồng Nhung');
  await field(driver, 'SĐT người liên hệ').fill(DRIVER);
  await press(driver, 'Gửi yêu cầu');
  await says(driver, '• SĐT người liên hệ phải khác SĐT đăng ký.');
  await closeDialog(driver);
  await field(driver, 'SĐT người liên hệ').fill('+84 912 345 678');
  await expect(field(driver, 'SĐT người liên hệ')).toHaveValue('0912345678');
  await service.answer('PATCH', '/drivers/me/onboarding', { cut: 'after' });
  await press(driver, 'Gửi yêu cầu');
  await expect(field(driver, 'SĐT người liên hệ')).toBeHidden({ timeout: 20_000 });
  expect(await sends(service)).toHaveLength(1);

  await decide(service, 'reject', { keys: ['emergencyPhone'], reason: 'Số không liên lạc được.' });
  await decide(service, 'verify', { keys: ['emergencyName'] });
  await edit();
  await says(driver, 'Số không liên lạc được.');
  await field(driver, 'SĐT người liên hệ').fill('0987654321');
  await press(driver, 'Gửi yêu cầu');
  await expect(field(driver, 'SĐT người liên hệ')).toBeHidden();
  await decide(service, 'verify', { keys: ['emergencyPhone'] });
  await says(driver, /Nguyễn Thị Hồng Nhung\s+0987654321/);

  await edit();
  await field(driver, 'Họ tên người liên hệ').fill('');
  await field(driver, 'SĐT người liên hệ').fill('');
  await press(driver, 'Gửi yêu cầu');
  await expect(field(driver, 'SĐT người liên hệ')).toBeHidden();
  await decide(service, 'verify', { keys: ['emergencyName', 'emergencyPhone'] });
  await expect(driver.getByText('0987654321')).toBeHidden();
});
