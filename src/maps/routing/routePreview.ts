/*
 * Finds a route for a list of points by trying vehicle modes in order, and falls back to a
 * straight-line estimate. Public calls become a request with a key, and `findOnce` answers it from
 * the memory, from a search already running, or by a new search. A journey through a stop goes
 * back through `findOnce` for each leg, so legs are shared and cached like other routes. Failures
 * travel as null between the inner functions and end as a preview with `isFallback` set.
 */
import { haversineKm, type LatLng } from '@/core/geo/geoMath';
import { resolveCachedVehicleCategory } from '@/rides/vehicles/vehicleCategories';
import type { VehicleType } from '@/rides/vehicles/vehicleKeys';
import { createAnswerMemory } from '../places/answerMemory';
import {
  fetchGoong,
  isGoongRateLimited,
  reportGoongOk,
  reportGoongRateLimited,
  withinProviderLimit,
} from '../places/goongRequest';
import { GOONG_API_KEY } from '../places/providerSettings';
import {
  buildOrderedDestination,
  mergeRouteCoordinates,
  type RoutePreview,
  readRoute,
  type VehicleMode,
} from './directionsAnswer';

const REQUESTS: Record<VehicleMode, { path: string; vehicle: string }> = {
  motorcycle: { path: '/v2/direction', vehicle: 'bike' },
  car: { path: '/Direction', vehicle: 'car' },
};
const STRAIGHT_LINE_SPEED_KMH = 25;

/**
 * `modes` must agree with the vehicle part of `key`, since whoever asks with the same key gets the
 * same answer.
 */
interface RouteRequest {
  /** Origin, an optional stop, destination. */
  points: LatLng[];
  /** Tried in this order. */
  modes: VehicleMode[];
  key: string;
}

/**
 * Holds found routes only. Estimates stay out, so the next call asks the provider again.
 */
const routes = createAnswerMemory<RoutePreview>(100, 20_000);
/**
 * Searches not yet finished, by the same keys as `routes`.
 */
const running = new Map<string, Promise<RoutePreview>>();

/** The way to drive, through a stop if there is one. Never fails: the last resort is an estimate. */
export function getRoutePreview(
  origin: LatLng,
  destination: LatLng,
  vehicleType?: VehicleType | null,
  via?: LatLng | null,
): Promise<RoutePreview> {
  const category = resolveCachedVehicleCategory(vehicleType);
  const points = via ? [origin, via, destination] : [origin, destination];
  // A bike may fall back to a car route, which is better than a straight line.
  const modes: VehicleMode[] = category === 'bike' ? ['motorcycle', 'car'] : ['car'];
  // Four decimals, about 11 m of latitude, let slightly different positions share a route. The key
  // names the category and not the mode, because a bike's answer may be a car route.
  return findOnce({ points, modes, key: routeKey(points, 4, category) });
}

/** The driver's way to the pickup, by the vehicle's own mode only. */
export function getPickupRoutePreview(
  origin: LatLng,
  destination: LatLng,
  vehicleType?: VehicleType | null,
): Promise<RoutePreview> {
  const isBike = resolveCachedVehicleCategory(vehicleType) === 'bike';
  return findOnce(singleMode([origin, destination], isBike ? 'motorcycle' : 'car'));
}

/**
 * Six decimals keep the ends of a leg exact. The mode in the key keeps a car route found for a
 * bike away from callers who want a motorcycle route only.
 */
const singleMode = (points: LatLng[], mode: VehicleMode): RouteRequest => ({
  points,
  modes: [mode],
  key: routeKey(points, 6, mode),
});

const routeKey = (points: LatLng[], decimals: number, vehicle: string) =>
  `${points.map(({ lat, lng }) => `${lat.toFixed(decimals)},${lng.toFixed(decimals)}`).join('>')}|${vehicle}`;

function findOnce(request: RouteRequest): Promise<RoutePreview> {
  const { key } = request;
  const known = routes.get(key);
  if (known) return Promise.resolve(known);
  // `finally` runs later than the `set` below, so the entry is removed after it was stored. It
  // also goes when the result is an estimate, which allows a new attempt.
  const found = running.get(key) ?? find(request).finally(() => running.delete(key));
  running.set(key, found);
  return found;
}

async function find({ points, modes, key }: RouteRequest): Promise<RoutePreview> {
  for (const mode of modes) {
    // With a stop, both legs must succeed in one mode before the route counts. Otherwise the next
    // mode is tried for the whole journey.
    const route = points.length > 2 ? await findThroughStop(points, mode) : await requestRoute(points, mode);
    if (!route) continue;
    routes.set(key, route);
    return route;
  }
  return straightLine(points);
}

/** Requests both legs at once. Each of them is also cached by itself. */
async function findThroughStop([origin, stop, destination]: LatLng[], mode: VehicleMode): Promise<RoutePreview | null> {
  // The leg keys have two points and the journey's has three, so this never waits for its own
  // entry in `running`.
  const [first, second] = await Promise.all([
    findOnce(singleMode([origin, stop], mode)),
    findOnce(singleMode([stop, destination], mode)),
  ]);
  // A missing leg arrives as an estimate, not as an error. Joining it would pass off a
  // straight-line distance as a route.
  if (first.isFallback || second.isFallback) return null;
  const steps = [...(first.steps ?? []), ...(second.steps ?? [])];
  return {
    coordinates: mergeRouteCoordinates(first.coordinates, second.coordinates),
    distanceKm: first.distanceKm + second.distanceKm,
    durationMin: first.durationMin + second.durationMin,
    isFallback: false,
    ...(steps.length > 0 ? { steps } : {}),
  };
}

/** The provider's route. Null if it has none, limits requests or does not answer. */
async function requestRoute([origin, destination]: LatLng[], mode: VehicleMode): Promise<RoutePreview | null> {
  // Checked for each mode, so after a 429 for the motorcycle the car isn't requested either.
  if (!GOONG_API_KEY || isGoongRateLimited()) return null;
  const { path, vehicle } = REQUESTS[mode];
  const query = { origin: buildOrderedDestination(origin), destination: buildOrderedDestination(destination), vehicle };
  try {
    // The `await` is needed: without it a rejected promise would leave this function without
    // reaching the `catch`.
    return await withinProviderLimit(async (signal) => {
      const response = await fetchGoong(path, query, signal);
      if (response.status === 429) reportGoongRateLimited();
      if (!response.ok) return null;
      const route = readRoute(await response.json(), mode);
      // Success is reported only for a route that could be read, not for each answer with a good
      // status.
      if (route) reportGoongOk();
      return route;
    });
  } catch {
    return null;
  }
}

function straightLine(points: LatLng[]): RoutePreview {
  // `slice(1)` shifts the index by one, so `points[index]` is the point before `point`. For three
  // points this adds origin to stop and stop to destination.
  const distanceKm = points.slice(1).reduce((km, point, index) => km + haversineKm(points[index], point), 0);
  // 12.5 km give 30 minutes. Very short ways are raised to 1, so 0 is never shown.
  const durationMin = Math.max(1, Math.round((distanceKm / STRAIGHT_LINE_SPEED_KMH) * 60));
  // The empty line tells callers there is nothing to draw or follow; only the numbers are
  // estimated.
  return { coordinates: [], distanceKm, durationMin, isFallback: true };
}
