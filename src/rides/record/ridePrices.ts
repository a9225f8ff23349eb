import type { RideEstimate } from '../store/rideEstimate';
import { type PriceSummary, readAmount, readNumber } from './priceSummary';
import type { Ride } from './ride';

// Old rides have no summary but flat amounts, some of them as texts. If the summary has an amount, the flat one is
// never used, even if the amount of the summary is not valid: the flat one may be older.

export const rideCustomerPaysTotal = (ride: Ride): number =>
  readAmount(ride.priceSummary?.customerPaysTotalVnd ?? readNumber(ride.customerPaysTotal));

export const ridePassThroughFeeTotal = (ride: Ride): number =>
  readAmount(ride.priceSummary?.passThroughTotalVnd ?? readNumber(ride.passThroughFeeTotal));

/** What the driver receives, negative when they owe; null while it is not known. */
export function rideDriverNet(ride: Ride): number | null {
  const net = ride.priceSummary?.driverNetVnd ?? readNumber(ride.settlement?.driverNet);
  return Number.isFinite(net) ? net : null;
}

/** How a ride paid from the reward wallet is shared between wallet and cash. */
export function rideReferralWalletPaymentSplit(ride: Ride): { walletPaid: number; cashDue: number } {
  if (ride.paymentMethod !== 'REFERRAL_WALLET') return { walletPaid: 0, cashDue: 0 };
  const { walletPaidVnd, cashDueVnd } = ride.priceSummary ?? {};
  return { walletPaid: readAmount(walletPaidVnd), cashDue: readAmount(cashDueVnd) };
}

export const rideEstimateFareBeforeDiscountVnd = (estimate: RideEstimate): number =>
  readAmount(estimate.priceSummary?.fareBeforeDiscountVnd);

export const rideEstimateVoucherBaseVnd = (estimate: RideEstimate): number =>
  readAmount(estimate.priceSummary?.voucherBaseVnd);

/** What the rider would pay. With a discount, only the summary of the voucher check has the total. */
export const rideEstimateTotalVnd = (
  estimate: RideEstimate,
  voucherDiscountVnd = 0,
  voucherSummary: PriceSummary | null = null,
): number => readAmount(summaryToPay(estimate, voucherDiscountVnd, voucherSummary)?.customerPaysTotalVnd);

/** The fare that is part of `rideEstimateTotalVnd`. */
export const rideEstimateFareVnd = (
  estimate: RideEstimate,
  voucherDiscountVnd = 0,
  voucherSummary: PriceSummary | null = null,
): number => readAmount(summaryToPay(estimate, voucherDiscountVnd, voucherSummary)?.fareAmountVnd);

const summaryToPay = (estimate: RideEstimate, voucherDiscountVnd: number, voucherSummary: PriceSummary | null) =>
  voucherDiscountVnd > 0 ? voucherSummary : estimate.priceSummary;
