import { distanceMeters, isLatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import { CLOCK_TOLERANCE_MS, isRecentLocation } from '@/core/geo/locationFreshness';

/** The greatest age of a position that guides a driver, and the longest gap between two positions that are compared. */
export const NAV_FIX_MAX_AGE_MS = 8_000;

const WORST_ACCURACY_M = 35;
const LEAST_JUMP_M = 80;
const FASTEST_M_PER_MS = 0.06;
const JUMP_TOLERANCE_M = 25;

/** Whether a position is precise enough to tell the road that the driver is on. */
export function isAccurateNavFix(fix: LocationFix): boolean {
  const { accuracy = Number.NaN } = fix;
  return isLatLng(fix) && accuracy >= 0 && accuracy <= WORST_ACCURACY_M;
}

/** The position if it is good enough to guide a driver, else null. */
export function usableNavigationFix(fix: LocationFix | null, now = Date.now()): LocationFix | null {
  return fix && isAccurateNavFix(fix) && isRecentLocation(fix, NAV_FIX_MAX_AGE_MS, now) ? fix : null;
}

/**
 * Whether the phone has put back its clock between two positions. A position that may guide is never this much older
 * than the previous one for another reason, so it is really the newer one.
 */
export const wasClockPutBack = (passedMs: number): boolean => passedMs < -(NAV_FIX_MAX_AGE_MS + CLOCK_TOLERANCE_MS);

/** Whether the next sample of the device replaces the previous one. Not if no vehicle could have come that far. */
export function shouldUseNavSample(previous: LocationFix | null, next: LocationFix): boolean {
  if (!isAccurateNavFix(next) || next.sampledAt === undefined || !Number.isFinite(next.sampledAt)) return false;
  if (!previous || previous.sampledAt === undefined) return true;

  const passedMs = next.sampledAt - previous.sampledAt;
  if (passedMs <= 0) return wasClockPutBack(passedMs);
  if (passedMs > NAV_FIX_MAX_AGE_MS) return true;
  const reachM = Math.max(LEAST_JUMP_M, FASTEST_M_PER_MS * passedMs + JUMP_TOLERANCE_M);
  return distanceMeters(previous, next) <= reachM;
}
