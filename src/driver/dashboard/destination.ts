import { distanceMeters, type LatLng } from '@/core/geo/geoMath';
import { type DriverProfile, driverDestinationConfigured } from '@/rides/service/driverProfile';

const RECENT_MS = 30_000;
const NEAR_M = 150;

/** When and where something was last done for the way to the destination. */
export interface DonePoint {
  at: number;
  from: LatLng;
}

/** Where the driver wants to go, while that is in force. */
export function destinationOf(driver: DriverProfile | null): LatLng | null {
  const { destinationLat: lat, destinationLng: lng } = driver ?? {};
  return driverDestinationConfigured(driver) && lat != null && lng != null ? { lat, lng } : null;
}

/** A moment ago and close by: nothing to be done again. */
export const isRecentAndNear = (last: DonePoint, now: DonePoint): boolean =>
  now.at - last.at < RECENT_MS && distanceMeters(last.from, now.from) < NEAR_M;
