import type { LocationFix } from '@/core/geo/locationFix';
import { isRecentLocation } from '@/core/geo/locationFreshness';

export type PickupFixQuality = 'precise' | 'approximate';

/** A position that may serve as a pickup. */
export interface PickupFix {
  coords: LocationFix;
  /** The rider should check it on the map. */
  approximate: boolean;
}

export const PICKUP_FIX_MAX_AGE_MS = 30_000;
export const PICKUP_PRECISE_ACCURACY_M = 50;
export const PICKUP_APPROXIMATE_ACCURACY_M = 200;
/** How long the rider waits for a first position. */
export const PICKUP_INITIAL_WAIT_MS = 6_000;
/** How long the search goes on for better positions. */
export const PICKUP_RECOVERY_MS = 20_000;

/** Too inexact for a pickup: the driver would wait in another place. */
export const isTooVague = ({ accuracy = 0 }: LocationFix): boolean => accuracy > PICKUP_APPROXIMATE_ACCURACY_M;

export function pickupFixQuality(fix: LocationFix, now = Date.now()): PickupFixQuality | null {
  const { accuracy = Number.NaN } = fix;
  const isUsable = accuracy >= 0 && accuracy <= PICKUP_APPROXIMATE_ACCURACY_M;
  if (!isUsable || !isRecentLocation(fix, PICKUP_FIX_MAX_AGE_MS, now)) return null;
  return accuracy <= PICKUP_PRECISE_ACCURACY_M ? 'precise' : 'approximate';
}
