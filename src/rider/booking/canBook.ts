import { rideEstimateTotalVnd } from '@/rides/record/ridePrices';
import type { BookingDraft } from '@/rides/store/bookingDraft';
import type { RideEstimate } from '@/rides/store/rideEstimate';
import type { VehicleCatalogItem } from '@/rides/vehicles/vehicleItem';
import { overCapacity } from './vehicleChoice';

type PricedDraft = Pick<BookingDraft, 'vouchers' | 'voucherDiscount' | 'voucherPriceSummary'>;

/** What the rider pays, vouchers included. NaN until the server has sent the price. */
export function bookingTotalVnd(draft: PricedDraft, estimate: RideEstimate): number {
  const discountVnd = draft.vouchers.length > 0 ? draft.voucherDiscount : 0;
  return rideEstimateTotalVnd(estimate, discountVnd, draft.voucherPriceSummary);
}

interface BookingFacts {
  draft: PricedDraft & Pick<BookingDraft, 'pickup' | 'dropoff' | 'vehicleType' | 'passengerCount'>;
  /** Null if the list does not offer the vehicle of the draft. */
  vehicle: VehicleCatalogItem | null;
  estimate: RideEstimate | null;
  /** The price is complete and has not expired. */
  isPriceCurrent: boolean;
  areVouchersSettled: boolean;
}

/** Whether the booking could be sent as it stands. */
export function canBook({ draft, vehicle, estimate, isPriceCurrent, areVouchersSettled }: BookingFacts): boolean {
  if (!draft.pickup || !draft.dropoff || !vehicle || !estimate) return false;
  if (!isPriceCurrent || !areVouchersSettled) return false;
  if (estimate.durationSource === 'ESTIMATED' || estimate.priceSummary?.version !== 1) return false;
  if (overCapacity(vehicle, draft.vehicleType, draft.passengerCount)) return false;
  return Number.isFinite(bookingTotalVnd(draft, estimate));
}
