import { bearingDeg, distanceMeters, type LatLng, projectOntoSegment } from '@/core/geo/geoMath';
import { isValidHeading } from '@/core/geo/heading';
import type { LocationFix } from '@/core/geo/locationFix';
import { isAccurateNavFix, NAV_FIX_MAX_AGE_MS, wasClockPutBack } from './navFixes';
import { type NavRoute, type NavSegment, segmentEndM } from './navRoute';

/** Where the driver is on the route. */
export interface NavMatch {
  segmentIndex: number;
  point: LatLng;
  /** From the beginning of the route. */
  atM: number;
  heading: number;
}

/** The route, split where the driver is. */
export interface NavProgress {
  traveled: LatLng[];
  remaining: LatLng[];
}

/** How far a driver has come. A step that changes nothing returns the same object. */
export interface NavTrackingState {
  route: NavRoute | null;
  match: NavMatch | null;
  fix: LocationFix | null;
  /** The fix from which the present movement is measured. */
  courseAnchor: LocationFix | null;
  /** The direction of the last movement. */
  course: number | null;
  /** New fixes in a row that were not on the route, 3 at most. */
  misses: number;
  /** Of the next turn. */
  turnIndex: number;
}

export const initialNavTracking: NavTrackingState = {
  route: null,
  match: null,
  fix: null,
  courseAnchor: null,
  course: null,
  misses: 0,
  turnIndex: 0,
};

const OFF_ROUTE_MISSES = 3;
const PASSED_TURN_M = 5;
const LARGEST_BEARING_DIFFERENCE = 105;

export const navIsOffRoute = ({ misses }: NavTrackingState): boolean => misses === OFF_ROUTE_MISSES;

/** Takes a new fix, a new route, or both. Drivers who are on their route keep it. */
export function advanceNavTracking(
  state: NavTrackingState,
  fix: LocationFix,
  newRoute: NavRoute | null = null,
): NavTrackingState {
  if (!isAccurateNavFix(fix) || isOlder(fix, state.fix)) return state;
  const isSameFix = fix === state.fix || (fix.sampledAt !== undefined && fix.sampledAt === state.fix?.sampledAt);
  const candidate = newRoute !== state.route ? newRoute : null;
  const gainsTurns = hasTurns(candidate) && !hasTurns(state.route);
  if (isSameFix && (!candidate || (state.route && !navIsOffRoute(state) && !gainsTurns))) return state;

  const movement = measureMovement(state, fix);
  const heading = movement.isFresh ? movement.course : travelHeading(state, fix, isSameFix);
  const followed = isSameFix ? state : followRoute(state, fix, heading);
  const adopted = candidate && adoptRoute(followed, candidate, gainsTurns, fix, heading);

  const { route, match, misses, turnIndex } = adopted ?? followed;
  const { courseAnchor, course } = movement;
  const isOnRoute = route && match && misses === 0;
  return {
    route,
    match,
    fix,
    courseAnchor,
    course,
    misses,
    turnIndex: isOnRoute ? nextTurn(route, match, turnIndex) : turnIndex,
  };
}

function isOlder(fix: LocationFix, than: LocationFix | null): boolean {
  if (fix.sampledAt === undefined || than?.sampledAt === undefined) return false;
  const passedMs = fix.sampledAt - than.sampledAt;
  return passedMs < 0 && !wasClockPutBack(passedMs);
}

const hasTurns = (route: NavRoute | null) => route?.turns.some(({ maneuver }) => maneuver !== 'arrive') ?? false;

type Movement = Pick<NavTrackingState, 'courseAnchor' | 'course'> & { isFresh?: boolean };

/** Adds up short moves until they show a direction. */
function measureMovement({ courseAnchor, course }: NavTrackingState, fix: LocationFix): Movement {
  const anchor = courseAnchor ?? fix;
  const isSlow = (fix.sampledAt ?? 0) - (anchor.sampledAt ?? 0) > NAV_FIX_MAX_AGE_MS;
  const hasMoved = distanceMeters(anchor, fix) >= Math.max(7, 0.8 * (fix.accuracy ?? 0));
  if (isSlow) return { courseAnchor: fix, course };
  return hasMoved
    ? { courseAnchor: fix, course: bearingDeg(anchor, fix), isFresh: true }
    : { courseAnchor: anchor, course };
}

/** Without a new movement the device's heading counts. If the driver stands still, it does not: it is random then. */
function travelHeading(state: NavTrackingState, fix: LocationFix, isSameFix: boolean): number | null {
  if (isSameFix && state.course !== null) return state.course;
  const hasMoved = state.fix !== null && distanceMeters(state.fix, fix) >= 3;
  return hasMoved && isValidHeading(fix.heading) ? fix.heading : null;
}

