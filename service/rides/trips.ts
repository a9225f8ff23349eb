// Distance and duration of trips.
import type { LatLng } from '../../src/core/geo/geoMath.ts';
import { pointAt } from '../map/lines.ts';
import { wayBetween } from '../map/route.ts';
import { vehicleOf } from '../vehicles.ts';

export interface Trip {
  distanceKm: number;
  durationMin: number;
}

const LONG_DISTANCE_KM = 30;

/** The trip through these points, in this order. */
export function tripThrough(points: LatLng[], vehicleType: string): Trip {
  const { category } = vehicleOf(vehicleType);
  const ways = points.slice(1).map((point, index) => wayBetween(points[index], point, category));
  const distanceM = ways.reduce((sum, way) => sum + way.distanceM, 0);
  const durationSec = ways.reduce((sum, way) => sum + way.durationSec, 0);
  return { distanceKm: Math.round(distanceM / 10) / 100, durationMin: Math.max(1, Math.round(durationSec / 60)) };
}

export const isLongDistance = ({ distanceKm }: Trip) => distanceKm > LONG_DISTANCE_KM;

/**
 * Returns a function that tells where a vehicle on the way from `from` to `to` is after so many seconds. In the end it
 * returns the object `to` itself, by which `driveOn` sees that the vehicle has arrived.
 */
export function driveBetween(from: LatLng, to: LatLng, vehicleType: string): (seconds: number) => LatLng {
  const { line, distanceM, durationSec } = wayBetween(from, to, vehicleOf(vehicleType).category);
  return (seconds) => (seconds < durationSec ? pointAt(line, (distanceM * seconds) / durationSec) : to);
}
