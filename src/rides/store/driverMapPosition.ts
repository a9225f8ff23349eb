import type { LatLng } from '@/core/geo/geoMath';
import { createNavHeadingState, type NavHeadingState, resolveNavHeading } from '@/core/geo/heading';
import type { Ride, Time } from '../record/ride';
import { isDriverActiveStatus } from '../record/rideStatus';
import type { DriverMapLocation, RideState } from './rideState';

export interface ReportedDriverPosition extends LatLng {
  observedAt?: Time | null;
}

/** What is known of the driver so far: their next heading is calculated from it. */
let followed: { rideId: string; heading: NavHeadingState; observedAt: number } | null = null;

export function resetDriverHeading(): void {
  followed = null;
}

/**
 * The driver's position and heading; null if a newer position is known. A position without a time counts as new if an
 * event brings it, and as old if a record does. The phone's clock is not used, because it may be minutes behind the
 * server's.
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

/** The driver's position from a record of the ride. A position without a time never replaces one with a time. */
export function driverLocationPatch({ id, status, driver }: Ride): Partial<Pick<RideState, 'driverLocation'>> {
  if (!isDriverActiveStatus(status)) return { driverLocation: null };
  const driverLocation = driver?.currentLocation && driverMapLocation(id, driver.currentLocation, 'record');
  return driverLocation ? { driverLocation } : {};
}
