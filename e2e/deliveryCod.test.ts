// Cash on delivery: the driver pays the sender and collects the money from the recipient. Each payment counts once.
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import type { CodExceptionPage } from '@/delivery/model/codExceptionRecords';
import type { DeliveryOrder } from '@/delivery/model/deliveryRecords';
import { callAs, openParcel, startParcelTogether } from './deliveries.ts';
import { expect, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { appIs, button, letPass, press, says } from './phone.ts';

const TWELVE_HOURS = 12 * 3_600_000;
const SMALL_PHONE = { width: 360, height: 740 };

const expectPendingStep = (driver: Page, isPending = true) =>
  expect(driver.getByText('Nếu đã trao tiền, không trao lần nữa.')).toHaveCount(isPending ? 1 : 0);

/** Prepares a money step. */
async function prepare(driver: Page, step: RegExp) {
  await press(driver, step);
  await press(driver, 'Chuẩn bị trao tiền');
}

/** Takes the photo that proves the step. */
const takeProof = (driver: Page, whileCameraIsOpen?: () => Promise<void>) =>
  takePhoto(driver, /^Chụp (lại )?chứng từ$/, whileCameraIsOpen);

/** Takes a photo. The app is in the background while the camera is open. */
async function takePhoto(driver: Page, opener: string | RegExp, whileItIsOpen = async () => {}) {
  const camera = driver.waitForEvent('filechooser');
  await press(driver, opener);
  const photo = await camera;
  await lookAway(driver, async () => {
    await whileItIsOpen();
    await photo.setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: await photoWithPlace() });
  });
}

/** Runs `meanwhile` while another app is in front. */
async function lookAway(driver: Page, meanwhile: () => Promise<void>) {
  await appIs(driver, 'background');
  await meanwhile();
  await appIs(driver, 'active');
}

async function confirm(driver: Page) {
  await press(driver, /^Đã trao\/nhận [0-9]/);
  await press(driver, 'Đã trao/nhận đủ số này');
}

/** A photo as cameras write it: with a part that says where and how it was taken. */
async function photoWithPlace(): Promise<Buffer> {
  const photo = await readFile('service/pictures/meeting-point.jpg');
  const details = Buffer.from('Exif\0\0 GPSLatitude 10.7725 GPSLongitude 106.698');
  const head = Buffer.from([0xff, 0xe1, 0, details.length + 2]);
  return Buffer.concat([photo.subarray(0, 2), head, details, photo.subarray(2)]);
}

async function moneyOf(driver: Page, service: LocalService, { id }: DeliveryOrder) {
  const { cod }: DeliveryOrder = await callAs(driver, service, 'GET', `/deliveries/${id}`);
  if (!cod) throw new Error('The parcel is without cash on delivery.');
  return cod;
}

const play = (service: LocalService, { id }: DeliveryOrder, as: 'driver' | 'operator', step: string, more = {}) =>
  service.play('deliveries', id, { as, step, ...more });

test('lost answers, the camera and an operator: the screen and the ledger agree in the end', async ({
  rider,
  driver,
  service,
}) => {
  test.setTimeout(120_000);
  await driver.clock.install();
  const order = await startParcelTogether(rider, driver, service, { codAmountVnd: 500_000 });
  await play(service, order, 'driver', 'ARRIVE_PICKUP');
  await openParcel(driver, order);
  await says(driver, 'Cần ứng người gửi 500.000');

  await service.answer('POST', '/deliveries/*/cod/intents', { cut: 'after' });
  await prepare(driver, /^Ứng tiền/);
  await expectPendingStep(driver);
  await takeProof(driver);
  await service.answer('POST', '/deliveries/*/cod/intents/*/confirm', { cut: 'after' });
  await confirm(driver);
  await says(driver, 'Đã ứng, còn chờ thu hồi');
  await expectPendingStep(driver, false);
  const { entries, evidence } = await moneyOf(driver, service, order);
  expect(entries.map(({ kind, amountVnd }) => [kind, amountVnd])).toEqual([['ADVANCE', 500_000]]);

  const path = `${service.origin}/deliveries/${order.id}/cod/evidence/${evidence[0].id}`;
  const Authorization = `Bearer ${await driver.evaluate(() => localStorage.auth_token)}`;
  const stored = await (await driver.request.get(path, { headers: { Authorization } })).body();
  expect(stored.includes('GPS')).toBe(false);

  await openParcel(rider, order);
  await says(rider, 'Tài xế đã ứng 500.000');

  // The recipient pays less than agreed, and an operator records another amount than the driver has typed.
  await play(service, order, 'driver', 'PICKUP');
  await play(service, order, 'driver', 'ARRIVE_DROPOFF');
  await press(driver, 'Số tiền khác');
  await driver.getByLabel('Số tiền thực tế').fill('450.000');
  await press(driver, /^Thu COD/);
  await says(driver, '• Nhập lý do ít nhất 3 ký tự khi trao một phần hoặc hoàn tiền.');
  await press(driver, 'OK');
  await driver.getByLabel('Lý do trao một phần').fill('Người nhận thiếu tiền mặt');
  await prepare(driver, /^Thu COD · 450.000/);
  await expectPendingStep(driver);
  await says(driver, 'Còn thu người nhận: 50.000'); // not 500.000: the pending amount may have been paid already
  await takeProof(driver, async () => {
    await play(service, order, 'operator', 'settle', { actualAmountVnd: 440_000 });
  });
  await says(driver, 'Bước tiền đã được xác minh 440.000đ. Số dự kiến là 450.000đ.');
  await says(driver, 'Còn thu người nhận: 60.000');

  // The recipient pays the rest, but the driver does not confirm it in time.
  await prepare(driver, /^Thu COD · 60.000/);
  await takeProof(driver);
  await lookAway(driver, () => letPass(TWELVE_HOURS, driver, service));
  await says(driver, 'Chờ vận hành đối chiếu');
  await play(service, order, 'operator', 'settle', { actualAmountVnd: 60_000 });
  await expectPendingStep(driver, false);
  const { collectedVnd, outstandingVnd } = await moneyOf(driver, service, order);
  expect([collectedVnd, outstandingVnd]).toEqual([500_000, 0]);
});

