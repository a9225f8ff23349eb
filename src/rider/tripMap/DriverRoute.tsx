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

/** Follows the driver's position, so that the screen does not have to: inside, only those who ask are drawn again. */
export function DriverRoute({ ride, children }: DriverRouteProps) {
  const position = useRideStore((state) => state.driverLocation);
  const isFocused = useIsFocused();
  const { etaMin, route } = useRiderRideEta(isFocused ? ride : null, position);
  useEffect(() => feedRideMovement(ride, position, route), [ride, position, route]); // shown outside the app, too

  const way = useMemo(() => ({ etaMin, route }), [etaMin, route]);
  return <DriverWayContext value={way}>{children}</DriverWayContext>;
}
