import { distanceMeters, type LatLng } from '@/core/geo/geoMath';

/** The last position of the rider that the server has got. */
export interface PushedPosition extends LatLng {
  /** Epoch ms. */
  at: number;
}

const LEAST_PAUSE_MS = 3_000;
const LONGEST_PAUSE_MS = 10_000;
const MOVED_M = 15;

/** Whether the next position follows: after a few seconds when the rider has moved, else after ten. */
export function mayPushPosition(position: LatLng, last: PushedPosition | null, now: number): boolean {
  if (!last) return true;
  const passedMs = now - last.at;
  if (passedMs < 0) return true; // another clock said when: waiting for that moment could take minutes
  if (passedMs < LEAST_PAUSE_MS) return false;
  return passedMs >= LONGEST_PAUSE_MS || distanceMeters(position, last) >= MOVED_M;
}
