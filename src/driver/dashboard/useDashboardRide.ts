import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';
import { useDriverRideEta } from '@/maps/routing/useRideRouteEta';
import { recordActiveRideMovement } from '@/rides/live/rideMovement';
import type { Ride } from '@/rides/record/ride';
import { activeRideMovementPlan } from '@/rides/record/rideRoutePlans';
import { useHome } from './home';
import { useSeenLocation } from './useSeenLocation';

/** How long the running ride still takes to its next point. What is left of the way also feeds the phone's live view. */
export function useDashboardRide(ride: Ride) {
  const isFocused = useIsFocused();
  const driver = useSeenLocation();
  const isFollowed = useHome(({ gates }) => gates.locationActive && gates.isOnRide);
  const { etaMin, target, route } = useDriverRideEta(isFollowed && isFocused ? ride : null, driver);

  useEffect(() => {
    const { id: rideId, status } = ride;
    const isDriving = status === 'ACCEPTED' || status === 'ON_RIDE';
    if (!isFollowed || !isDriving || !driver || !route || route.isFallback) return;
    const plan = activeRideMovementPlan(ride);
    recordActiveRideMovement({ rideId, status, position: driver, remainingDistanceKm: route.distanceKm, ...plan });
  }, [ride, isFollowed, driver, route]);

  return { etaMin, target };
}
