import { expect, test } from '@jest/globals';
import { voucherConditions } from './voucherConditions';
import type { Voucher } from './voucherService';

const NOW = Date.parse('2026-03-02T03:00:00.000Z');
const conditionsOf = (voucher: Partial<Voucher>, booking: Parameters<typeof voucherConditions>[1]) =>
  voucherConditions(
    { id: '1', code: 'TET', discountType: 'FIXED', discountValue: 5_000, ...voucher },
    booking,
    NOW,
  ).map(({ text, isMet }) => `${isMet === null ? '?' : isMet ? '+' : '-'} ${text.replace(/\s/g, ' ')}`);

test('a code without conditions', () => {
  expect(conditionsOf({ minFareAmount: 0 }, { fareAmount: 0, paymentMethod: 'CASH' })).toEqual([
    '+ Không yêu cầu cước tối thiểu',
    '+ Thanh toán bằng Tiền mặt, Chuyển khoản',
    '+ Không giới hạn thời gian',
  ]);
});

test('a code with all conditions, with and without a booking', () => {
  const voucher: Partial<Voucher> = {
    minFareAmount: 50_000,
    allowedPaymentMethods: ['REFERRAL_WALLET'],
    expiresAt: '2026-03-01T03:00:00.000Z',
    maxUses: 3,
    usedCount: 5,
  };
  const [fare, payment, ...rest] = [
    'Cước tối thiểu 50.000 ₫',
    'Mã không dùng được với các phương thức thanh toán hiện có',
    '- Hạn dùng 01/03/2026',
    '- Còn 0 lượt sử dụng',
  ];
  expect(conditionsOf(voucher, { fareAmount: 0, paymentMethod: 'WALLET' })).toEqual([
    `- ${fare}`,
    `- ${payment}`,
    ...rest,
  ]);
  expect(conditionsOf(voucher, null)).toEqual([`? ${fare}`, `? ${payment}`, ...rest]);
});
