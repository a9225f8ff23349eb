import { useEffect, useState } from 'react';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import { getRoutePreview } from '@/maps/routing/routePreview';
import type { Ride } from '@/rides/record/ride';
import { useRidePhase } from '../screen/ridePhase';

/** The route of a ride that has not begun, from the pickup past its stop to the drop-off. Null until it is found. */
export function useWholeTripRoute(ride: Ride): RoutePreview | null {
  const { vehicleType } = ride;
  const stop = { lat: ride.intermediateDestinationLat, lng: ride.intermediateDestinationLng };
  const plan = {
    origin: { lat: ride.pickupLat, lng: ride.pickupLng },
    destination: { lat: ride.dropoffLat, lng: ride.dropoffLng },
    via: typeof stop.lat === 'number' && typeof stop.lng === 'number' ? { lat: stop.lat, lng: stop.lng } : undefined,
  };
  const phase = useRidePhase(ride);
  const isAhead = phase === 'offer' || phase === 'reserved';
  const key = isAhead ? JSON.stringify([ride.id, plan, vehicleType]) : null;
  const [found, setFound] = useState<{ key: string; route: RoutePreview } | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key holds the plan
  useEffect(() => {
    if (!key) return;
    let isWanted = true;
    getRoutePreview(plan.origin, plan.destination, vehicleType, plan.via).then(
      (route) => isWanted && route && setFound({ key, route }),
      () => {}, // the map shows no line then
    );
    return () => {
      isWanted = false;
    };
  }, [key]);

  return found?.key === key ? found.route : null;
}
