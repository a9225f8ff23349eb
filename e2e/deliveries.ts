// Parcels for journeys that begin after the booking.
import type { Page } from '@playwright/test';
import type { DeliveryOrder, DeliveryQuote } from '@/delivery/model/deliveryRecords';
import { startSignedIn } from './fixtures.ts';
import type { LocalService } from './localService.ts';
import { DRIVER, RIDER, tapNotification } from './phone.ts';

const PARCEL = {
  serviceLevel: 'INSTANT',
  pickup: { lat: 10.7725, lng: 106.698, address: 'Chợ Bến Thành, Lê Lợi, Quận 1' },
  dropoff: { lat: 10.7797, lng: 106.6922, address: 'Bảo tàng Chứng tích Chiến tranh, 28 Võ Văn Tần, Quận 3' },
  weightKg: 1.5,
  feePayer: 'SENDER',
  allowBatch: false,
};
const SHARED = {
  serviceLevel: 'FOUR_HOUR',
  allowBatch: true,
  dimensions: { lengthCm: 30, widthCm: 20, heightCm: 10 },
};
const CONTACTS = {
  sender: { name: 'Nguyễn Thị Minh Anh', phone: '0901234567' },
  recipient: { name: 'Trần Thu Hà', phone: '0912345678' },
  description: 'Hộp bánh trung thu',
  note: 'Gọi trước khi đến, nhà trong hẻm',
};

export interface ParcelChanges {
  feePayer?: 'SENDER' | 'RECIPIENT';
  /** With cash on delivery. */
  codAmountVnd?: number;
  /** Delivered within four hours, and possibly together with another parcel. */
  isShared?: boolean;
}

/** Makes a call with the session of this phone. */
export async function callAs(phone: Page, service: LocalService, method: string, path: string, data?: object) {
  const Authorization = `Bearer ${await phone.evaluate(() => localStorage.auth_token)}`;
  const headers = { Authorization, 'X-Delivery-Version': '4', 'Idempotency-Key': crypto.randomUUID() };
  const answer = await phone.request.fetch(service.origin + path, { method, data, headers });
  if (!answer.ok()) throw new Error(`${method} ${path}: ${await answer.text()}`);
  return answer.json();
}

/** Books a parcel without using the screens. */
export async function bookParcel(
  rider: Page,
  service: LocalService,
  { codAmountVnd, isShared, ...changes }: ParcelChanges = {},
): Promise<DeliveryOrder> {
  const parcel = {
    ...PARCEL,
    ...(isShared && SHARED),
    ...(codAmountVnd && { cod: { mode: 'DRIVER_ADVANCE', amountVnd: codAmountVnd } }),
    ...changes,
  };
  const { feeVnd }: DeliveryQuote = await callAs(rider, service, 'POST', '/deliveries/estimate', parcel);
  return callAs(rider, service, 'POST', '/deliveries', { ...parcel, ...CONTACTS, expectedFeeVnd: feeVnd });
}

/** Signs both in and books a parcel whose driver is on the way to the sender. */
export async function startParcelTogether(rider: Page, driver: Page, service: LocalService, changes?: ParcelChanges) {
  await startSignedIn(rider, service, 'rider', RIDER);
  await startSignedIn(driver, service, 'driver', DRIVER);
  const order = await bookParcel(rider, service, changes);
  await service.play('deliveries', order.id, { as: 'driver', step: 'accept', phone: DRIVER });
  return order;
}

/** Opens the app, and then the parcel by tapping a notification. */
export async function openParcel(phone: Page, { id }: Pick<DeliveryOrder, 'id'>) {
  await phone.goto('/');
  await phone.waitForFunction(() => window.testDevice.records('rideActivity').length > 0, null, { timeout: 20_000 });
  const data = { type: 'DELIVERY_UPDATED', deliveryId: id };
  await tapNotification(phone, { id: `parcel-${id}`, title: 'Giao hàng', body: 'Đơn giao hàng đã cập nhật', data });
}
