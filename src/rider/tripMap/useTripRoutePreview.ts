import { useEffect, useState } from 'react';
import { startRepeatedRead } from '@/core/api/repeatedRead';
import type { LatLng } from '@/core/geo/geoMath';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import { getRoutePreview } from '@/maps/routing/routePreview';
import { useLatest } from '@/platform/useLatest';
import type { BookingPoints } from '@/rides/record/bookingTypes';
import type { Ride } from '@/rides/record/ride';
import { type RideMapRoutePlan, rideMapRoutePlan } from '@/rides/record/rideRoutePlans';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { resolveCachedVehicleCategory } from '@/rides/vehicles/vehicleCategories';
import type { VehicleType } from '@/rides/vehicles/vehicleKeys';

/**
 * The route of the trip, to be drawn. Null until it is found, and while the driver's way to the pickup is drawn.
 */
export function useTripRoutePreview(ride: Ride | null, points: BookingPoints): RoutePreview | null {
  const draftVehicle = useBookingStore((draft) => draft.vehicleType);
  const vehicleType = ride ? ride.vehicleType : draftVehicle;
  const plan = tripRoutePlan(ride, points);
  const latest = useLatest({ plan, vehicleType });
  // All motorbikes take the same route, and so do all cars. So the line stays while the rider compares vehicles of one
  // kind.
  const key = plan && JSON.stringify([plan, resolveCachedVehicleCategory(vehicleType)]);
  const [found, setFound] = useState<{ key: string; route: RoutePreview } | null>(null);

  useEffect(() => {
    if (!key) return;
    return startRepeatedRead({
      read: () => findRoute(latest.current),
      take: (route) => setFound({ key, route }),
      pauseMs: (failures) => (failures === 0 ? null : Math.min(15_000 * failures, 60_000)),
    });
  }, [key, latest]);

  return found && found.key === key ? found.route : null;
}

function tripRoutePlan(ride: Ride | null, points: BookingPoints): RideMapRoutePlan | null {
  const { pickup, intermediateDestination, dropoff } = points;
  const isDrawn = !ride || ride.status === 'ON_RIDE' || ride.status === 'RESERVED';
  if (!isDrawn || !pickup || !dropoff) return null;
  const { status, intermediateDestinationArrivedAt } = ride ?? {};
  const point = ({ lat, lng }: LatLng): LatLng => ({ lat, lng });
  const trip = { pickup: point(pickup), dropoff: point(dropoff), status, intermediateDestinationArrivedAt };
  return rideMapRoutePlan({
    ...trip,
    intermediateDestination: intermediateDestination && point(intermediateDestination),
  });
}

/** Fails if no route is found. An estimated route is not drawn. */
async function findRoute({ plan, vehicleType }: { plan: RideMapRoutePlan | null; vehicleType: VehicleType }) {
  const route = plan && (await getRoutePreview(plan.origin, plan.destination, vehicleType, plan.via));
  if (!route || route.isFallback) throw new Error('no route');
  return route;
}
