import type { LocationFix } from '@/core/geo/locationFix';

const WORST_ACCURACY_M = 200;
const LONGEST_AGO_MS = 120_000;
const LARGEST_CLOCK_ERROR_MS = 30_000;

/** Whether a position is exact and recent enough to be shared. */
export function isShareableFix(fix: LocationFix | null, now: number): fix is Required<LocationFix> {
  const { lat, lng, accuracy, sampledAt } = fix ?? {};
  return (
    isWithin(lat, -90, 90) &&
    isWithin(lng, -180, 180) &&
    isWithin(accuracy, 0, WORST_ACCURACY_M) &&
    isRecentSample(sampledAt, now)
  );
}

/** Whether a position taken at that moment still counts as the present one. */
export const isRecentSample = (sampledAt: number | undefined, now: number): boolean =>
  isWithin(sampledAt, now - LONGEST_AGO_MS, now + LARGEST_CLOCK_ERROR_MS);

const isWithin = (value: number | undefined, least: number, most: number) =>
  value !== undefined && value >= least && value <= most;
