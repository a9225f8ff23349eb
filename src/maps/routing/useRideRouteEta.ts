/*
 * Turns a ride and the driver's position into a route, its target and the minutes left. The status
 * picks the destination, from which a key is built; `useRoutePreview` fetches a route for that key
 * and drops the old one when the key changes. The minutes come from that route, or during the trip
 * from an estimate if there is no real one.
 */
import { estimateDrivingMinutes, type LatLng } from '@/core/geo/geoMath';
import type { Ride } from '@/rides/record/ride';
import { currentRideDestinationCoordinates, isPickupRouteStatus } from '@/rides/record/rideStops';
import type { RoutePreview } from './directionsAnswer';
import { useRoutePreview } from './useRoutePreview';

export interface RideRouteEta {
  /** Not rounded. Null if it is not known. */
  etaMin: number | null;
  /**
   * "pickup" is also the value when there is no ride or the ride is over.
   */
  target: 'pickup' | 'dropoff';
  route: RoutePreview | null;
}

/** The way that the driver of a ride still has to go, and how long it takes. */
export function useRideRouteEta(ride: Ride | null | undefined, origin: LatLng | null | undefined): RideRouteEta {
  // Null leaves the target key empty, and then no route is requested.
  const destination = ride ? routeDestination(ride) : null;
  const route = useRoutePreview({
    targetKey: ride && destination && routeTargetKey(ride, destination),
    origin,
    destination,
    vehicleType: ride?.vehicleType,
    mode: ride?.status === 'ON_RIDE' ? 'trip' : 'pickup',
  });
  return {
    etaMin: ride ? etaMinutes(ride, origin, route) : null,
    target: ride?.status === 'ON_RIDE' ? 'dropoff' : 'pickup',
    route,
  };
}

export { useRideRouteEta as useDriverRideEta, useRideRouteEta as useRiderRideEta };

function routeDestination(ride: Ride): LatLng | null {
  if (ride.status === 'ON_RIDE') return currentRideDestinationCoordinates(ride);
  const leadsToPickup = ride.status === 'SEARCHING' || isPickupRouteStatus(ride.status);
  return leadsToPickup ? { lat: ride.pickupLat, lng: ride.pickupLng } : null;
}

function routeTargetKey(ride: Ride, { lat, lng }: LatLng): string {
  // Statuses that lead to the pickup share one phase, so a change between them keeps the route.
  // Reaching the intermediate destination changes the key and calls for another.
  const phase = isPickupRouteStatus(ride.status) ? 'pickup' : ride.status;
  return [ride.id, phase, Boolean(ride.intermediateDestinationArrivedAt), `${lat},${lng}`, ride.vehicleType].join(':');
}

function etaMinutes(ride: Ride, origin: LatLng | null | undefined, route: RoutePreview | null): number | null {
  if (ride.status === 'ARRIVED') return null;
  // A fallback's duration is not used. With one, an ACCEPTED ride gets null, while an ON_RIDE ride
  // goes on to the estimate below.
  if (route && !route.isFallback && route.durationMin > 0) return route.durationMin;
  if (ride.status !== 'ON_RIDE' || !origin) return null;
  return estimateDrivingMinutes(origin, currentRideDestinationCoordinates(ride));
}
