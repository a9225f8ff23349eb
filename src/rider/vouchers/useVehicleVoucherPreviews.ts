/*
 * Tells how much the codes of the booking take off the price of a vehicle. For the chosen vehicle
 * the discount comes from the draft, for the others from one shared request to the server. The
 * request is written as a JSON text, which both triggers the effect and labels the answer, so an
 * answer counts only while codes, way to pay and fares are the ones it was asked for. Without a
 * usable answer a vehicle has no discount.
 */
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
  /** The price after the discount; null without a discount. */
  summary: PriceSummary | null;
}

const NO_DISCOUNT: VehicleDiscount = { discountVnd: 0, summary: null };

/** The discount that the codes of the booking give on each vehicle. */
export function useVehicleVoucherPreviews(
  estimates: BookingEstimates,
  { settled }: AppliedVouchers,
): (vehicle: VehicleType) => VehicleDiscount {
  const chosen = useBookingStore((draft) => draft.vehicleType);
  const discountVnd = useBookingStore((draft) => (draft.vouchers.length > 0 ? draft.voucherDiscount : 0));
  const summary = useBookingStore((draft) => draft.voucherPriceSummary);
  const previews = usePreviews(estimates);

  return useCallback(
    (vehicle) => {
      // The chosen vehicle does not fall back to the previews. Until its codes are settled it
      // shows no discount, rather than one that the booking may not get.
      if (vehicle === chosen) return settled && summary ? { discountVnd, summary } : NO_DISCOUNT;
      return previews[vehicle] ?? NO_DISCOUNT;
    },
    [chosen, settled, discountVnd, summary, previews],
  );
}

/**
 * Holds plain data only, because it is turned into JSON and back.
 */
interface Question {
  codes: string[];
  paymentMethod: PaymentMethod;
  fares: [VehicleType, fareVnd: number, token: string][];
}

type Previews = Record<VehicleType, VehicleDiscount>;

/**
 * One shared object, so that the callback above does not change with each render while there is no
 * answer.
 */
const NO_PREVIEWS: Previews = {};

/** One request for all vehicles. Empty until there is an answer for the current codes and prices. */
function usePreviews({ byVehicle }: BookingEstimates): Previews {
  const paymentMethod = useBookingStore((draft) => draft.paymentMethod);
  const vouchers = useBookingStore((draft) => draft.vouchers);
  // The lists are built anew in each render, but equal contents give an equal text, so the effect
  // does not ask again.
  const question = questionText({
    codes: vouchers.map(({ code }) => code),
    paymentMethod,
    fares: Object.entries(byVehicle).map(([vehicle, estimate]) => [
      vehicle,
      rideEstimateVoucherBaseVnd(estimate),
      estimate.fareQuoteToken ?? '',
    ]),
  });
  const [answer, setAnswer] = useState<{ question: string; previews: Previews }>();

  useEffect(() => {
    if (!question) return;
    const run = new AbortController();
    askForAll(JSON.parse(question), run.signal)
      .catch(() => NO_PREVIEWS) // the other vehicles are shown at their full price
      .then((previews) => run.signal.aborted || setAnswer({ question, previews }));
    return () => run.abort();
  }, [question]);

  // The last answer stays in the state after the question has changed, so its label is compared
  // before it is used.
  return question && answer?.question === question ? answer.previews : NO_PREVIEWS;
}

/**
 * Null means that nothing is asked. Vehicles without a fare are left out: of the fares 52,000 and
 * 0 only the first is sent, and the other vehicle ends up without a discount.
 */
function questionText({ codes, paymentMethod, fares }: Question): string | null {
  const known = fares.filter(([, fareVnd]) => fareVnd > 0);
  const isAsked = codes.length > 0 && known.length > 0 && paymentMethod !== 'REFERRAL_WALLET';
  return isAsked ? JSON.stringify({ codes, paymentMethod, fares: known }) : null;
}

/**
 * Fares, tokens and answers belong together only by their position: `priceSummaries[1]` is for
 * `fares[1]`. Sorting or filtering one list alone would give a vehicle the price of another.
 */
async function askForAll({ codes, paymentMethod, fares }: Question, signal: AbortSignal): Promise<Previews> {
  const { discounts, priceSummaries } = await voucherService.previewPriceSummaries(
    codes,
    fares.map(([, fareVnd]) => fareVnd),
    fares.map(([, , token]) => token),
    paymentMethod,
    signal,
  );
  // A discount without a price counts as none, as there would be no reduced price to show.
  const previews = priceSummaries.map((summary, index) =>
    summary ? { discountVnd: discounts[index], summary } : NO_DISCOUNT,
  );
  return Object.fromEntries(fares.map(([vehicle], index) => [vehicle, previews[index]]));
}
