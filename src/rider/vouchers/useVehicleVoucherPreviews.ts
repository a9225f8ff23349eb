import { useCallback, useEffect, useState } from 'react';
import type { PaymentMethod } from '@/core/config/paymentMethods';
import type { PriceSummary } from '@/rides/record/priceSummary';
import { rideEstimateVoucherBaseVnd } from '@/rides/record/ridePrices';
import { useBookingStore } from '@/rides/store/bookingDraft';
import type { VehicleType } from '@/rides/vehicles/vehicleKeys';
import type { BookingEstimates } from '../booking/useBookingEstimates';
import type { AppliedVouchers } from './useAppliedVouchers';
import { voucherService } from './voucherService';

export interface VehicleDiscount {
  discountVnd: number;
  /** The price after it; none without a discount. */
  summary: PriceSummary | null;
}

const NO_DISCOUNT: VehicleDiscount = { discountVnd: 0, summary: null };

/** What the codes on the booking take off each vehicle's price, the chosen one's included. */
export function useVehicleVoucherPreviews(
  estimates: BookingEstimates,
  { settled }: AppliedVouchers,
): (vehicle: VehicleType) => VehicleDiscount {
  const chosen = useBookingStore((draft) => draft.vehicleType);
  const discountVnd = useBookingStore((draft) => (draft.vouchers.length > 0 ? draft.voucherDiscount : 0));
  const summary = useBookingStore((draft) => draft.voucherPriceSummary);
  const discounts = useBookingStore((draft) => draft.voucherDiscountByVehicle);
  const summaries = useOtherSummaries(estimates);

  return useCallback(
    (vehicle) => {
      if (vehicle === chosen) return settled && summary ? { discountVnd, summary } : NO_DISCOUNT;
      const other = summaries?.[vehicle];
      return other ? { discountVnd: discounts[vehicle] ?? 0, summary: other } : NO_DISCOUNT;
    },
    [chosen, settled, discountVnd, summary, discounts, summaries],
  );
}

interface Question {
  codes: string[];
  paymentMethod: PaymentMethod;
  fares: [VehicleType, fareVnd: number, token: string][];
}

/** One request for all vehicles. Null until it has answered for the codes and prices at hand. */
function useOtherSummaries({ byVehicle }: BookingEstimates): Record<VehicleType, PriceSummary | null> | null {
  const paymentMethod = useBookingStore((draft) => draft.paymentMethod);
  const vouchers = useBookingStore((draft) => draft.vouchers);
  const question = questionText({
    codes: vouchers.map(({ code }) => code),
    paymentMethod,
    fares: Object.entries(byVehicle).map(([vehicle, estimate]) => [
      vehicle,
      rideEstimateVoucherBaseVnd(estimate),
      estimate.fareQuoteToken ?? '',
    ]),
  });
  const [answer, setAnswer] = useState<{ question: string; summaries: Record<VehicleType, PriceSummary | null> }>();

  useEffect(() => {
    if (!question) return;
    const run = new AbortController();
    const take = (discounts: Record<VehicleType, number>, summaries: Record<VehicleType, PriceSummary | null>) => {
      if (run.signal.aborted) return;
      useBookingStore.getState().setVoucherDiscountsByVehicle(discounts);
      setAnswer({ question, summaries });
    };
    askForAll(JSON.parse(question), run.signal).then(
      ({ discounts, summaries }) => take(discounts, summaries),
      () => take({}, {}), // the other vehicles are shown at their full price
    );
    return () => run.abort();
  }, [question]);

  return question && answer?.question === question ? answer.summaries : null;
}

function questionText({ codes, paymentMethod, fares }: Question): string | null {
  const known = fares.filter(([, fareVnd]) => fareVnd > 0);
  const isAsked = codes.length > 0 && known.length > 0 && paymentMethod !== 'REFERRAL_WALLET';
  return isAsked ? JSON.stringify({ codes, paymentMethod, fares: known }) : null;
}

async function askForAll({ codes, paymentMethod, fares }: Question, signal: AbortSignal) {
  const { discounts, priceSummaries } = await voucherService.previewPriceSummaries(
    codes,
    fares.map(([, fareVnd]) => fareVnd),
    fares.map(([, , token]) => token),
    paymentMethod,
    signal,
  );
  const byVehicle = <Value>(values: Value[]): Record<VehicleType, Value> =>
    Object.fromEntries(fares.map(([vehicle], index) => [vehicle, values[index]]));
  return { discounts: byVehicle(discounts), summaries: byVehicle(priceSummaries) };
}
