import { useIsFocused } from '@react-navigation/native';
import { createContext, type ReactNode, useContext, useEffect, useMemo } from 'react';
import type { LatLng } from '@/core/geo/geoMath';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import { type RideRouteEta, useRiderRideEta } from '@/maps/routing/useRideRouteEta';
import { clearActiveRideMovement, recordActiveRideMovement } from '@/rides/live/rideMovement';
import type { Ride } from '@/rides/record/ride';
import { activeRideMovementPlan } from '@/rides/record/rideRoutePlans';
import { useRideStore } from '@/rides/store/rideStore';

type DriverWay = Pick<RideRouteEta, 'etaMin' | 'route'>;

const DriverWayContext = createContext<DriverWay>({ etaMin: null, route: null });

/** The way that the driver still has to go, and how long it takes. */
export const useDriverRoute = (): DriverWay => useContext(DriverWayContext);

interface DriverRouteProps {
  ride: Ride | null;
  children: ReactNode;
}

/** Follows the driver's position, so that the screen does not have to: inside, only those who ask are drawn again. */
export function DriverRoute({ ride, children }: DriverRouteProps) {
  const position = useRideStore((state) => state.driverLocation);
  const isFocused = useIsFocused();
  const { etaMin, route } = useRiderRideEta(isFocused ? ride : null, position);
  useEffect(() => feedRideProgress(ride, position, route), [ride, position, route]);

  const way = useMemo(() => ({ etaMin, route }), [etaMin, route]);
  return <DriverWayContext value={way}>{children}</DriverWayContext>;
}

/** For what the phone shows of the ride outside the app. */
function feedRideProgress(ride: Ride | null, position: LatLng | null, route: RoutePreview | null) {
  if (!ride) return clearActiveRideMovement();
  const { id: rideId, status } = ride;
  if (status !== 'ACCEPTED' && status !== 'ON_RIDE') return clearActiveRideMovement(rideId);
  if (!position || !route || route.isFallback) return;
  const plan = activeRideMovementPlan(ride);
  recordActiveRideMovement({ rideId, status, position, remainingDistanceKm: route.distanceKm, ...plan });
}
