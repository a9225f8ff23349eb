import type { LatLng } from '@/core/geo/geoMath';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import type { RoutePreviewInputs } from '@/maps/routing/routeRefresh';
import type { Ride } from '@/rides/record/ride';
import {
  currentRideDestinationAddress,
  currentRideDestinationCoordinates,
  hasPendingIntermediateDestination,
} from '@/rides/record/rideStops';
import { resolveCachedVehicleCategory } from '@/rides/vehicles/vehicleCategories';

/** The next point of the ride, where its driver has something to do. */
export interface RideTarget {
  /** Identifies the ride, the point and the vehicle. If it changes, the route and its guidance start again. */
  key: string;
  at: LatLng;
  address: string;
}

export function rideTarget(ride: Ride): RideTarget {
  const { id, status, vehicleType } = ride;
  const target = (name: string, { lat, lng }: LatLng, address: string, change: string | number) => {
    const key = [id, name, lat, lng, change, vehicleType].join(':');
    return { key, at: { lat, lng }, address };
  };
  if (status !== 'ON_RIDE' && status !== 'ARRIVED_DROPOFF') {
    const pickup = { lat: ride.pickupLat, lng: ride.pickupLng };
    return target('pickup', pickup, ride.pickupAddress, ride.pickupChangedAt ?? '');
  }
  const at = currentRideDestinationCoordinates(ride);
  const address = currentRideDestinationAddress(ride);
  if (hasPendingIntermediateDestination(ride)) return target('intermediate', at, address, '');
  return target('dropoff', at, address, ride.dropoffChangeCount ?? 0);
}

export const isBikeRide = ({ vehicleType }: Ride) => resolveCachedVehicleCategory(vehicleType) === 'bike';

type RouteTarget = Required<Pick<RoutePreviewInputs, 'targetKey' | 'destination' | 'mode'>> & {
  /** Where the route begins, if not at the driver. */
  start: LatLng | null;
};

/**
 * The route on the map: to the pickup, then to the stop or the drop-off. For a relay offer it begins after `runningRide`.
 */
export function routeTarget(ride: Ride, runningRide: Ride | null, isNavigating: boolean): RouteTarget | null {
  const { key, at: destination } = rideTarget(ride);
  switch (ride.status) {
    case 'SEARCHING':
    case 'ACCEPTED':
    case 'ARRIVED': {
      const start = runningRide?.status === 'ON_RIDE' ? dropoffOf(runningRide) : null;
      // Only a start that does not move is part of the key. With the driver's own, each position would ask for a new route.
      const targetKey = start ? `${key}:${start.lat}:${start.lng}` : key;
      return { targetKey, start, destination, mode: 'pickup' };
    }
    case 'ON_RIDE':
      return { targetKey: key, start: null, destination, mode: isNavigating && isBikeRide(ride) ? 'vehicle' : 'trip' };
    default:
      return null;
  }
}

const dropoffOf = ({ dropoffLat, dropoffLng }: Ride): LatLng => ({ lat: dropoffLat, lng: dropoffLng });

/** Null if the route cannot guide the driver: it is only an estimate, or a car's route for a motorbike. */
export function guidingRoute(ride: Ride, route: RoutePreview | null): RoutePreview | null {
  const isForOthers = route?.isFallback || (route?.vehicleMode === 'car' && isBikeRide(ride));
  return isForOthers ? null : route;
}
