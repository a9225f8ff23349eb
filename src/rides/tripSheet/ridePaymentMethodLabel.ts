import { paymentMethodLabel } from '@/core/config/paymentMethods';
import { formatCurrency } from '@/core/text/format';
import type { Ride } from '../record/ride';
import { rideCustomerPaysTotal, rideReferralWalletPaymentSplit } from '../record/ridePrices';

/**
 * How a ride is paid; "" if its method is unknown. If the reward wallet does not cover the total, the rest is paid in
 * cash.
 */
export function ridePaymentMethodLabel(ride: Ride): string {
  const { walletPaid, cashDue } = rideReferralWalletPaymentSplit(ride);
  if (cashDue > 0) return walletPaid > 0 ? 'Ví thưởng + tiền mặt' : 'Tiền mặt';
  return paymentMethodLabel(ride.paymentMethod);
}

/** What the rider has to pay now, and how. Empty while the total is not known. */
export function rideDue(ride: Ride): string[] {
  const dueVnd = rideReferralWalletPaymentSplit(ride).cashDue || rideCustomerPaysTotal(ride);
  return Number.isNaN(dueVnd) ? [] : [formatCurrency(dueVnd), ridePaymentMethodLabel(ride)].filter(Boolean);
}
