import { answerStatus, extractApiError } from '@/core/api/apiErrors';
import type { PaymentMethod } from '@/core/config/paymentMethods';
import { normalizeVoucherCode } from './voucherRules';
import { type Voucher, type VoucherPreview, voucherService } from './voucherService';

export interface VoucherBooking {
  fareVnd: number;
  fareQuoteToken?: string;
  paymentMethod: PaymentMethod;
  unavailableReason(voucher: Voucher): string | null;
}

export interface CheckedCode {
  /** Null if there is no such code for this rider. */
  voucher: Voucher | null;
  /** Why it cannot be used for the booking. */
  refusal: string | null;
}

/** Checks a typed code, first among the rider's own. Fails if the server neither accepts nor refuses it. */
export async function checkTypedCode(code: string, booking: VoucherBooking, signal: AbortSignal): Promise<CheckedCode> {
  const own = await voucherService.mine({ force: true }).catch(() => []);
  const owned = own.find((voucher) => normalizeVoucherCode(voucher.code) === code) ?? null;
  const reason = owned && booking.unavailableReason(owned);
  if (reason) return { voucher: owned, refusal: reason };

  const { fareVnd, paymentMethod, fareQuoteToken } = booking;
  let preview: VoucherPreview;
  try {
    preview = await voucherService.preview(owned?.code ?? code, fareVnd, paymentMethod, fareQuoteToken, signal);
  } catch (error) {
    if (answerStatus(error) !== 400) throw error;
    const text = owned ? 'Mã chưa áp dụng được cho chuyến hiện tại.' : UNCHECKED_TEXT;
    return { voucher: owned, refusal: extractApiError(error, text) };
  }
  const { discountType = 'FIXED', discountValue = 0 } = preview;
  return { voucher: owned ?? typedVoucher({ code, discountType, discountValue }), refusal: null };
}

/** The voucher of a typed code that is not among the rider's own. */
export const typedVoucher = ({
  code,
  discountType,
  discountValue,
}: Pick<Voucher, 'code' | 'discountType' | 'discountValue'>): Voucher => ({
  id: `manual-${code}`,
  code,
  discountType,
  discountValue,
  source: 'MANUAL',
});

export const UNCHECKED_TEXT = 'Chưa kiểm tra được mã khuyến mãi. Vui lòng thử lại.';
