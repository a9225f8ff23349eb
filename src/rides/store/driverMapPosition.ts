import type { LatLng } from '@/core/geo/geoMath';
import { createNavHeadingState, type NavHeadingState, resolveNavHeading } from '@/core/geo/heading';
import type { Ride, Time } from '../record/ride';
import { isDriverActiveStatus } from '../record/rideStatus';
import type { DriverMapLocation, RideState } from './rideState';

export interface ReportedDriverPosition extends LatLng {
  observedAt?: Time | null;
}

/** The driver on the map, from one position to the next. */
let followed: { rideId: string; heading: NavHeadingState; observedAt: number } | null = null;

export function resetDriverHeading(): void {
  followed = null;
}

/**
 * Where the driver is and which way they head; null when a newer position is known. Without a time an event is news, and
 * a record may be old. The phone's clock has no say: it may be minutes behind the server's.
 */
export function driverMapLocation(
  rideId: string,
  { lat, lng, observedAt }: ReportedDriverPosition,
  source: 'event' | 'record',
): DriverMapLocation | null {
  if (followed?.rideId !== rideId) {
    followed = { rideId, heading: createNavHeadingState(), observedAt: Number.NEGATIVE_INFINITY };
  }
  const assumedTime = source === 'event' ? Math.max(followed.observedAt, 1) : 0;
  const time = (observedAt && Date.parse(observedAt)) || assumedTime;
  if (time < followed.observedAt) return null;
  followed.observedAt = time;
  return { lat, lng, heading: resolveNavHeading(followed.heading, { lat, lng }) };
}

/** The driver's position as a record of the ride carries it. One without a time never replaces one that has a time. */
export function driverLocationPatch({ id, status, driver }: Ride): Partial<Pick<RideState, 'driverLocation'>> {
  if (!isDriverActiveStatus(status)) return { driverLocation: null };
  const driverLocation = driver?.currentLocation && driverMapLocation(id, driver.currentLocation, 'record');
  return driverLocation ? { driverLocation } : {};
}
