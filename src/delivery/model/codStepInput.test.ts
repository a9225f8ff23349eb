/*
 * Checks how a driver's typed amount and reason become a money step with its errors, and which
 * photos count as proof of a prepared step. The first table runs codStepInput against fixed open
 * amounts; the second varies one photo field at a time.
 */
import { expect, test } from '@jest/globals';
import { codStepInput, isCodProof } from './codStepInput';
import { aCod, aCodIntent } from './testDeliveries';

const instructions = {
  pickup: { paySenderVnd: 500_000 },
  dropoff: { collectCodVnd: 0, collectFeeVnd: 0, totalVnd: 0 },
  return: { recoverFromSenderVnd: 0, refundRecipientVnd: 50_000 },
};

// More than the open 500,000 is an error even with a reason, while 300,000 needs a reason of three
// letters. An unreadable amount gives null, which is not an exception, so ADVANCE then asks for no
// reason. REFUND needs one even for the full 50,000.
test.each([
  // step       amount        reason          vnd      part   wrong
  ['ADVANCE', '', '', 500_000, false, []],
  ['ADVANCE', ' 500.000 ', '', 500_000, false, []],
  ['ADVANCE', '300,000', '', 300_000, true, ['reason']],
  ['ADVANCE', '300 000', ' ab ', 300_000, true, ['reason']],
  ['ADVANCE', '300000', 'bớt', 300_000, true, []],
  ['ADVANCE', '500.001', 'thêm hàng', 500_001, true, ['amount']],
  ['ADVANCE', '0', '', null, false, ['amount']],
  ['ADVANCE', '300.000,0', '', null, false, ['amount']],
  ['REFUND', '', '', 50_000, false, ['reason']],
  ['REFUND', '', 'thu thừa', 50_000, false, []],
] as const)('%s of "%s", because "%s"', (kind, amount, reason, amountVnd, isException, wrong) => {
  const input = codStepInput(kind, aCod({ instructions }), { amount, reason });
  expect(input).toMatchObject({ amountVnd, isException });
  expect(Object.keys(input.errors)).toEqual(wrong);
});

test.each([
  ['taken after the step was prepared', {}, true],
  ['of another step', { kind: 'COLLECT' }, false],
  ['of the rider', { actorRole: 'rider' }, false],
  ['taken before', { createdAt: '2026-01-31T01:29:59.999Z' }, false],
  ['deleted', { redactedAt: '2026-02-28T00:00:00.000Z' }, false],
] as const)('whether a photo can prove the step: one %s', (_, fields, proves) => {
  const photo = { id: '1', kind: 'ADVANCE', actorRole: 'driver', createdAt: '2026-01-31T01:30:00.000Z' } as const;
  expect(isCodProof({ ...photo, redactedAt: null, ...fields }, aCodIntent())).toBe(proves);
});
