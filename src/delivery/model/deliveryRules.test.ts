/*
 * Checks the rules that decide a driver's next step, when money holds it back, and what the driver
 * reads about deadlines and stops. The orders come from shared builders, and a case overrides just
 * the fields that it is about. The expected texts are the ones on screen, so a changed wording
 * fails here as well.
 */
import { expect, test } from '@jest/globals';
import {
  deliveryCanRecordSenderFee,
  deliveryPrimaryAction,
  deliveryPrimaryBlockReason,
  deliveryPrimaryTitle,
} from './deliveryActions';
import { deliveryDeadlineSummary } from './deliveryDeadlines';
import type { DeliveryBusiness, DeliveryOrder } from './deliveryRecords';
import { currentDeliveryRunOrder, deliveryStopInfo } from './deliveryStops';
import { aCod, aCodIntent, aDelivery, aDeliveryRun } from './testDeliveries';

const WAIVED: DeliveryBusiness = { freightWaiver: { reason: 'Trễ hẹn' }, custodyResolution: null };

// The fee belongs to the door of its payer: the sender's to the pickup, the recipient's to the
// drop-off, and a waiver removes it from the title. After delivery, confirming the fee is the last
// step, until it is collected or refunded.
test.each<[Partial<DeliveryOrder>, string | null]>([
  [{ status: 'SEARCHING' }, null],
  [{ status: 'ARRIVED_PICKUP', feePayer: 'SENDER' }, 'Đã nhận hàng và thu cước'],
  [{ status: 'ARRIVED_PICKUP', feePayer: 'SENDER', business: WAIVED }, 'Đã nhận hàng'],
  [{ status: 'ARRIVED_PICKUP', feePayer: 'RECIPIENT' }, 'Đã nhận hàng'],
  [{ status: 'ARRIVED_DROPOFF', feePayer: 'RECIPIENT' }, 'Đã bàn giao hàng và thu cước'],
  [{ status: 'ARRIVED_DROPOFF', feePayer: 'RECIPIENT', business: WAIVED }, 'Đã bàn giao hàng'],
  [{ status: 'ARRIVED_DROPOFF', feePayer: 'SENDER' }, 'Đã bàn giao hàng'],
  [{ status: 'DELIVERED' }, 'Đã thu đủ cước'],
  [{ status: 'DELIVERED', cashCollectedAt: '2026-01-31T02:30:00.000Z' }, null],
  [{ status: 'DELIVERED', cashRefundedAt: '2026-01-31T02:30:00.000Z' }, null],
  [{ status: 'RETURNING' }, 'Đã trả hàng cho người gửi'],
])('with %j the driver’s next step reads %j', (order, title) => {
  // An order without a next step stays null here and is compared as null, because there is no
  // action to name.
  const action = deliveryPrimaryAction(aDelivery(order));
  expect(action && deliveryPrimaryTitle(action)).toBe(title);
});

test('the fee of a sender who has not paid at the pickup can be recorded afterwards', () => {
  const canRecord = (order: Partial<DeliveryOrder>) =>
    deliveryCanRecordSenderFee(aDelivery({ status: 'PICKED_UP', cod: aCod(), ...order }));
  expect(canRecord({})).toBe(true);
  // One condition is broken at a time: the pickup is not done yet, the order has no cash on
  // delivery, or the fee is waived.
  expect([{ status: 'ARRIVED_PICKUP' } as const, { cod: null }, { business: WAIVED }].map(canRecord)).toEqual([
    false,
    false,
    false,
  ]);
});

test('no parcel is handed over before its money is recorded', () => {
  // The order keeps the builder's status for all three actions, so the action that is passed in
  // picks the rule.
  const reason = (action: 'PICKUP' | 'DELIVER' | 'CONFIRM_RETURN', cod: Parameters<typeof aCod>[0]) =>
    deliveryPrimaryBlockReason(aDelivery({ cod: aCod(cod) }), action);

  // One đồng short of 500,000 still blocks the pickup; the exact amount lets it through.
  expect(reason('PICKUP', { advancedVnd: 499_999 })).toMatch('Chưa ghi nhận ứng đủ');
  expect(reason('PICKUP', { advancedVnd: 500_000 })).toBeNull();
  // Refunds count against what was collected: 600,000 - 200,000 = 400,000 is too little, while
  // 600,000 - 100,000 = 500,000 is enough.
  expect(reason('DELIVER', { collectedVnd: 600_000, refundedVnd: 200_000 })).toMatch('Chưa ghi nhận thu đủ');
  expect(reason('DELIVER', { collectedVnd: 600_000, refundedVnd: 100_000 })).toBeNull();
  expect(reason('CONFIRM_RETURN', {})).toBeNull();
  expect(reason('CONFIRM_RETURN', { pending: aCodIntent() })).toMatch('Tiền đang chờ xác nhận');
});

test('deadlines are told in Vietnamese time', () => {
  // Vietnam is seven hours ahead of UTC, so 17:05 on 31 January becomes 00:05 on 1 February. Day
  // and month both change, which a label in UTC would get wrong.
  const due = { serviceLevel: 'FOUR_HOUR', pickupDueAt: '2026-01-31T17:05:00.000Z' } as const;
  expect(deliveryDeadlineSummary(aDelivery(due))).toBe('Hạn lấy 00:05 01/02 · Giao trong 4 giờ từ khi nhận hàng.');
  expect(deliveryDeadlineSummary(aDelivery({ ...due, deliveryDueAt: '2026-02-01T01:30:00.000Z' }))).toBe(
    'Hạn giao 08:30 01/02',
  );
  // A missing deadline gives an empty label, so two spaces meet in the expected text.
  expect(deliveryDeadlineSummary(aDelivery({ ...due, pickupDueAt: null }))).toBe(
    'Hạn lấy  · Giao trong 4 giờ từ khi nhận hàng.',
  );
});

test('a returned parcel goes to its sender', () => {
  expect(deliveryStopInfo(aDelivery(), 'RETURN')).toMatchObject({
    title: 'Hoàn về người gửi',
    address: '1 Lê Lợi, Phường Bến Nghé, Quận 1',
    phone: '0912345678',
    callLabel: 'Gọi người gửi',
    code: '5E6F7A8B',
    parcel: 'Hộp bánh trung thu · 1.5 kg',
  });
});

test('if the order of the current stop is closed, the run has no current order', () => {
  const [first, second] = [aDelivery({ id: 'a', status: 'ACCEPTED' }), aDelivery({ id: 'b', status: 'ACCEPTED' })];
  expect(currentDeliveryRunOrder(aDeliveryRun([first, second]))).toBe(first);
  // The second order is still open, but it does not move up: the current stop belongs to "a", and
  // only that order is looked at.
  expect(currentDeliveryRunOrder(aDeliveryRun([{ ...first, status: 'CANCELLED' }, second]))).toBeNull();
});
