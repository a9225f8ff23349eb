import { haversineKm, type LatLng } from '@/core/geo/geoMath';
import { showAlert } from '@/platform/alert';
import type { BookingPoints } from '@/rides/record/bookingTypes';
import type { Ride } from '@/rides/record/ride';

/** Points closer together than this count as one place. There is no ride between them. */
export const MIN_POINT_SPACING_M = 100;

type Route = { [Field in keyof BookingPoints]: LatLng | null };

const areTooClose = (a: LatLng | null, b: LatLng | null) =>
  a !== null && b !== null && haversineKm(a, b) * 1000 < MIN_POINT_SPACING_M;

/**
 * Whether the stops of a route lie far enough apart; tells the rider when they do not. `ride` is the running ride whose
 * drop-off is being changed.
 */
export function validateRoutePointSpacing(route: Route, ride?: Ride | null): boolean {
  const problem = ride?.status === 'ON_RIDE' ? problemOnRide(route, ride) : problemBeforeRide(route);
  if (problem) showAlert(problem.title, problem.message);
  return !problem;
}

/** Once the rider is on the way the pickup no longer matters, nor does a first destination that was reached. */
function problemOnRide({ intermediateDestination, dropoff }: Route, ride: Ride) {
  if (ride.intermediateDestinationArrivedAt || !areTooClose(intermediateDestination, dropoff)) return null;
  return {
    title: 'Hai điểm trả quá gần',
    message: 'Điểm trả 1 chưa đến và Điểm trả 2 phải cách nhau ít nhất 100 m.',
  };
}

function problemBeforeRide({ pickup, intermediateDestination, dropoff }: Route) {
  if (areTooClose(pickup, intermediateDestination ?? dropoff))
    return {
      title: 'Điểm đón và điểm đến quá gần',
      message: 'Điểm đón và điểm đến đầu tiên phải cách nhau ít nhất 100 m.',
    };
  if (areTooClose(intermediateDestination, dropoff))
    return {
      title: 'Hai điểm trả bị trùng',
      message: 'Điểm trả 1 và Điểm trả 2 phải khác nhau và cách nhau ít nhất 100 m.',
    };
  return null;
}
