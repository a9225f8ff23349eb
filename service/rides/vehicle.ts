// A vehicle on its way through the stops of a ride.
import type { LatLng } from '../../src/core/geo/geoMath.ts';
import type { Ride } from './ride.ts';
import { driveBetween } from './trips.ts';

export interface Vehicle {
  position: LatLng;
  /** The way to the next stop, once the vehicle has started. */
  way: { to: LatLng; positionAfter: (seconds: number) => LatLng; drivenSec: number } | null;
}

export const vehicleAt = (position: LatLng): Vehicle => ({ position, way: null });

/** The vehicle some seconds later. Returns `vehicle` itself if it has nowhere to go. */
export function driveOn(ride: Ride, vehicle: Vehicle, seconds: number): Vehicle {
  const to = nextStop(ride);
  if (!to || vehicle.position === to) return vehicle;
  const isOnTheWay = vehicle.way?.to === to; // the rider may have moved the stop
  const way =
    vehicle.way && isOnTheWay
      ? vehicle.way
      : { to, positionAfter: driveBetween(vehicle.position, to, ride.vehicleType), drivenSec: 0 };
  const drivenSec = way.drivenSec + seconds;
  return { position: way.positionAfter(drivenSec), way: { ...way, drivenSec } };
}

/** Where the driver has to go now; null while the ride stands still. */
export function nextStop(ride: Ride): LatLng | null {
  if (ride.status === 'ACCEPTED') return ride.pickup;
  if (ride.status !== 'ON_RIDE') return null;
  return ride.intermediateDestinationArrivedAt ? ride.dropoff : (ride.intermediateDestination ?? ride.dropoff);
}
