/*
 * Finds the next point a driver is heading for on a ride and tells whether they are within 500 m
 * of it. The ride's status and its intermediate stop decide the target, whose coordinates must be
 * valid; the driver's location is then checked for usability and measured against it. Null runs
 * through all the steps as "no target", so callers need no checks in between.
 */
import { haversineKm } from '@/core/geo/geoMath';
import { type DriverLocationSample, isUsableDriverLocation } from '@/core/geo/locationFreshness';
import { shortLocation } from '@/core/text/format';
import type { Ride } from './ride';
import { hasPendingIntermediateDestination, intermediateAddress } from './rideStops';

/** Within this distance, the driver reads that the next point is near. */
export const PROXIMITY_RADIUS_M = 500;
/** The same radius, under the name that ride screens use. */
export const RIDE_PROXIMITY_RADIUS_M = PROXIMITY_RADIUS_M;

/** The next point where a driver has something to do. */
export interface ProximityTarget {
  /**
   * For a ride, 'destination-1' is the intermediate stop and 'destination-2' the drop-off after
   * it; 'destination' is the drop-off of a ride without a stop.
   */
  kind:
    | 'pickup'
    | 'destination-1'
    | 'destination-2'
    | 'destination'
    | 'delivery-pickup'
    | 'delivery-return'
    | 'delivery-dropoff';
  latitude: number;
  longitude: number;
  title: string;
}

/** Null if the coordinates are not valid. */
export function coordinatePair(latitude: unknown, longitude: unknown): { latitude: number; longitude: number } | null {
  // Numeric texts are refused, not converted: '10.7' gives null.
  if (typeof latitude !== 'number' || typeof longitude !== 'number') return null;
  // The limits themselves are valid. Swapped values such as 106.7, 10.7 fail, because 106.7
  // exceeds 90.
  return Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180 ? { latitude, longitude } : null; // NaN fails, too
}

export function proximityTitle(address: string | null | undefined, defaultTitle: string): string {
  const place = shortLocation(address, 40);
  return place ? `Sắp đến ${place}` : defaultTitle;
}

/**
 * Only ACCEPTED and ON_RIDE have a target. In ARRIVED, for example, the result is null.
 */
export function rideProximityTarget(ride: Ride): ProximityTarget | null {
  if (ride.status === 'ACCEPTED') {
    const pickup = coordinatePair(ride.pickupLat, ride.pickupLng);
    return pickup && { kind: 'pickup', ...pickup, title: proximityTitle(ride.pickupAddress, 'Sắp đến điểm đón') };
  }
  if (ride.status !== 'ON_RIDE') return null;

  // Read before the pending check, because the drop-off below needs it as well to choose its kind
  // and title.
  const stopAddress = intermediateAddress(ride);
  if (hasPendingIntermediateDestination(ride)) {
    const stop = coordinatePair(ride.intermediateDestinationLat, ride.intermediateDestinationLng);
    // A pending stop with invalid coordinates gives null and does not fall through to the
    // drop-off, which is not the next point yet.
    return stop && { kind: 'destination-1', ...stop, title: proximityTitle(stopAddress, 'Sắp đến Điểm đến 1') };
  }

  const dropoff = coordinatePair(ride.dropoffLat, ride.dropoffLng);
  if (!dropoff) return null;
  const [kind, defaultTitle] = stopAddress
    ? (['destination-2', 'Sắp đến Điểm đến 2'] as const)
    : (['destination', 'Sắp đến điểm đến'] as const);
  return { kind, ...dropoff, title: proximityTitle(ride.dropoffAddress, defaultTitle) };
}

/** The target if the driver is near it. Null otherwise, and if their position cannot be used. */
export function nearbyProximityTarget(
  target: ProximityTarget | null | undefined,
  location: DriverLocationSample | null | undefined,
  allowUnsampled = false,
  now = Date.now(),
): ProximityTarget | null {
  if (!target || !isUsableDriverLocation(location, allowUnsampled, now)) return null;
  // Kilometres become metres here: 0.5 km gives 500 and still counts as near, 0.62 km gives 620
  // and does not.
  const distanceM = haversineKm(location, { lat: target.latitude, lng: target.longitude }) * 1_000;
  return distanceM <= PROXIMITY_RADIUS_M ? target : null;
}

/**
 * A missing ride passes through as a missing target and gives null.
 */
export const nearbyRideProximityTarget = (
  ride: Ride | null | undefined,
  location: DriverLocationSample | null | undefined,
  allowUnsampled = false,
  now = Date.now(),
): ProximityTarget | null => nearbyProximityTarget(ride && rideProximityTarget(ride), location, allowUnsampled, now);
