import type { PriceSummary } from '@/rides/record/priceSummary';
import type { VehicleType } from '@/rides/vehicles/vehicleKeys';
import type { BookingEstimates } from '../booking/useBookingEstimates';
import type { AppliedVouchers } from './useAppliedVouchers';

export interface VehicleDiscount {
  discountVnd: number;
  /** The price after it; none without a discount. */
  summary: PriceSummary | null;
}

const NO_DISCOUNT: VehicleDiscount = { discountVnd: 0, summary: null };

/** What the codes on the booking take off each vehicle's price, the chosen one's included. */
export function useVehicleVoucherPreviews(
  _estimates: BookingEstimates,
  _vouchers: AppliedVouchers,
): (vehicle: VehicleType) => VehicleDiscount {
  return () => NO_DISCOUNT;
}
