import type { BookingAction } from '../booking/useBookingAction';
import type { BookingEstimates } from '../booking/useBookingEstimates';
import type { AppliedVouchers } from '../vouchers/useAppliedVouchers';

interface VoucherControlProps {
  action: BookingAction;
  estimates: BookingEstimates;
  vouchers: AppliedVouchers;
}

/** The codes on the booking. */
export function VoucherControl(_props: VoucherControlProps) {
  return null;
}
