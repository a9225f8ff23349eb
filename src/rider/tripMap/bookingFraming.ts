import type { LatLng } from '@/core/geo/geoMath';
import { buildCameraPhaseKey, mapRouteCoordinates, pickupApproachZoom } from '@/maps/camera/rideCamera';
import type { GoongMapHandle, MapRegion } from '@/maps/map/mapTypes';
import type { RoutePreview } from '@/maps/routing/directionsAnswer';
import type { BookingPoints } from '@/rides/record/bookingTypes';
import type { Ride } from '@/rides/record/ride';
import { isRiderPaymentReady } from '@/rides/record/rideStatus';
import { isPickupRouteStatus } from '@/rides/record/rideStops';

export type View =
  | { around: LatLng; spanDegrees: number }
  /** Shows all points, with the middle of `focus` in the middle of the map. */
  | { points: LatLng[]; focus: LatLng[]; maxZoomLevel?: number };

export interface Framing {
  /** If this changes, the map is framed again, even if the rider has moved it. */
  occasion: string;
  /** If this changes, the map is framed again, unless the rider has moved it. "" while nothing more is known. */
  detail: string;
  view: View;
}

interface Shown {
  ride: Pick<Ride, 'id' | 'status' | 'intermediateDestinationArrivedAt' | 'paymentSummaryReadyAt'> | null;
  points: BookingPoints;
  /** The route of the trip; null until it is known. */
  route: RoutePreview | null;
  /** Where the driver is. */
  driver: LatLng | null;
  /** Where the rider is. */
  rider: LatLng | null;
}

/**
 * What the map shows of the trip. It is not framed again because the driver moves, or because the sheet or the insets
 * change.
 */
export function bookingFraming({ ride, points, route, driver, rider }: Shown): Framing | null {
  const { pickup, dropoff, intermediateDestination } = points;
  if (!pickup || !dropoff) return incompleteFraming(pickup ?? dropoff, rider);

  const isApproaching = isPickupRouteStatus(ride?.status);
  const occasion = buildCameraPhaseKey({
    status: isRiderPaymentReady(ride) ? 'payment' : ride?.status, // the sheet of the payment covers far more of the map
    activeRideId: ride?.id,
    pickup,
    dropoff,
    intermediateDestination,
    intermediateArrived: Boolean(ride?.intermediateDestinationArrivedAt),
    driverReady: isApproaching && driver !== null,
  });
  if (isApproaching) {
    const way = [driver ?? pickup, pickup];
    return {
      occasion,
      detail: '',
      view: { points: way, focus: way, maxZoomLevel: pickupApproachZoom(way[0], pickup) },
    };
  }

  const stops = intermediateDestination ? [pickup, intermediateDestination, dropoff] : [pickup, dropoff];
  const line = mapRouteCoordinates(route);
  return {
    occasion,
    detail: line.length > 0 ? 'route' : '',
    view: { points: [...line, ...stops], focus: stops },
  };
}

/**
 * Why the map must be framed again; null if it need not. It stays while the route is requested again for another
 * vehicle.
 */
export function reasonToFrame(next: Framing, framed: Framing | null): 'occasion' | 'detail' | null {
  if (next.occasion !== framed?.occasion) return 'occasion';
  return next.detail !== '' && next.detail !== framed.detail ? 'detail' : null;
}

const SAME_PLACE = 0.00001; // degrees

/** Until both ends of the trip are chosen, the map shows the one that is known, and the rider. */
function incompleteFraming(known: LatLng | null, rider: LatLng | null): Framing | null {
  const isRiderElsewhere =
    known && rider && (Math.abs(known.lat - rider.lat) > SAME_PLACE || Math.abs(known.lng - rider.lng) > SAME_PLACE);
  const only = known ?? rider;
  if (!only) return null;
  const occasion = known ? `from ${known.lat},${known.lng}` : 'rider';
  const detail = rider ? `${rider.lat.toFixed(3)},${rider.lng.toFixed(3)}` : ''; // changes after about 100 metres
  if (!isRiderElsewhere) return { occasion, detail, view: { around: only, spanDegrees: 0.006 } };
  return { occasion, detail, view: { points: [known, rider], focus: [known, rider] } };
}

export const regionAround = ({ lat, lng }: LatLng, spanDegrees: number): MapRegion => ({
  latitude: lat,
  longitude: lng,
  latitudeDelta: spanDegrees,
  longitudeDelta: spanDegrees,
});

export function showView(map: GoongMapHandle, view: View): void {
  if ('around' in view) map.animateToRegion(regionAround(view.around, view.spanDegrees), 450);
  else map.fitToCoordinates(view.points, { focus: view.focus, maxZoomLevel: view.maxZoomLevel });
}
