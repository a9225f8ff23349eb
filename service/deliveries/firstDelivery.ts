// One parcel that arrived some weeks ago, for the lists of the first accounts.
import type { DeliveryStatus } from '@/delivery/model/deliveryRecords';
import { BIKE_DRIVER_PHONE, findAccount, RIDER_PHONE } from '../base/accounts.ts';
import { now, timeText } from '../base/clock.ts';
import type { Resource } from '../base/routes.ts';
import { priceOf } from './booking.ts';
import { addOrder } from './order.ts';

/** Two of the first notifications lead to this parcel. */
export const FIRST_DELIVERY_ID = '5b0c2f4e-93a1-4e0c-8a5d-3f6f0c1b7a02';

/**
 * Twenty days of 86,400,000 milliseconds, counted back from the clock of the service.
 */
const AGO_MS = 20 * 86_400_000;
/**
 * Each status with the minutes from the booking until it was reached, in order of time. The events
 * and the version are derived from this list, so six entries give version 6.
 */
const MINUTES: [DeliveryStatus, number][] = [
  ['SEARCHING', 0],
  ['ACCEPTED', 1],
  ['ARRIVED_PICKUP', 9],
  ['PICKED_UP', 12],
  ['ARRIVED_DROPOFF', 31],
  ['DELIVERED', 34],
];

/**
 * The constant types keep the service level a literal, as priceOf and the order expect. Both get
 * the same places, so the fee fits the trip.
 */
const parcel = {
  serviceLevel: 'INSTANT',
  pickup: { lat: 10.77255, lng: 106.69799, address: 'Chợ Bến Thành, Lê Lợi, Quận 1' },
  dropoff: { lat: 10.81338, lng: 106.66524, address: 'Ga quốc nội, Sân bay Tân Sơn Nhất' },
} as const;

export const firstDelivery: Resource = {
  seed() {
    const [rider, driver] = [findAccount('rider', RIDER_PHONE), findAccount('driver', BIKE_DRIVER_PHONE)];
    // Without both accounts there is nobody to own the parcel, so none is added.
    if (!rider || !driver) return;
    // at(12) is twelve minutes after the booking. The cash time must match PICKED_UP, since the
    // sender pays, and the settlement time must match DELIVERED.
    const at = (minutes: number) => timeText(now() - AGO_MS + minutes * 60_000);
    addOrder(
      {
        ...parcel,
        ...priceOf(parcel),
        riderId: rider.id,
        description: 'Túi quà sinh nhật',
        weightKg: 1.2,
        note: 'Gọi trước khi đến',
        sender: { name: rider.name ?? '', phone: rider.phone },
        recipient: { name: 'Lê Thu Hà', phone: '0912345678' },
        allowBatch: false,
        feePayer: 'SENDER',
      },
      {
        id: FIRST_DELIVERY_ID,
        version: MINUTES.length,
        status: 'DELIVERED',
        driverId: driver.id,
        cashCollectedAt: at(12),
        settledAt: at(34),
        createdAt: at(0),
        events: MINUTES.map(([toStatus, minutes]) => ({
          id: crypto.randomUUID(),
          toStatus,
          createdAt: at(minutes),
          note: null,
        })),
      },
    );
  },
  routes() {},
};
