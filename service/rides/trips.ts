// How far and how long a trip is. Everything that prices, plans or plays a ride asks here.
import { haversineKm, type LatLng } from '../../src/core/geo/geoMath.ts';
import { vehicleOf } from '../vehicles.ts';

export interface Trip {
  distanceKm: number;
  durationMin: number;
}

const DETOUR = 1.3; // streets are longer than the straight line
const LONG_DISTANCE_KM = 30;
const SPEED_KMH = { bike: 26, car: 22 };

/** The trip through these points, in this order. */
export function tripThrough(points: LatLng[], vehicleType: string): Trip {
  const straightKm = points.slice(1).reduce((km, point, index) => km + haversineKm(points[index], point), 0);
  const distanceKm = Math.round(straightKm * DETOUR * 100) / 100;
  const durationMin = Math.max(1, Math.round((distanceKm / speedKmh(vehicleType)) * 60));
  return { distanceKm, durationMin };
}

/** Where a vehicle is after some way from one point to another. */
export function onTheWay(from: LatLng, to: LatLng, drivenKm: number): LatLng {
  const wayKm = haversineKm(from, to) * DETOUR;
  if (drivenKm >= wayKm) return { lat: to.lat, lng: to.lng };
  const share = drivenKm / wayKm;
  return { lat: from.lat + (to.lat - from.lat) * share, lng: from.lng + (to.lng - from.lng) * share };
}

export const isLongDistance = ({ distanceKm }: Trip) => distanceKm > LONG_DISTANCE_KM;

export const speedKmh = (vehicleType: string) => SPEED_KMH[vehicleOf(vehicleType).category];
