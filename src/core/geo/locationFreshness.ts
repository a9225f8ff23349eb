import { isLatLng } from './geoMath';
import type { LocationFix } from './locationFix';

export type DriverLocationSample = LocationFix;

/** Oldest driver position that may still be used. */
export const DRIVER_LOCATION_MAX_AGE_MS = 30_000;
/** How far the time of a position may lie in the future. */
export const CLOCK_TOLERANCE_MS = 5_000;

export function isRecentLocation(sample: DriverLocationSample, maxAgeMs: number, now = Date.now()): boolean {
  const { sampledAt } = sample;
  if (!isLatLng(sample) || !Number.isFinite(sampledAt)) return false;
  const ageMs = now - (sampledAt as number);
  return ageMs <= maxAgeMs && ageMs >= -CLOCK_TOLERANCE_MS;
}

/** `allowUnsampled` accepts a position without a time, as the simulator gives it. */
export function isUsableDriverLocation(
  sample: DriverLocationSample | null | undefined,
  allowUnsampled = false,
  now = Date.now(),
): sample is DriverLocationSample {
  if (!sample) return false;
  if (allowUnsampled && sample.sampledAt === undefined) return isLatLng(sample);
  return isRecentLocation(sample, DRIVER_LOCATION_MAX_AGE_MS, now);
}
