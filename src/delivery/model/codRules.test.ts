/*
 * Checks the money rules of a delivery: which steps a driver may begin or confirm, which settled
 * amount is reported, and what the recipient is told to pay. It also covers reading typed amounts
 * and making problem reports. Orders come from shared builders, with each test overriding the
 * fields it is about.
 */
import { expect, test } from '@jest/globals';
import {
  blankCodExceptionDraft,
  type CodExceptionDraft,
  codExceptionFieldErrors,
  codExceptionInput,
} from './codExceptionDraft';
import type { CodInstructions, CodIntent, CodStepKind } from './codRecords';
import { codActions, codCanConfirmPending, codLatestCorrection, codRecipientSummary } from './codRules';
import type { DeliveryOrder } from './deliveryRecords';
import { aCod, aCodIntent, aDelivery } from './testDeliveries';
import { parseVndInput } from './vndInput';

/**
 * Every amount is above zero, so with these instructions it is the order's status alone that rules
 * a step out.
 */
const OPEN: CodInstructions = {
  pickup: { paySenderVnd: 500_000 },
  dropoff: { collectCodVnd: 500_000, collectFeeVnd: 32_000, totalVnd: 532_000 },
  return: { recoverFromSenderVnd: 500_000, refundRecipientVnd: 50_000 },
};
const COLLECTED: CodInstructions = { ...OPEN, dropoff: { collectCodVnd: 0, collectFeeVnd: 0, totalVnd: 0 } };

test.each<[DeliveryOrder['status'], CodInstructions, CodStepKind[]]>([
  ['ACCEPTED', OPEN, []],
  ['ARRIVED_PICKUP', OPEN, ['ADVANCE']],
  ['ARRIVED_DROPOFF', OPEN, ['COLLECT', 'REFUND']],
  ['ARRIVED_DROPOFF', COLLECTED, ['REFUND']],
  ['DELIVERED', OPEN, ['COLLECT']],
  ['RETURNED', OPEN, ['RECOVER', 'REFUND']],
  ['CANCELLED', OPEN, ['RECOVER']],
])('at %s the driver may begin what is still open', (status, instructions, kinds) => {
  expect(codActions(aDelivery({ status, cod: aCod({ instructions }) }))).toEqual(kinds);
  // A pending step blocks all others, whatever the status and the open amounts.
  expect(codActions(aDelivery({ status, cod: aCod({ instructions, pending: aCodIntent() }) }))).toEqual([]);
});

const NOW = Date.parse('2026-01-31T01:40:00.000Z');

// The end is exclusive: a step that ends exactly at NOW is expired. An empty end parses to NaN,
// and NaN > now is false, so that step cannot be confirmed either.
test.each<[string, Partial<CodIntent>, boolean]>([
  ['their own', {}, true],
  ['another driver’s', { actorId: 'driver-2' }, false],
  ['an operator’s', { actorRole: 'admin' }, false],
  ['a confirmed one', { state: 'CONFIRMED' }, false],
  ['one that ends now', { expiresAt: '2026-01-31T01:40:00.000Z' }, false],
  ['one without a readable end', { expiresAt: '' }, false],
])('which pending step a driver may confirm: %s', (_, intent, can) => {
  expect(codCanConfirmPending(aCodIntent(intent), 'driver-1', NOW)).toBe(can);
});

/**
 * The minute must be a single digit, since it is placed after a zero. The times are compared as
 * text, which works because they share one format.
 */
const settled = (minute: number, actualAmountVnd: number) => ({
  intentId: `intent-${minute}`,
  plannedAmountVnd: 500_000,
  actualAmountVnd,
  createdAt: `2026-01-31T01:0${minute}:00.000Z`,
});

