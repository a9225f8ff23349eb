export interface LatLng {
  lat: number;
  lng: number;
}

/** Whether a value from outside the app is a point on earth. Maps fail with any other value. */
export function isLatLng(value: unknown): value is LatLng {
  const { lat, lng } = (value ?? {}) as Partial<Record<keyof LatLng, unknown>>;
  return typeof lat === 'number' && typeof lng === 'number' && Math.abs(lat) <= 90 && Math.abs(lng) <= 180;
}

export interface SegmentProjection {
  /** The nearest point of the segment. */
  coordinate: LatLng;
  /** Where that point lies, 0 at the segment's start, 1 at its end. */
  fraction: number;
  /** In scaled degrees squared, only for comparing segments. */
  distanceSquared: number;
  distanceM: number;
}

// `distanceMeters` uses the map's earth radius, `haversineKm` the mean one. Keep both: prices and texts rely on them.
const MAP_EARTH_RADIUS_M = 6_378_137;
const MEAN_EARTH_RADIUS_M = 6_371_000;
const STRAIGHT_LINE_SPEED_KMH = 25;

const radians = (degrees: number) => (degrees * Math.PI) / 180;

function greatCircle(a: LatLng, b: LatLng, radius: number): number {
  const sinLat = Math.sin(radians(b.lat - a.lat) / 2);
  const sinLng = Math.sin(radians(b.lng - a.lng) / 2);
  const h = sinLat ** 2 + Math.cos(radians(a.lat)) * Math.cos(radians(b.lat)) * sinLng ** 2;
  return 2 * radius * Math.asin(Math.min(1, Math.sqrt(h)));
}

export function distanceMeters(a: LatLng, b: LatLng): number {
  return greatCircle(a, b, MAP_EARTH_RADIUS_M);
}

export function haversineKm(a: LatLng, b: LatLng): number {
  return greatCircle(a, b, MEAN_EARTH_RADIUS_M) / 1000;
}

/** Whether two points are within a metre of each other: servers may round the points that they store. */
export const isSamePoint = (a: LatLng, b: LatLng): boolean => haversineKm(a, b) <= 0.001;

/** A guess from the straight line, for when no route is known. */
export function estimateDrivingMinutes(a: LatLng, b: LatLng): number {
  return Math.max(1, Math.round((haversineKm(a, b) / STRAIGHT_LINE_SPEED_KMH) * 60));
}

export function projectOntoSegment(point: LatLng, start: LatLng, end: LatLng): SegmentProjection {
  const lngScale = Math.cos(radians(point.lat)); // a local plane: degrees of longitude shrink towards the poles
  const fromPoint = { x: (start.lng - point.lng) * lngScale, y: start.lat - point.lat };
  const along = { x: (end.lng - start.lng) * lngScale, y: end.lat - start.lat };
  const lengthSquared = along.x ** 2 + along.y ** 2;
  const nearest = -(fromPoint.x * along.x + fromPoint.y * along.y) / lengthSquared;
  const fraction = lengthSquared > 0 ? Math.min(1, Math.max(0, nearest)) : 0;

  const distanceSquared = (fromPoint.x + fraction * along.x) ** 2 + (fromPoint.y + fraction * along.y) ** 2;
  return {
    coordinate: {
      lat: start.lat + fraction * (end.lat - start.lat),
      lng: start.lng + fraction * (end.lng - start.lng),
    },
    fraction,
    distanceSquared,
    distanceM: radians(Math.sqrt(distanceSquared)) * MAP_EARTH_RADIUS_M,
  };
}

/**
 * The part of a route that is still ahead, from the vertex nearest to the position. With `preserveCurrentSegment`
 * the segment that the vehicle is on stays whole.
 */
export function trimRouteFromPosition<Vertex extends LatLng>(
  route: Vertex[],
  position: LatLng,
  { preserveCurrentSegment = false } = {},
): Vertex[] {
  if (route.length < 2) return route;
  return route.slice(preserveCurrentSegment ? currentSegment(route, position) : nearestVertex(route, position));
}

function nearestVertex(route: LatLng[], position: LatLng): number {
  let nearest = 0;
  let leastM = Number.POSITIVE_INFINITY;
  route.forEach((vertex, index) => {
    const distanceM = distanceMeters(vertex, position);
    if (distanceM >= leastM) return;
    leastM = distanceM;
    nearest = index;
  });
  return nearest;
}

/** Start of the segment nearest to the position, or its end once that is reached. */
function currentSegment(route: LatLng[], position: LatLng): number {
  let cut = 0;
  let least = Number.POSITIVE_INFINITY;
  for (let index = 0; index < route.length - 1; index++) {
    const { distanceSquared, fraction } = projectOntoSegment(position, route[index], route[index + 1]);
    if (distanceSquared >= least) continue;
    least = distanceSquared;
    cut = fraction === 1 ? index + 1 : index;
  }
  return cut;
}

/** Initial bearing in degrees clockwise from north, below 360. */
export function bearingDeg(from: LatLng, to: LatLng): number {
  const fromLat = radians(from.lat);
  const toLat = radians(to.lat);
  const deltaLng = radians(to.lng - from.lng);
  const east = Math.sin(deltaLng) * Math.cos(toLat);
  const north = Math.cos(fromLat) * Math.sin(toLat) - Math.sin(fromLat) * Math.cos(toLat) * Math.cos(deltaLng);
  return ((Math.atan2(east, north) * 180) / Math.PI + 360) % 360;
}
