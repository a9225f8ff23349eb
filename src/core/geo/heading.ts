import { bearingDeg, distanceMeters, type LatLng } from './geoMath';

const LEAST_MOVEMENT_M = 4;

/** Degrees clockwise from north, from 0 up to but excluding 360. */
export function isValidHeading(value: unknown): value is number {
  return typeof value === 'number' && value >= 0 && value < 360;
}

const wrap = (degrees: number) => ((degrees % 360) + 360) % 360;

/** Turns from one heading towards another, the short way round. */
export function lerpHeading(from: number, to: number, fraction: number): number {
  const start = wrap(from);
  let turn = wrap(to) - start;
  if (turn > 180) turn -= 360;
  if (turn < -180) turn += 360;
  return wrap(start + turn * Math.min(1, Math.max(0, fraction)));
}

/** What is remembered of one vehicle between its positions. */
export interface NavHeadingState {
  /** Where the present movement is measured from. */
  prev: LatLng | null;
  lastGoodHeading: number | null;
}

export function createNavHeadingState(): NavHeadingState {
  return { prev: null, lastGoodHeading: null };
}

/** A vehicle's heading: that of its movement; if it stands, that of the device, or else the last one. Updates the state. */
export function resolveNavHeading(state: NavHeadingState, point: LatLng, deviceHeading?: number | null): number | null {
  const movement = movementHeading(state, point);
  if (movement !== null) state.lastGoodHeading = movement;
  else if (isValidHeading(deviceHeading)) state.lastGoodHeading = deviceHeading;
  return state.lastGoodHeading;
}

/** The heading of the movement; null until small steps have added up to `LEAST_MOVEMENT_M`. */
function movementHeading(state: NavHeadingState, point: LatLng): number | null {
  const anchor = state.prev;
  if (anchor && distanceMeters(anchor, point) < LEAST_MOVEMENT_M) return null;
  state.prev = point;
  return anchor && bearingDeg(anchor, point);
}
