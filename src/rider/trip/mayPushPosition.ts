import { distanceMeters, type LatLng } from '@/core/geo/geoMath';

/** The last position of the rider that the server has got. */
export interface PushedPosition extends LatLng {
  /** Epoch ms. */
  at: number;
}

const LEAST_PAUSE_MS = 3_000;
const LONGEST_PAUSE_MS = 10_000;
const MOVED_M = 15;

/** Whether to send this position: after three seconds if the rider has moved, otherwise after ten. */
export function mayPushPosition(position: LatLng, last: PushedPosition | null, now: number): boolean {
  if (!last) return true;
  const passedMs = now - last.at;
  if (passedMs < 0) return true; // `last.at` comes from another clock: waiting for that moment could take minutes
  if (passedMs < LEAST_PAUSE_MS) return false;
  return passedMs >= LONGEST_PAUSE_MS || distanceMeters(position, last) >= MOVED_M;
}