// In the last row intent-2 is the newest and matches its plan of 500,000, so nothing is shown; the
// search does not fall back to the older 450,000.
test.each([
  ['the newest one is shown if it is the first in the list', [settled(2, 400_000), settled(1, 450_000)], 'intent-2'],
  ['the newest one is shown if it is the last', [settled(1, 450_000), settled(2, 400_000)], 'intent-2'],
  ['one with the prepared amount is not shown', [settled(1, 450_000), settled(2, 500_000)], undefined],
])('of the steps settled by an operator, %s', (_, actualResolutions, told) => {
  expect(codLatestCorrection(aDelivery({ cod: aCod({ actualResolutions }) }))?.intentId).toBe(told);
});

test('the recipient sees the agreed amounts before the pickup, then the recorded ones', () => {
  const summary = (order: Partial<DeliveryOrder>) =>
    codRecipientSummary(aDelivery({ cod: aCod({ instructions: OPEN }), ...order }));
  expect(summary({ status: 'ACCEPTED', feePayer: 'RECIPIENT' })).toEqual({
    kind: 'AGREED',
    codVnd: 500_000,
    feeVnd: 32_000,
    totalVnd: 532_000,
  });
  // With the sender paying the fee, the recipient owes 500,000 + 0.
  expect(summary({ status: 'ACCEPTED', feePayer: 'SENDER' })).toMatchObject({ feeVnd: 0, totalVnd: 500_000 });
  expect(summary({ status: 'PICKED_UP' })).toMatchObject({ kind: 'CONFIRMED', totalVnd: 532_000 });
  expect(summary({ status: 'RETURNING' })).toBeNull();
});

// Mixed separators and wrong grouping are refused, so "12,5" does not turn into 125. Zero and
// 100,000,001 fail under the defaults used here; reports allow zero and set a higher maximum.
test.each<[string, number | null]>([
  [' 1.234.567 ', 1_234_567],
  ['1,234,567', 1_234_567],
  ['1 234 567', 1_234_567],
  ['1234567', 1_234_567],
  ['1.234,567', null],
  ['1.50.000', null],
  ['12,5', null],
  ['-5', null],
  ['0', null],
  ['', null],
  ['100000001', null],
  ['99999999999999999999', null],
])('the amount %j is %j dong', (text, vnd) => {
  expect(parseVndInput(text)).toBe(vnd);
});

const aReport = (draft: Partial<CodExceptionDraft>) => ({
  ...blankCodExceptionDraft(),
  reason: 'Thiếu tiền',
  ...draft,
});

// Each wrong value misses by little: two letters after trimming, six ids with one repeated, one
// dong over the maximum. Comparing entries makes the order of the messages part of the test.
test('all errors of a report are found, and sending it throws the first', () => {
  const draft = aReport({
    reason: ' ab ',
    evidenceIds: ['1', '2', '3', '4', '5', '5'],
    principal: '2.000.000.001',
    extra: '12,5',
  });
  expect(Object.entries(codExceptionFieldErrors(draft))).toEqual([
    ['reason', 'Mô tả diễn biến thực tế ít nhất 3 ký tự.'],
    ['evidenceIds', 'Mỗi báo cáo đính kèm tối đa 5 ảnh.'],
    ['principal', 'Tiền COD phải là số nguyên VND hợp lệ.'],
    ['extra', 'Chênh lệch / ngoài đơn phải là số nguyên VND hợp lệ.'],
  ]);
  expect(() => codExceptionInput(draft, 'key-1')).toThrow('Mô tả diễn biến thực tế ít nhất 3 ký tự.');
});

test('the order in which photos were picked does not change the request', () => {
  const picked = ['b', 'a', 'b'];
  const report = codExceptionInput(aReport({ evidenceIds: picked, principal: '0', freight: ' ' }), 'key-1');
  expect(report).toMatchObject({ principalVnd: 0, freightVnd: null, extraVnd: null, evidenceIds: ['a', 'b'] });
  // Sorting works in place, so this would fail if the report sorted the caller's own list instead
  // of a copy.
  expect(picked).toEqual(['b', 'a', 'b']);
});
