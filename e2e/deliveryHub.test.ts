// The list of parcels: a driver answers offers, and both sides read old parcels and ask about one.
import type { Page } from '@playwright/test';
import type { DeliveryOrder } from '@/delivery/model/deliveryRecords';
import { expect, startSignedIn, test } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { button, DRIVER, dialog, letPass, press, RIDER, says } from './phone.ts';

async function openDeliveries(phone: Page) {
  await phone.goto('/');
  await press(phone, /^Giao hàng ›/);
  await says(phone, 'Lịch sử giao hàng');
}

/** Another rider books a parcel. */
const bookParcel = (service: LocalService) =>
  service.call('POST', '/__local/deliveries', { serviceLevel: 'INSTANT' }) as Promise<DeliveryOrder>;

test('offers are declined, expire, or go to another driver; one is accepted although the answer gets lost', async ({
  driver,
  service,
}) => {
  await driver.clock.install();
  await startSignedIn(driver, service, 'driver', DRIVER);
  await openDeliveries(driver);
  const offer = driver.getByText('Lời mời giao hàng');
  const ask = async () => {
    await press(driver, 'Nhận giao hàng');
    await expect(dialog(driver)).toContainText('Thu nhập dự kiến');
  };
  const getOffer = async () => {
    const parcel = await bookParcel(service);
    await press(driver, 'Để sau');
    await expect(dialog(driver)).toHaveCount(0);
    await says(driver, `${parcel.description} · ${parcel.weightKg} kg`);
    return parcel;
  };

  await getOffer();
  await press(driver, 'Bỏ qua');
  await expect(offer).toHaveCount(0);

  const missed = await getOffer();
  await ask();
  await letPass(91_000, driver, service);
  await press(driver, 'Nhận đơn');
  await says(driver, 'Lời mời đã hết hạn. Tải lại để kiểm tra.');
  await expect(offer).toHaveCount(0);
  await service.play('deliveries', missed.id, { as: 'operator', step: 'cancel' });

  const lost = await getOffer();
  await ask();
  await service.closeSockets();
  await service.play('deliveries', lost.id, { as: 'driver', step: 'accept' });
  await press(driver, 'Nhận đơn');
  await says(driver, 'Đơn này đã có tài xế khác nhận.');
  await expect(offer).toHaveCount(0);
  await service.openSockets();

  await getOffer();
  await ask();
  await service.answer('POST', '/deliveries/offers/*/accept', { cut: 'after' });
  await press(driver, 'Nhận đơn');
  await says(driver, 'Chuyến giao · 1 đơn đang thực hiện');
  expect(await service.requests({ method: 'POST', path: '/deliveries/offers/*/accept' })).toHaveLength(2);
});

test('a driver reads a long list of old parcels, and switches offers off', async ({ driver, service }) => {
  for (let count = 1; count < 25; count += 1) {
    const { id } = await bookParcel(service);
    await service.play('deliveries', id, { as: 'driver', step: 'accept', phone: DRIVER });
    await service.play('deliveries', id, { as: 'operator', step: 'cancel' });
  }
  await startSignedIn(driver, service, 'driver', DRIVER);
  await openDeliveries(driver);
  const past = button(driver, /^(Đã giao hàng|Đã hủy đơn)/);
  for (const shown of [10, 20, 25]) {
    await expect(past).toHaveCount(shown);
    if (shown < 25) await press(driver, 'Xem thêm');
  }
  await expect(button(driver, 'Xem thêm')).toHaveCount(0);

  await driver.getByRole('switch', { name: 'Nhận giao hàng' }).click();
  await bookParcel(service);
  await past.last().click();
  await says(driver, /^Mã đơn 5B0C2F4E/);
  await press(driver, 'Quay lại');
  await expect(past).toHaveCount(25);
  await expect(driver.getByRole('switch', { name: 'Nhận giao hàng' })).not.toBeChecked();
  await expect(driver.getByText('Lời mời giao hàng')).toHaveCount(0);
});

test('both sides ask the support team about a parcel, and each gets an answer', async ({ rider, driver, service }) => {
  await startSignedIn(rider, service, 'rider', RIDER);
  await startSignedIn(driver, service, 'driver', DRIVER);
  for (const phone of [rider, driver]) {
    await openDeliveries(phone);
    await press(phone, /^Đã giao hàng/);
    await press(phone, 'Hỗ trợ');
    await press(phone, 'Liên hệ hỗ trợ');
    await press(phone, 'Lấy, giao hoặc hoàn hàng');
    const words = phone.getByRole('textbox', { name: 'Nội dung' }).last();
    await words.fill('Hộp quà bị móp khi giao tới nơi.');
    await service.answer('POST', '/support', { cut: 'after' });
    await press(phone, 'Gửi yêu cầu');
    await expect(dialog(phone)).toContainText('Đã gửi hỗ trợ');
    await press(phone, 'OK');
    await expect(words).toHaveValue('');

    const [sent] = (await service.requests({ method: 'POST', path: '/support' })).slice(-1);
    const { requestId } = sent.body as { requestId: string };
    await service.play('support', requestId, { as: 'operator', step: 'askBack', body: 'Bạn có ảnh của hộp không?' });
    await press(phone, /Xem trao đổi ›$/);
    await says(phone, 'Bạn có ảnh của hộp không?');
    await phone.getByRole('textbox', { name: 'Nội dung phản hồi' }).fill('Tôi gửi ảnh ngay.');
    await press(phone, 'Gửi phản hồi');
    await says(phone, 'Đang được hỗ trợ');
  }
});
