import type { LatLng } from './geoMath';

/** One position sample of the device. */
export interface LocationFix extends LatLng {
  /** Degrees clockwise from north; none while the device does not know it. */
  heading?: number | null;
  /** Horizontal accuracy radius in metres. */
  accuracy?: number;
  /** When the device took the sample, ms since the epoch. A restored or assumed position has none and is never recent. */
  sampledAt?: number;
}
