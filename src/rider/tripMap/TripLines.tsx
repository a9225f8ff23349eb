/*
 * Chooses one of two lines by the ride's status: the driver's remaining way from the context
 * during the approach, otherwise the trip's route from the props.
 */
import { mapRouteCoordinates } from '@/maps/camera/rideCamera';
import { GoongRouteLine } from '@/maps/markers/GoongRouteLine';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import type { Ride } from '@/rides/record/ride';
import { isPickupRouteStatus } from '@/rides/record/rideStops';
import { useDriverRoute } from './DriverRoute';

interface TripLinesProps {
  ride: Ride | null;
  /** The route of the trip. */
  route: RoutePreview | null;
}

/** Draws the driver's way to the rider, and later the trip. */
export function TripLines({ ride, route }: TripLinesProps) {
  if (isPickupRouteStatus(ride?.status)) return <ApproachLine />;
  const width = ride?.status === 'ON_RIDE' ? 5 : 4;
  return <GoongRouteLine id="trip-route" coordinates={mapRouteCoordinates(route)} opacity={0.85} width={width} />;
}

/**
 * Reads the context in a component of its own, so a new driver route redraws this line without
 * rendering `TripLines` again.
 */
function ApproachLine() {
  const { route } = useDriverRoute();
  return <GoongRouteLine id="driver-to-pickup-route" coordinates={mapRouteCoordinates(route)} opacity={0.65} />;
}
