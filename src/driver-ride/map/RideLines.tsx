import { useMemo } from 'react';
import { type LatLng, trimRouteFromPosition } from '@/core/geo/geoMath';
import { mapRouteCoordinates } from '@/maps/camera/rideCamera';
import { GoongRouteLine } from '@/maps/markers/GoongRouteLine';
import type { Ride } from '@/rides/record/ride';
import { useRideGuide } from './RideGuide';
import { guidingRoute } from './rideRoutes';

interface Props {
  ride: Ride;
  /** The ride would follow another one, so its route does not begin at the driver. */
  isRelay: boolean;
}

/** The route to the next point. */
export function RideLines({ ride, isRelay }: Props) {
  const { position, route, guidance } = useRideGuide();
  const ahead = useWayAhead(mapRouteCoordinates(route), isRelay ? null : position);

  if (!guidance) {
    if (ride.status === 'SEARCHING') return null; // an offer shows the trip itself
    const id = ride.status === 'ON_RIDE' ? 'enroute-route' : 'approach-route';
    return <GoongRouteLine id={id} coordinates={ahead} opacity={0.85} width={6} />;
  }
  const { progress, offRoute, hasBegun } = guidance;
  if (offRoute && hasBegun) return null;
  if (!progress) {
    const whole = (offRoute ? null : guidance.route?.coordinates) ?? mapRouteCoordinates(guidingRoute(ride, route));
    return <GoongRouteLine id="nav-full" coordinates={whole} opacity={0.9} width={6} />;
  }
  return (
    <>
      <GoongRouteLine id="nav-traveled" coordinates={progress.traveled} opacity={0.28} width={5} />
      <GoongRouteLine id="nav-remaining" coordinates={progress.remaining} opacity={0.95} width={6} />
    </>
  );
}

/** The route from the driver's street on. The list changes only when they reach the next one, so little is drawn again. */
function useWayAhead(route: LatLng[], position: LatLng | null): LatLng[] {
  const ahead = position ? trimRouteFromPosition(route, position, { preserveCurrentSegment: true }) : route;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the length says where the route was cut
  return useMemo(() => ahead, [route, ahead.length]);
}
