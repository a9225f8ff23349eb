import { rowsIn } from '@/core/api/answerFields';
import { isRecord, readText } from '@/core/api/readFields';
import { isLatLng, type LatLng } from '@/core/geo/geoMath';

export interface RouteStep {
  /** Without markup, never empty. */
  instruction: string;
  maneuver: string | null;
  distanceM: number;
  durationSec: number;
  start: LatLng;
  end: LatLng;
}

/** The way between two points, as maps draw it and arrival times are computed from it. */
export interface RoutePreview {
  /** Empty when only the straight line is known. */
  coordinates: LatLng[];
  distanceKm: number;
  durationMin: number;
  /** An estimate from the straight line: no line is drawn for it. */
  isFallback: boolean;
  /** Absent on a fallback and on a route joined from two legs. */
  vehicleMode?: VehicleMode;
  /** Present when there is at least one. */
  steps?: RouteStep[];
}

export type VehicleMode = 'motorcycle' | 'car';

/** The provider's answer. Any part of it may be missing. */
export interface DirectionsAnswer {
  routes?: { overview_polyline?: { points?: string }; legs?: DirectionLeg[] }[];
}

interface DirectionLeg {
  distance?: { value?: number };
  duration?: { value?: number };
  steps?: unknown;
}

const POLYLINE_UNITS_PER_DEGREE = 100_000;
const SAME_POINT_DEGREES = 0.00001;

/** The first route of the answer, or null if it has no usable line or distance. */
export function readRoute({ routes }: DirectionsAnswer, vehicleMode: VehicleMode): RoutePreview | null {
  const { overview_polyline: line, legs = [] } = routes?.[0] ?? {};
  const coordinates = decodePolyline(line?.points ?? '');
  if (coordinates.length < 2 || !coordinates.every(isLatLng) || legs.length === 0 || !legs.every(isDrivable))
    return null;
  const steps = legs.flatMap((leg) => parseSteps(leg.steps) ?? []);
  return {
    coordinates,
    ...sumDirectionLegs(legs),
    isFallback: false,
    vehicleMode,
    ...(steps.length > 0 ? { steps } : {}),
  };
}

function isDrivable({ distance, duration }: DirectionLeg): boolean {
  const [metres, seconds] = [distance?.value ?? Number.NaN, duration?.value ?? Number.NaN];
  return Number.isFinite(metres) && metres > 0 && Number.isFinite(seconds) && seconds >= 0;
}

/** Reads the published Encoded Polyline Algorithm Format with 5 decimal places. */
export function decodePolyline(text: string): LatLng[] {
  let position = 0;
  const nextDifference = () => {
    let value = 0;
    let shift = 0;
    let chunk: number;
    do {
      chunk = text.charCodeAt(position++) - 63;
      value |= (chunk & 31) << shift;
      shift += 5;
    } while (chunk >= 32);
    return value & 1 ? ~(value >> 1) : value >> 1;
  };

  const points: LatLng[] = [];
  let lat = 0;
  let lng = 0;
  while (position < text.length) {
    lat += nextDifference();
    lng += nextDifference();
    points.push({ lat: lat / POLYLINE_UNITS_PER_DEGREE, lng: lng / POLYLINE_UNITS_PER_DEGREE });
  }
  return points;
}

/** The steps that can be shown and followed. Undefined if there are none. */
export function parseSteps(steps: unknown): RouteStep[] | undefined {
  const usable = rowsIn(steps, readStep);
  return usable.length > 0 ? usable : undefined;
}

function readStep(step: unknown): RouteStep | null {
  if (!isRecord(step)) return null;
  const instruction = plainText(readText(step.html_instructions) ?? '');
  const { start_location: start, end_location: end } = step;
  if (!instruction || !isLatLng(start) || !isLatLng(end)) return null;
  return {
    instruction,
    maneuver: readText(step.maneuver)?.trim() || null,
    distanceM: amountOf(step.distance),
    durationSec: amountOf(step.duration),
    start: { lat: start.lat, lng: start.lng },
    end: { lat: end.lat, lng: end.lng },
  };
}

const plainText = (html: string) =>
  html
    .replace(/<[^>]*>|&nbsp;/gi, ' ')
    .replace(/\s+/g, ' ')
    .trim();

const amountOf = (measure: unknown) => (isRecord(measure) && typeof measure.value === 'number' ? measure.value : 0);

export function sumDirectionLegs(legs: DirectionLeg[]): Pick<RoutePreview, 'distanceKm' | 'durationMin'> {
  const sum = (field: 'distance' | 'duration') => legs.reduce((total, leg) => total + (leg[field]?.value ?? 0), 0);
  return { distanceKm: sum('distance') / 1000, durationMin: sum('duration') / 60 };
}

/** Two lines as one; the point where they meet counts once. */
export function mergeRouteCoordinates(first: LatLng[], second: LatLng[]): LatLng[] {
  const end = first.at(-1);
  const start = second[0];
  if (!end || !start) return end ? first : second;
  const meet = Math.abs(end.lat - start.lat) < SAME_POINT_DEGREES && Math.abs(end.lng - start.lng) < SAME_POINT_DEGREES;
  return [...first, ...(meet ? second.slice(1) : second)];
}

const latLngText = ({ lat, lng }: LatLng) => `${lat},${lng}`;

/** The points still ahead, in the provider's notation. */
export const buildOrderedDestination = (destination: LatLng, via?: LatLng | null): string =>
  [via, destination].flatMap((point) => (point ? latLngText(point) : [])).join(';');
