import type { LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import { mapRouteCoordinates } from '@/maps/camera/rideCamera';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import type { Ride } from '@/rides/record/ride';
import { mapStops, type RelayMapStop, relayMapStops } from '@/rides/record/rideStops';
import type { RidePhase } from '../screen/ridePhase';

export type TripStop = Omit<RelayMapStop, 'number'> & { number?: number };

/** Numbered through both rides, when this one would follow another. */
export const tripStops = (ride: Ride, runningRide: Ride | null): TripStop[] =>
  runningRide ? relayMapStops(runningRide, ride) : mapStops(ride);

interface Shown {
  ride: Ride;
  phase: RidePhase;
  /** The ride would follow another one, which is known a little later. */
  isRelay: boolean;
  runningRide: Ride | null;
  driver: LocationFix | null;
  /** Whether the driver's position is of now. */
  isDriverFresh: boolean;
  /** Of the whole trip. */
  route: RoutePreview | null;
}

interface Framing {
  /** With another key the map is framed anew; in between it stays where the driver has moved it. */
  key: string;
  points: LatLng[];
  focus: LatLng[];
  zoomLevel?: number;
}

const STREET_ZOOM = 16;

/** What the map shows as long as it does not follow the driver: the streets around them, before a ride the whole trip. */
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
