import { useIsFocused } from '@react-navigation/native';
import { createContext, type ReactNode, useContext, useEffect, useMemo } from 'react';
import { type RideRouteEta, useRiderRideEta } from '@/maps/routing/useRideRouteEta';
import { feedRideMovement } from '@/rides/live/rideMovement';
import type { Ride } from '@/rides/record/ride';
import { useRideStore } from '@/rides/store/rideStore';

type DriverWay = Pick<RideRouteEta, 'etaMin' | 'route'>;

const DriverWayContext = createContext<DriverWay>({ etaMin: null, route: null });

/** The way that the driver still has to go, and how long it takes. */
export const useDriverRoute = (): DriverWay => useContext(DriverWayContext);

interface DriverRouteProps {
  ride: Ride | null;
  children: ReactNode;
}

/**
 * Follows the driver's position for the whole screen. A new position only redraws the components that use
 * `useDriverRoute`.
 */
export function DriverRoute({ ride, children }: DriverRouteProps) {
  const position = useRideStore((state) => state.driverLocation);
  const isFocused = useIsFocused();
  const { etaMin, route } = useRiderRideEta(isFocused ? ride : null, position);
  // The phone also shows the progress outside the app.
  useEffect(() => feedRideMovement(ride, position, route), [ride, position, route]);

  const way = useMemo(() => ({ etaMin, route }), [etaMin, route]);
  return <DriverWayContext value={way}>{children}</DriverWayContext>;
}