test('a returned parcel: the money is returned, too, and both sides can report a problem until an operator closes it', async ({
  rider,
  driver,
  service,
}) => {
  test.setTimeout(120_000);
  const order = await startParcelTogether(rider, driver, service, { codAmountVnd: 500_000 });
  await play(service, order, 'driver', 'ARRIVE_PICKUP');
  await openParcel(driver, order);

  // The sender is not there, so no money changes hands.
  await prepare(driver, /^Ứng tiền/);
  await driver.getByLabel('Lý do nếu chưa trao tiền').fill('Người gửi đi vắng');
  await press(driver, 'Chưa trao tiền — hủy bước này');
  await press(driver, 'Chưa trao tiền');
  await expectPendingStep(driver, false);
  await prepare(driver, /^Ứng tiền/);
  await takeProof(driver);
  await driver.setViewportSize(SMALL_PHONE);
  // Phones do not adjust the scroll position either.
  await driver.addStyleTag({ content: '* { overflow-anchor: none }' });
  await service.answer('POST', '/deliveries/*/cod/intents/*/confirm', { cut: 'before' });
  await confirm(driver);
  await expect(driver.getByText(/^Chưa xác định kết quả/)).toBeInViewport({ ratio: 1 });
  await expect(button(driver, 'Tải lại trạng thái')).toBeInViewport({ ratio: 1 });
  await confirm(driver);
  await says(driver, 'Đã ứng, còn chờ thu hồi');

  await play(service, order, 'driver', 'PICKUP');
  await play(service, order, 'operator', 'return');
  await says(driver, 'Người gửi cần trả lại tiền ứng: 500.000');
  await openParcel(rider, order);
  await says(rider, 'Người gửi cần trả lại tiền ứng: 500.000');

  // Each side sends a report, the driver with a photo.
  const report = async (phone: Page, text: string) => {
    await press(phone, 'Hỗ trợ');
    await press(phone, 'Báo vấn đề COD');
    await phone.getByLabel('Sự việc và thời điểm').fill(text);
  };
  await report(rider, 'Tôi chưa nhận lại kiện hàng lúc 9 giờ');
  await press(rider, 'Gửi báo cáo');
  await press(rider, 'OK');
  await report(driver, 'Người gửi không chịu trả tiền ứng');
  await driver.getByRole('radio', { name: 'Không nhận hoàn / không trả tiền ứng' }).click();
  await takePhoto(driver, 'Chụp ảnh sự việc');
  await says(driver, /^✓ Ảnh/);
  await press(driver, 'Gửi báo cáo');
  await press(driver, 'OK');
  await says(driver, 'Người đặt báo');

  const reports: CodExceptionPage = await callAs(driver, service, 'GET', `/deliveries/${order.id}/cod/exceptions`);
  const closed = { state: 'CLOSED', reviewNote: 'Hai bên đã đối chiếu', resolution: 'VERIFIED_RESOLVED' };
  for (const { id } of reports.items) await play(service, order, 'operator', 'review', { reportId: id, ...closed });
  await says(rider, 'Kết quả xem xét: Hai bên đã đối chiếu · Đã xác minh và xử lý báo cáo');

  await prepare(driver, /^Thu hồi tiền ứng/);
  await takeProof(driver);
  await confirm(driver);
  await says(driver, 'Đã thu hồi đủ tiền ứng');
  const { entries, outstandingVnd } = await moneyOf(driver, service, order);
  expect(entries.map(({ kind, amountVnd }) => [kind, amountVnd])).toEqual([
    ['ADVANCE', 500_000],
    ['RECOVER', 500_000],
  ]);
  expect(outstandingVnd).toBe(0);
});
