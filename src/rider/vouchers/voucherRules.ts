import { serverNow } from '@/core/api/serverClock';
import { PAYMENT_METHODS, type PaymentMethod } from '@/core/config/paymentMethods';
import { formatCurrency } from '@/core/text/format';
import type { Voucher } from './voucherService';

/** The booking that a code is to be used for. */
export interface VoucherCheckContext {
  /** "WALLET" is a retired method that old bookings still carry. */
  paymentMethod: PaymentMethod | 'WALLET';
  hasFare: boolean;
  fareAmount: number;
  /** Now, when absent. */
  nowMs?: number;
}

/** The form in which codes are compared, however they were typed. */
export const normalizeVoucherCode = (code: string): string => code.trim().toUpperCase();

/** The ways to pay that can be used with a code. The reward wallet never is one of them. */
export const voucherBookingPaymentMethods = (allowedPaymentMethods?: readonly string[] | null) =>
  PAYMENT_METHODS.filter(
    ({ key }) => key !== 'REFERRAL_WALLET' && (!allowedPaymentMethods?.length || allowedPaymentMethods.includes(key)),
  );

export function voucherPaymentMethodLabel(method: string | null | undefined): string {
  if (method === 'WALLET') return 'phương thức đã ngừng hỗ trợ';
  return PAYMENT_METHODS.find(({ key }) => key === method)?.label ?? 'Thẻ';
}

export const NO_PAYMENT_METHOD_TEXT = 'Mã không dùng được với các phương thức thanh toán hiện có';

/** Why a code cannot be chosen for this booking; null when it can. */
export function voucherUnavailableReason(
  { minFareAmount, allowedPaymentMethods, expiresAt, maxUses, usedCount }: Voucher,
  { paymentMethod, hasFare, fareAmount, nowMs = serverNow() }: VoucherCheckContext,
): string | null {
  if (paymentMethod === 'WALLET') return 'Phương thức thanh toán đã ngừng hỗ trợ';
  if (paymentMethod === 'REFERRAL_WALLET') return 'Ví thưởng không áp dụng khuyến mãi';
  if (hasFare && minFareAmount != null && fareAmount < minFareAmount) {
    return `Cần cước tối thiểu ${formatCurrency(minFareAmount)}`;
  }

  const methods = voucherBookingPaymentMethods(allowedPaymentMethods);
  if (methods.length === 0) return NO_PAYMENT_METHOD_TEXT;
  if (!methods.some(({ key }) => key === paymentMethod)) {
    return `Chỉ áp dụng: ${methods.map(({ label }) => label).join(', ')}`;
  }

  if (expiresAt != null) {
    const expiresAtMs = Date.parse(expiresAt);
    if (Number.isNaN(expiresAtMs)) return 'Mã có hạn dùng không hợp lệ';
    if (expiresAtMs <= nowMs) return 'Mã đã hết hạn';
  }
  return maxUses != null && (usedCount ?? 0) >= maxUses ? 'Mã đã hết lượt sử dụng' : null;
}

/** What to do with the codes after a failed price check. Only 400 refuses them; after any other failure they stay. */
export const voucherPreviewFailureAction = (status?: number): 'remove-selection' | 'retain-selection' =>
  status === 400 ? 'remove-selection' : 'retain-selection';
