import { paymentMethodLabel } from '@/core/config/paymentMethods';
import type { Ride } from '../record/ride';
import { rideReferralWalletPaymentSplit } from '../record/ridePrices';

/** How a ride is paid; "" when its method is unknown. A reward wallet that is short leaves a rest in cash. */
export function ridePaymentMethodLabel(ride: Ride): string {
  const { walletPaid, cashDue } = rideReferralWalletPaymentSplit(ride);
  if (cashDue > 0) return walletPaid > 0 ? 'Ví thưởng + tiền mặt' : 'Tiền mặt';
  return paymentMethodLabel(ride.paymentMethod);
}
