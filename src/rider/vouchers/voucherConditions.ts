import { serverNow } from '@/core/api/serverClock';
import { formatCurrency, formatDate } from '@/core/text/format';
import { NO_PAYMENT_METHOD_TEXT, voucherBookingPaymentMethods } from './voucherRules';
import type { Voucher } from './voucherService';

export interface VoucherCondition {
  text: string;
  /** Null if this depends on a booking and there is none. */
  isMet: boolean | null;
}

/** The conditions of a code. */
export function voucherConditions(
  { minFareAmount, allowedPaymentMethods, expiresAt, maxUses, usedCount }: Voucher,
  booking: { fareAmount: number; paymentMethod?: string } | null,
  nowMs = serverNow(),
): VoucherCondition[] {
  const methods = voucherBookingPaymentMethods(allowedPaymentMethods);
  const usesLeft = maxUses == null ? null : Math.max(0, maxUses - (usedCount ?? 0));
  return [
    {
      text: minFareAmount ? `Cước tối thiểu ${formatCurrency(minFareAmount)}` : 'Không yêu cầu cước tối thiểu',
      isMet: booking && (minFareAmount == null || booking.fareAmount >= minFareAmount),
    },
    {
      text: methods.length ? `Thanh toán bằng ${methods.map(({ label }) => label).join(', ')}` : NO_PAYMENT_METHOD_TEXT,
      isMet: booking && methods.some(({ key }) => key === booking.paymentMethod),
    },
    {
      text: expiresAt == null ? 'Không giới hạn thời gian' : `Hạn dùng ${formatDate(expiresAt) || 'không hợp lệ'}`,
      isMet: expiresAt == null || Date.parse(expiresAt) > nowMs,
    },
    ...(usesLeft === null ? [] : [{ text: `Còn ${usesLeft} lượt sử dụng`, isMet: usesLeft > 0 }]),
  ];
}
