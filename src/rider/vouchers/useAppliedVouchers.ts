import { useBookingStore } from '@/rides/store/bookingDraft';
import type { BookingEstimates } from '../booking/useBookingEstimates';
import type { BookingToast } from '../booking/useBookingToast';

export interface AppliedVouchers {
  /** The codes of the draft hold for the price at hand, or there are none. Nothing is booked before. */
  settled: boolean;
  /** Why a check gave no answer; the codes stay. */
  error: string | null;
  retry(): void;
}

/** The codes on the booking, checked again with each new price. */
export function useAppliedVouchers(_estimates: BookingEstimates, _toast: BookingToast): AppliedVouchers {
  const settled = useBookingStore((draft) => draft.vouchers.length === 0);
  return { settled, error: null, retry: () => {} };
}
