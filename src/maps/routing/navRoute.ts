import { bearingDeg, distanceMeters, isLatLng, type LatLng, projectOntoSegment } from '@/core/geo/geoMath';
import type { RoutePreview, RouteStep } from './directionsAnswer';

/** A straight piece of the route. */
export interface NavSegment {
  /** The index of its start in the route's coordinates. Some are missing, because equal coordinates make no segment. */
  index: number;
  start: LatLng;
  end: LatLng;
  /** From the beginning of the route to the segment's start. */
  offsetM: number;
  lengthM: number;
  heading: number;
}

/** A maneuver that is announced to the driver. */
export interface NavTurn {
  /** The same for the same maneuver at the same place, even if the route is fetched again. */
  key: string;
  /** From the beginning of the route. */
  atM: number;
  instruction: string;
  maneuver: string;
}

/** A route prepared for following a driver along it. */
export interface NavRoute {
  coordinates: LatLng[];
  segments: NavSegment[];
  turns: NavTurn[];
}

const SHORTEST_SEGMENT_M = 0.1;
const FARTHEST_STEP_M = 35;
const OUT_OF_REACH_DEGREES = 0.001; // a little over 100 m
const NEXT_TURN_M = 1;
const ON_THE_ROUTE_M = 1;

/** Null if the route cannot be followed, such as an estimate from the straight line. */
export function buildNavRoute(preview: RoutePreview | null): NavRoute | null {
  if (!preview || preview.isFallback || !preview.coordinates.every(isLatLng)) return null;
  const { coordinates, steps = [] } = preview;
  const segments = segmentsOf(coordinates);
  return segments.length > 0 ? { coordinates, segments, turns: turnsOf(steps, segments) } : null;
}

export const segmentEndM = ({ offsetM, lengthM }: NavSegment) => offsetM + lengthM;

function segmentsOf(coordinates: LatLng[]): NavSegment[] {
  const segments: NavSegment[] = [];
  let offsetM = 0;
  for (let index = 0; index < coordinates.length - 1; index++) {
    const [start, end] = [coordinates[index], coordinates[index + 1]];
    const lengthM = distanceMeters(start, end);
    if (lengthM < SHORTEST_SEGMENT_M) continue;
    segments.push({ index, start, end, offsetM, lengthM, heading: bearingDeg(start, end) });
    offsetM += lengthM;
  }
  return segments;
}

/** Finds the maneuvers among the steps, and their places on the route. A later one is always farther along. */
function turnsOf(steps: RouteStep[], segments: NavSegment[]): NavTurn[] {
  const turns: NavTurn[] = [];
  const seen = new Map<string, number>();
  let last = { atM: Number.NEGATIVE_INFINITY, segment: 0 };

  for (const step of steps) {
    const maneuver = normalizeManeuver(step.maneuver, step.instruction);
    if (!maneuver || !isLatLng(step.start)) continue;
    const place = maneuver === 'arrive' ? endOf(segments) : placeOnRoute(step.start, segments, last);
    if (!place) continue;

    last = place;
    const name = `${maneuver}:${step.start.lat.toFixed(5)},${step.start.lng.toFixed(5)}`;
    const count = (seen.get(name) ?? 0) + 1;
    seen.set(name, count);
    turns.push({
      key: `${name}:${count}`,
      atM: place.atM,
      instruction: localizedInstruction(step.instruction, maneuver),
      maneuver,
    });
  }
  return turns;
}

interface PlaceOnRoute {
  atM: number;
  segment: number;
}

const endOf = (segments: NavSegment[]): PlaceOnRoute => ({
  atM: segmentEndM(segments[segments.length - 1]),
  segment: segments.length - 1,
});

/** Where the route comes nearest to a point, after the previous turn. */
function placeOnRoute(point: LatLng, segments: NavSegment[], last: PlaceOnRoute): PlaceOnRoute | null {
  let nearest: PlaceOnRoute | null = null;
  let leastM = Number.POSITIVE_INFINITY;
  for (let segment = last.segment; segment < segments.length && leastM >= ON_THE_ROUTE_M; segment++) {
    const { start, end, offsetM, lengthM } = segments[segment];
    if (!isNear(point.lat, start.lat, end.lat) || !isNear(point.lng, start.lng, end.lng)) continue;
    const { fraction, distanceM } = projectOntoSegment(point, start, end);
    const atM = offsetM + lengthM * fraction;
    if (atM <= last.atM + NEXT_TURN_M || distanceM >= leastM) continue;
    leastM = distanceM;
    nearest = { atM, segment };
  }
  return leastM <= FARTHEST_STEP_M ? nearest : null;
}

/** A quick check that skips the segments far from the point, because routes may be long. */
const isNear = (value: number, start: number, end: number) =>
  value > Math.min(start, end) - OUT_OF_REACH_DEGREES && value < Math.max(start, end) + OUT_OF_REACH_DEGREES;

const TURN_KINDS = /left|right|merge|fork|roundabout|rotary|u-?turn/;

/** Finds the maneuver in the instruction if the provider names none. The first pattern that fits counts. */
const SPOKEN_MANEUVERS: [RegExp, string][] = [
  [/quay đầu|\bu[- ]?turn\b/, 'uturn'],
  [/vòng xoay|bùng binh|\broundabout\b/, 'roundabout'],
  [/(rẽ|sang|chếch|bên) trái|^(turn|keep|bear|slight) left\b/, 'left'],
  [/(rẽ|sang|chếch|bên) phải|^(turn|keep|bear|slight) right\b/, 'right'],
];

/** "arrive", "uturn", "roundabout", "left", "right" or the provider's own name of a turn. Null: not a maneuver. */
export function normalizeManeuver(maneuver: string | null | undefined, instruction: string): string | null {
  const words = instruction.toLowerCase();
  const name = (maneuver ?? '')
    .toLowerCase()
    .trim()
    .replace(/[\s_]+/g, '-');
  if (/^(bắt đầu|start|depart)/.test(words)) return null;
  if (/đã đến|arriv|destination|đến điểm đích/.test(words) || name.startsWith('arriv')) return 'arrive';
  if (TURN_KINDS.test(name)) return name;
  return SPOKEN_MANEUVERS.find(([pattern]) => pattern.test(words))?.[1] ?? null;
}

const ENGLISH =
  /^(turn|keep|bear|slight|sharp|make|enter|take|use|at|exit|merge|go|continue|head|follow)(?![\p{L}\p{N}_])/iu;

const INSTRUCTIONS: [RegExp, string][] = [
  [/u-?turn/, 'Quay đầu'],
  [/roundabout|rotary/, 'Đi vào vòng xoay'],
  [/left.*slight|slight.*left/, 'Chếch trái'],
  [/left/, 'Rẽ trái'],
  [/right.*slight|slight.*right/, 'Chếch phải'],
  [/right/, 'Rẽ phải'],
  [/merge/, 'Nhập làn'],
  [/fork/, 'Đi theo lộ trình tại điểm rẽ'],
];

/** What the driver reads and hears: the provider's words, unless they are English. */
export function localizedInstruction(instruction: string, maneuver: string): string {
  if (maneuver === 'arrive') return 'Sắp tới điểm đến';
  if (!ENGLISH.test(instruction)) return instruction;
  return INSTRUCTIONS.find(([pattern]) => pattern.test(maneuver))?.[1] ?? 'Đi thẳng';
}
