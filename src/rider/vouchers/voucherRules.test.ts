import { expect, test } from '@jest/globals';
import { assumeServerClock } from '@/core/api/serverClock';
import { formatCurrency } from '@/core/text/format';
import { voucherConditions } from './voucherConditions';
import {
  type VoucherCheckContext,
  voucherBookingPaymentMethods,
  voucherPaymentMethodLabel,
  voucherPreviewFailureAction,
  voucherUnavailableReason,
} from './voucherRules';
import type { Voucher } from './voucherService';

const NOW = Date.parse('2026-03-02T03:00:00.000Z');
const inCash: VoucherCheckContext = { paymentMethod: 'CASH', hasFare: true, fareAmount: 50_000, nowMs: NOW };
const minFareText = `Cần cước tối thiểu ${formatCurrency(50_001)}`;

test.each<[string, Partial<Voucher>, Partial<VoucherCheckContext>, string | null]>([
  ['any booking', {}, {}, null],
  ['a retired way to pay', {}, { paymentMethod: 'WALLET' }, 'Phương thức thanh toán đã ngừng hỗ trợ'],
  ['the reward wallet', { maxUses: 0 }, { paymentMethod: 'REFERRAL_WALLET' }, 'Ví thưởng không áp dụng khuyến mãi'],
  ['a fare at the minimum', { minFareAmount: 50_000 }, {}, null],
  ['a fare below the minimum', { minFareAmount: 50_001, maxUses: 0 }, {}, minFareText],
  ['no fare yet', { minFareAmount: 50_001 }, { hasFare: false, fareAmount: 0 }, null],
  [
    'a code for the reward wallet only',
    { allowedPaymentMethods: ['REFERRAL_WALLET'] },
    {},
    'Mã không dùng được với các phương thức thanh toán hiện có',
  ],
  ['a code for transfers', { allowedPaymentMethods: ['BANK_TRANSFER'] }, {}, 'Chỉ áp dụng: Chuyển khoản'],
  ['a code for all ways to pay', { allowedPaymentMethods: [] }, { paymentMethod: 'BANK_TRANSFER' }, null],
  ['an odd date', { expiresAt: 'tomorrow' }, {}, 'Mã có hạn dùng không hợp lệ'],
  ['the very end', { expiresAt: '2026-03-02T03:00:00.000Z', maxUses: 0 }, {}, 'Mã đã hết hạn'],
  ['a moment before the end', { expiresAt: '2026-03-02T03:00:00.001Z' }, {}, null],
  ['no use at all', { maxUses: 0 }, {}, 'Mã đã hết lượt sử dụng'],
  ['one use left', { maxUses: 3, usedCount: 2 }, {}, null],
])('%s', (_name, voucher, booking, reason) => {
  const code: Voucher = { id: '1', code: 'TET', discountType: 'FIXED', discountValue: 5_000, ...voucher };
  expect(voucherUnavailableReason(code, { ...inCash, ...booking })).toBe(reason);
});

test('ways to pay and their names', () => {
  expect(voucherBookingPaymentMethods(null).map(({ key }) => key)).toEqual(['CASH', 'BANK_TRANSFER']);
  expect(['CASH', 'REFERRAL_WALLET', 'WALLET', 'VISA'].map(voucherPaymentMethodLabel)).toEqual([
    'Tiền mặt',
    'Ví thưởng',
    'phương thức đã ngừng hỗ trợ',
    'Thẻ',
  ]);
});

test('codes are only removed after a refusal', () => {
  expect([400, 401, 404, 408, 503, undefined].map(voucherPreviewFailureAction)).toEqual([
    'remove-selection',
    ...Array(5).fill('retain-selection'),
  ]);
});

test('on a phone that is a day fast, no code expires too early', () => {
  assumeServerClock(-86_400_000);
  const expiresAt = new Date(Date.now() - 18 * 3_600_000).toISOString();
  const code: Voucher = { id: '1', code: 'TET', discountType: 'FIXED', discountValue: 5_000, expiresAt };
  expect(voucherUnavailableReason(code, { ...inCash, nowMs: undefined })).toBeNull();
  expect(voucherConditions(code, null)).toContainEqual({ text: expect.stringMatching(/^Hạn dùng/), isMet: true });
  assumeServerClock(0);
});
