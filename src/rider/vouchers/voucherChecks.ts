import { answerStatus, extractApiError, extractFormError } from '@/core/api/apiErrors';
import type { AppliedVoucher } from '@/rides/record/bookingTypes';
import { rideEstimateVoucherBaseVnd } from '@/rides/record/ridePrices';
import { useBookingStore } from '@/rides/store/bookingDraft';
import type { RideEstimate } from '@/rides/store/rideEstimate';
import type { BookingToast } from '../booking/useBookingToast';
import { voucherPreviewFailureAction } from './voucherRules';
import { type Voucher, type VoucherPreview, voucherService } from './voucherService';

const UNCLEAR_TEXT = 'Chưa kiểm tra được mã giảm giá.';

/**
 * Finds a discount for a booking without codes: first the codes that the rider chose last, then the code from a link,
 * then the best of their own. Failures are silent, because the next price brings another try.
 */
export async function autoApplyVouchers(estimate: RideEstimate, signal: AbortSignal): Promise<void> {
  const { preferredVoucherCodes: preferred, pendingVoucherCode: pending } = useBookingStore.getState();
  if (preferred.length > 0 && (await tryCodes(preferred, estimate, signal).catch(() => false))) return;
  if (signal.aborted) return;

  if (pending) {
    try {
      if (await tryCodes([pending], estimate, signal)) return;
    } catch (error) {
      // Only a refusal removes the code from the link. After any other failure it is tried again later, so no other
      // code may take its place now.
      const isRefused = voucherPreviewFailureAction(answerStatus(error)) === 'remove-selection';
      // This change of the draft starts another search.
      if (isRefused && !signal.aborted) useBookingStore.getState().setPendingVoucherCode(null);
      return;
    }
  }
  if (signal.aborted || preferred.length > 0) return;

  const [best] = await voucherService.mine().catch(() => []);
  if (best && !signal.aborted) await tryCodes([best.code], estimate, signal, best).catch(() => {});
}

/**
 * Checks the codes of the booking for a new price. If the check fails, answers why, and the codes stay. Codes that are
 * no longer valid are removed, and the rider is told.
 */
export async function revalidateVouchers(
  estimate: RideEstimate,
  toast: BookingToast,
  signal: AbortSignal,
): Promise<string | null> {
  const codes = useBookingStore.getState().vouchers.map(({ code }) => code);
  const drop = (text: string) => {
    toast.show(text);
    useBookingStore.getState().clearVoucher();
    return null;
  };

  let preview: VoucherPreview;
  try {
    preview = await checkCodes(codes, estimate, signal);
  } catch (error) {
    if (signal.aborted) return null;
    if (voucherPreviewFailureAction(answerStatus(error)) === 'remove-selection') {
      return drop(`${extractApiError(error, 'Mã giảm giá không còn hợp lệ.')} Đã bỏ mã.`);
    }
    return extractFormError(error, UNCLEAR_TEXT) ?? UNCLEAR_TEXT;
  }
  if (signal.aborted) return null;
  if (preview.discountAmount <= 0) return drop('Mã giảm giá không còn hợp lệ, đã bỏ chọn.');
  if (!preview.priceSummary) return UNCLEAR_TEXT;
  apply(codes, preview, estimate);
  return null;
}

/**
 * Applies the codes if they give a discount. Fails if the answer has a discount but no price: that could not be booked.
 */
async function tryCodes(
  codes: string[],
  estimate: RideEstimate,
  signal: AbortSignal,
  known?: Voucher,
): Promise<boolean> {
  const preview = await checkCodes(codes, estimate, signal);
  if (signal.aborted || preview.discountAmount <= 0) return false;
  if (!preview.priceSummary) throw new Error(UNCLEAR_TEXT);
  apply(codes, preview, estimate, known);
  return true;
}

function checkCodes(codes: string[], estimate: RideEstimate, signal: AbortSignal): Promise<VoucherPreview> {
  const { paymentMethod } = useBookingStore.getState();
  const fareVnd = rideEstimateVoucherBaseVnd(estimate);
  return voucherService.previewMany(codes, fareVnd, paymentMethod, estimate.fareQuoteToken, signal);
}

function apply(codes: string[], preview: VoucherPreview, estimate: RideEstimate, known?: Voucher): void {
  const { discountAmount, priceSummary } = preview;
  useBookingStore
    .getState()
    .setVouchers(appliedVouchers(codes, preview, known), { discountAmount, priceSummary, estimate });
}

/**
 * The codes as the server priced them. If the answer does not list them one by one, their details are what is known.
 */
const appliedVouchers = (codes: string[], preview: VoucherPreview, known?: Voucher): AppliedVoucher[] =>
  preview.items.length > 0
    ? preview.items
    : codes.map((code) => ({
        code,
        discountType: preview.discountType ?? known?.discountType ?? 'FIXED',
        discountValue: preview.discountValue ?? known?.discountValue ?? 0,
        discountAmount: preview.discountAmount,
      }));