type RouteState = Pick<NavTrackingState, 'route' | 'match' | 'misses' | 'turnIndex'>;

function followRoute(state: NavTrackingState, fix: LocationFix, heading: number | null): RouteState {
  const { route, match, misses, turnIndex } = state;
  if (!route) return state;
  const found = matchRoute(route, fix, match, heading);
  return found
    ? { route, match: found, misses: 0, turnIndex }
    : { route, match, misses: Math.min(OFF_ROUTE_MISSES, misses + 1), turnIndex };
}

/** The state on the new route, or null if the present route stays. */
function adoptRoute(
  { route, match, misses }: RouteState,
  candidate: NavRoute,
  gainsTurns: boolean,
  fix: LocationFix,
  heading: number | null,
): RouteState | null {
  const isOffRoute = misses === OFF_ROUTE_MISSES;
  if (route && !isOffRoute && !gainsTurns) return null;
  const found = matchRoute(candidate, fix, null, heading);
  const isWanted = !route || (found && (isOffRoute || (gainsTurns && match && isSamePlace(found, match))));
  return isWanted ? { route: candidate, match: found, misses: found ? 0 : 1, turnIndex: 0 } : null;
}

const isSamePlace = (a: NavMatch, b: NavMatch) =>
  distanceMeters(a.point, b.point) <= 12 && bearingDifference(a.heading, b.heading) <= 35;

const bearingDifference = (a: number, b: number) => Math.abs(((a - b + 540) % 360) - 180);

/** A turn counts as passed a few metres after it. The arrival never counts as passed. */
function nextTurn({ turns }: NavRoute, { atM }: NavMatch, from: number): number {
  let index = from;
  while (index < turns.length && turns[index].maneuver !== 'arrive' && atM > turns[index].atM + PASSED_TURN_M) index++;
  return index;
}

/**
 * The place on the route that fits a position best. It is near the previous place and never behind it. Null if the
 * position is not on the route, or the driver goes another way.
 */
export function matchRoute(
  route: NavRoute,
  fix: LocationFix,
  previous: NavMatch | null = null,
  heading: number | null = null,
): NavMatch | null {
  const toleranceM = Math.min(40, Math.max(17, 1.25 * (fix.accuracy ?? 0)));
  const movedM = distanceMeters(previous?.point ?? route.segments[0].start, fix);
  const fromM = previous ? previous.atM - 14 : 0;
  const toM = (previous?.atM ?? 0) + Math.max(previous ? 42 : 85, 1.65 * movedM + 25);

  let best: NavMatch | null = null;
  let bestScore = Number.POSITIVE_INFINITY;
  for (let i = firstSegmentReaching(fromM, route.segments); i < route.segments.length; i++) {
    const segment = route.segments[i];
    if (segment.offsetM > toM) break;
    const { coordinate, fraction, distanceM } = projectOntoSegment(fix, segment.start, segment.end);
    const atM = segment.offsetM + segment.lengthM * fraction;
    const turnedBy = heading === null ? 0 : bearingDifference(segment.heading, heading);
    if (atM < fromM || atM > toM || distanceM > toleranceM || turnedBy > LARGEST_BEARING_DIFFERENCE) continue;

    const score = distanceM + 0.13 * turnedBy + 0.06 * (atM - fromM);
    if (score >= bestScore) continue;
    bestScore = score;
    best = { segmentIndex: segment.index, point: coordinate, atM, heading: segment.heading };
  }
  return best && previous && !isAhead(best, previous) ? previous : best;
}

/**
 * Positions vary a little even if the driver stands still. So the match moves only for a clear step forward, and to
 * another segment only for a longer one.
 */
function isAhead(match: NavMatch, previous: NavMatch): boolean {
  const stepM = match.atM - previous.atM;
  return stepM > 0.5 && (match.segmentIndex === previous.segmentIndex || stepM >= 2);
}

function firstSegmentReaching(atM: number, segments: NavSegment[]): number {
  let [low, high] = [0, segments.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (segmentEndM(segments[middle]) < atM) low = middle + 1;
    else high = middle;
  }
  return low;
}

export function splitRouteAtMatch({ coordinates }: NavRoute, { segmentIndex, point }: NavMatch): NavProgress {
  return {
    traveled: [...coordinates.slice(0, segmentIndex + 1), point],
    remaining: [point, ...coordinates.slice(segmentIndex + 1)],
  };
}
