import type { BookingAction } from '../booking/useBookingAction';
import type { BookingEstimates } from '../booking/useBookingEstimates';
import type { ReferralBalance } from './useReferralBalance';

interface PaymentControlProps {
  action: BookingAction;
  estimates: BookingEstimates;
  wallet: ReferralBalance;
}

/** How the rider pays. */
export function PaymentControl(_props: PaymentControlProps) {
  return null;
}
