/*
 * Asks the server what the rider would pay for a set of fee lines, and hands out an answer only
 * while it belongs to the current input. The ride's price fields, the round and the lines are
 * serialized into one key; a new key cancels the waiting timer or the running request and starts
 * over after a pause. Each answer is stored with its key, and comparing the two during render
 * decides between a result and loading.
 */
import { useEffect, useState } from 'react';
import { type ApiFailure, toApiFailure } from '@/core/api/apiFailure';
import { useAppActive } from '@/core/screen/useAppActive';
import { useLatest } from '@/platform/useLatest';
import type { Ride } from '@/rides/record/ride';
import type { PassThroughFeeLine, PassThroughFeePreview } from '@/rides/service/passThroughFees';
import { rideService } from '@/rides/service/rideService';

const TYPING_PAUSE_MS = 400;
const PREVIEW_FAILED = 'Chưa tính được tổng phụ phí. Thử lại.';

interface Result {
  key: string;
  preview: PassThroughFeePreview | null;
  error: ApiFailure | null;
}

/**
 * What the rider would pay with these fees, as the server calculates it. An answer for other fees is not shown. Another
 * `round` asks again.
 */
export function usePassThroughFeePreview(ride: Ride, lines: PassThroughFeeLine[], enabled: boolean, round: number) {
  const isWanted = useAppActive() && enabled;
  const key = JSON.stringify([pricingOf(ride), round, lines]);
  const request = useLatest({ rideId: ride.id, lines });
  const [result, setResult] = useState<Result | null>(null);

  useEffect(() => {
    if (!isWanted) return;
    const stop = new AbortController();
    const timer = setTimeout(async () => {
      const answer = await ask(request.current, stop.signal);
      // `ask` turns a failed request into a result, so a request stopped by the cleanup can still
      // arrive here; this test keeps it out of the state.
      if (!stop.signal.aborted) setResult({ key, ...answer });
    }, TYPING_PAUSE_MS);
    return () => {
      clearTimeout(timer);
      stop.abort();
    };
  }, [isWanted, key, request]);

  // Compared during render, so a changed key hides the old total at once and counts as loading
  // even before the pause is over. When a fee goes from 5000 to 50000, the preview for 5000 is
  // gone in that same render.
  const current = isWanted && result?.key === key ? result : null;
  return { preview: current?.preview ?? null, error: current?.error ?? null, loading: isWanted && !current };
}

async function ask({ rideId, lines }: { rideId: string; lines: PassThroughFeeLine[] }, signal: AbortSignal) {
  try {
    return { preview: await rideService.previewPassThroughFees(rideId, lines, signal), error: null };
  } catch (error) {
    return { preview: null, error: toApiFailure(error, PREVIEW_FAILED) };
  }
}

/** Everything in the ride on which its total may depend. */
const pricingOf = (ride: Ride) => [
  ride.id,
  ride.fareAmount,
  ride.discountAmount,
  ride.passThroughFeeTotal,
  ride.passThroughFees,
  ride.paymentMethod,
  ride.referralWalletHeldAmount,
  ride.referralWalletPaidAmount,
  ride.dropoffChangeFeeTotal,
  ride.driverCancelCompensation,
];
