import { expect, test } from '@jest/globals';
import type { ReferralMonthTotals, ReferralWallet } from '../referralRecords';
import { buildReferralWalletHistory } from './referralHistoryRows';
import { referralRewardGroups } from './referralRewards';
import { isMaskOf, withdrawalErrors, withdrawalRequest, withdrawalSummary } from './withdrawalForm';
import { quoteReferralWithdrawal, referralWithdrawalMonth, referralWithdrawalTax } from './withdrawalTax';

test.each([
  [0, 0],
  [1_999_999, 0],
  [2_000_000, 200_000],
  [2_000_004, 200_000],
  [2_000_005, 200_001],
  [2_500_000, 250_000],
])('a month with withdrawals of %s owes %s', (total, tax) => {
  expect(referralWithdrawalTax(total)).toBe(tax);
});

const totals = (paidAmount = 0, pendingAmount = 0, taxPaid = 0, reservedTax = 0): ReferralMonthTotals => ({
  month: '2026-03',
  paidAmount,
  pendingAmount,
  taxPaid,
  reservedTax,
});

test.each([
  ['a small first one', totals(), 500_000, 0, 0],
  ['the one that reaches the threshold', totals(1_500_000), 600_000, 210_000, 0],
  ['one dong to the threshold', totals(1_999_999), 1, 200_000, 0],
  ['one above it', totals(2_100_000, 0, 210_000), 100_000, 10_000, 0],
  ['one beside another that waits', totals(1_000_000, 1_200_000, 0, 220_000), 300_000, 30_000, 0],
  ['more tax held than owed', totals(0, 0, 0, 150_000), 500_000, 0, 150_000],
])('the tax of a withdrawal: %s', (_case, month, amount, taxAmount, releasedTax) => {
  const quote = quoteReferralWithdrawal(amount, month);
  expect(quote).toEqual({ amount, taxAmount, releasedTax, totalRequired: amount + taxAmount });
});

test.each([
  ['2026-12-31T16:59:59.999Z', '2026-12'],
  ['2026-12-31T17:00:00.000Z', '2027-01'],
])('at %s the tax month is %s', (time, key) => {
  expect(referralWithdrawalMonth(new Date(time)).key).toBe(key);
});

const wallet = (availableBalance: number, withdrawalMonth: ReferralMonthTotals | null = totals()): ReferralWallet => ({
  role: 'rider',
  availableBalance,
  withdrawalsEnabled: true,
  withdrawalMonth,
});
const FIELDS = { amount: '500000', bankName: ' VCB ', bankAccount: '007100', bankAccountHolder: ' Lê Thu Hà ' };

test.each([
  ['a form that is complete', {}, wallet(500_000), []],
  ['nothing but zeros', { amount: '000' }, wallet(500_000), ['amount']],
  ['one dong too little', {}, wallet(499_999), ['amount']],
  ['money for the amount, not for its tax', { amount: '2000000' }, wallet(2_199_999), ['amount']],
  ['tax that is released counts', {}, wallet(350_000, totals(0, 0, 0, 150_000)), []],
  [
    'blanks and half an account',
    { bankName: ' V ', bankAccount: '12345' },
    wallet(500_000),
    ['bankName', 'bankAccount'],
  ],
])('errors in the withdrawal form: %s', (_case, change, source, wrong) => {
  expect(Object.keys(withdrawalErrors({ ...FIELDS, ...change }, source))).toEqual(wrong);
});

test("without the month's totals no tax is computed, and the holder's name is sent in capitals", () => {
  expect(withdrawalSummary('3000000', wallet(5_000_000, null))).toMatchObject({
    taxAmount: 0,
    totalRequired: 3_000_000,
  });
  expect(withdrawalRequest(FIELDS)).toEqual({
    amount: 500_000,
    bankName: 'VCB',
    bankAccount: '007100',
    bankAccountHolder: 'LÊ THU HÀ',
  });
});

test('the history shows each movement once, also pending and refused ones', () => {
  const at = (day: number) => `2026-03-0${day}T05:00:00.000Z`;
  const reward = (id: string, creditedAt: string | null, reversedAt: string | null) => ({
    id,
    netAmount: 50_000,
    createdAt: at(1),
    creditedAt,
    reversedAt,
    description: '',
  });
  const withdrawal = (id: string, status: string, more: object = {}) => ({
    id,
    status,
    amount: 300_000,
    bankAccountMasked: '•• 3456',
    createdAt: at(2),
    reviewedAt: null,
    ...more,
  });
  const rows = buildReferralWalletHistory(
    [
      { id: 'e1', kind: 'WITHDRAWAL', amount: -330_000, createdAt: at(3) },
      { id: 'e2', kind: 'RIDE_PAYMENT', amount: -20_000, createdAt: at(1) },
      { id: 'e3', kind: 'RIDE_REFUND', amount: 20_000, createdAt: at(1) },
    ],
    [
      withdrawal('w1', 'PAID'),
      withdrawal('w2', 'PENDING', { taxReserved: 30_000 }),
      withdrawal('w3', 'EXPIRED', { reviewedAt: at(9), reviewNote: 'Sai tên' }),
    ],
    [reward('r1', at(4), at(5)), reward('r2', null, at(6)), reward('r3', null, null)],
  );
  expect(rows.map(({ id, title, amount, state, details }) => [id, title, amount, state, ...details])).toEqual([
    ['withdrawal:w3', 'Rút tiền', 300_000, 'rejected', '•• 3456', 'Không trừ ví', 'Sai tên'],
    ['earning:r2', 'Thưởng giới thiệu', 50_000, 'informational'],
    ['earning-reversal:r1', 'Thu hồi thưởng', -50_000, 'posted'],
    ['earning:r1', 'Thưởng giới thiệu', 50_000, 'posted'],
    ['entry:e1', 'Rút tiền', -330_000, 'posted'],
    ['withdrawal:w2', 'Rút tiền', 300_000, 'pending', '•• 3456', expect.stringMatching(/^Tạm giữ 330\.000\s₫ · Chưa/)],
    ['earning:r3', 'Thưởng giới thiệu', 50_000, 'pending'],
    ['entry:e2', 'Thanh toán chuyến đi', -20_000, 'posted'],
    ['entry:e3', 'Hoàn tiền chuyến đi', 20_000, 'posted'],
  ]);
});

test.each([
  ['a rider who may invite both', {}, ['rider', 'driver']],
  ['only the long variant pays', { referredRiderShortPercent: 0, referredDriverPercent: 0 }, ['rider']],
  ['the programmes of a driver', { role: 'driver' as const }, ['driver']],
  ['everything is switched off', { enabled: false }, []],
])('the invitations that are rewarded: %s', (_case, change, keys) => {
  const [on, off] = [{ enabled: true }, { enabled: false }];
  const info = { role: 'rider' as const, enabled: true, riderToRider: on, riderToDriver: on, driverToRider: off };
  const percents = { referredRiderShortPercent: 2, referredRiderLongPercent: 1, referredDriverPercent: 1 };
  const groups = referralRewardGroups({ ...info, driverToDriver: on, ...percents, ...change });
  expect(groups.map(({ key }) => key)).toEqual(keys);
});

test.each([
  ['•••• 3456', true],
  ['007*******456', true],
  ['3456', true],
  ['••••', true], // No digit is left to compare.
  ['•••• 8888', false],
  ['•••• 4563', false],
  ['008*******456', false],
])('%s can stand for 0071000123456: %s', (masked, canBe) => {
  expect(isMaskOf(masked, '0071000123456')).toBe(canBe);
});
