// House numbers count from a street's start, odd ones on its left.
import type { LatLng } from '../../src/core/geo/geoMath.ts';
import { lengthOf, nearestOnLine, pointAt } from './lines.ts';
import type { Street } from './streets.ts';

export const HOUSE_FRONT_M = 12;
const KERB_M = 5;

export type Side = 'left' | 'right';

export const houseNumber = (alongM: number, side: Side): number =>
  2 * Math.floor(alongM / HOUSE_FRONT_M) + (side === 'left' ? 1 : 2);

export function houseNumberNear(street: Street, point: LatLng): number {
  const { alongM, at } = nearestOnLine(street.line, point);
  const [behind, ahead] = [pointAt(street.line, alongM - 1), pointAt(street.line, alongM + 1)];
  const turn = (ahead.lng - behind.lng) * (point.lat - at.lat) - (ahead.lat - behind.lat) * (point.lng - at.lng);
  return houseNumber(alongM, turn > 0 ? 'left' : 'right');
}

/** The kerb in front of a house. A number beyond the last house is placed at the street's end. */
export function houseFront(street: Street, number: number): LatLng {
  const alongM = Math.min((Math.ceil(number / 2) - 0.5) * HOUSE_FRONT_M, lengthOf(street.line) - 1);
  const [at, ahead] = [pointAt(street.line, alongM), pointAt(street.line, alongM + 1)];
  const toKerb = number % 2 === 1 ? KERB_M : -KERB_M;
  return { lat: at.lat + (ahead.lng - at.lng) * toKerb, lng: at.lng - (ahead.lat - at.lat) * toKerb };
}
