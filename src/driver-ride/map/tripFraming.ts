import type { LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import { mapRouteCoordinates } from '@/maps/camera/rideCamera';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import type { Ride } from '@/rides/record/ride';
import { mapStops, type RelayMapStop, relayMapStops } from '@/rides/record/rideStops';
import type { RidePhase } from '../screen/ridePhase';

export type TripStop = Omit<RelayMapStop, 'number'> & { number?: number };

/** If this ride would follow another one, the stops are numbered through both. */
export const tripStops = (ride: Ride, runningRide: Ride | null): TripStop[] =>
  runningRide ? relayMapStops(runningRide, ride) : mapStops(ride);

interface Shown {
  ride: Ride;
  phase: RidePhase;
  /** The ride would follow another one, which becomes known a little later. */
  isRelay: boolean;
  runningRide: Ride | null;
  driver: LocationFix | null;
  /** Whether the driver's position is recent. */
  isDriverFresh: boolean;
  /** The route of the whole trip. */
  route: RoutePreview | null;
}

interface Framing {
  /** When it changes, the map is framed again. Until then it stays where the driver has moved it. */
  key: string;
  points: LatLng[];
  focus: LatLng[];
  zoomLevel?: number;
}

const STREET_ZOOM = 16;

/**
 * What the map shows while it does not follow the driver: during a ride the streets around them, before it the whole trip.
 */
export function tripFraming({
  ride,
  phase,
  isRelay,
  runningRide,
  driver,
  isDriverFresh,
  route,
}: Shown): Framing | null {
  const stops = tripStops(ride, runningRide).map(({ coordinate }) => coordinate);
  const occasion = [ride.id, ride.status, stops];
  if (phase === 'running' && !isRelay) {
    if (!driver || !isDriverFresh) return null;
    const key = JSON.stringify([occasion, ride.intermediateDestinationArrivedAt]);
    return { key, points: [driver], focus: [driver], zoomLevel: STREET_ZOOM };
  }
  const line = mapRouteCoordinates(route);
  const focus = runningRide && driver ? [driver, ...stops] : stops;
  return { key: JSON.stringify([occasion, focus.length, line.length > 0]), points: [...line, ...focus], focus };
}
