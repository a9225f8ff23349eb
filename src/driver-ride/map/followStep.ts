import { distanceMeters, type LatLng } from '@/core/geo/geoMath';
import { isValidHeading, lerpHeading } from '@/core/geo/heading';

const LEAST_MOVEMENT_M = 1.5;
const LEAST_TURN = 3; // degrees
const TURN_FRACTION = 0.68;
const BETWEEN_STEPS_MS = 350;

/** The last place and direction of the camera that follows a driver. */
export interface FollowPose extends LatLng {
  phaseKey: string;
  heading: number | null;
  at: number;
}

interface FollowStep extends Omit<FollowPose, 'at'> {
  waitMs: number;
  durationMs: number;
}

/** The next step of the camera; null while the driver has hardly moved. `last` is null before the first one. */
export function nextFollowStep(
  last: FollowPose | null,
  { phaseKey, position, heading }: { phaseKey: string; position: LatLng; heading: number | null },
  now: number,
): FollowStep | null {
  const before = last?.phaseKey === phaseKey ? last : null;
  const wanted = isValidHeading(heading) ? heading : (before?.heading ?? null);
  const step = { phaseKey, lat: position.lat, lng: position.lng, heading: wanted };
  if (!before) return { ...step, waitMs: 0, durationMs: 380 };

  const from = before.heading;
  const turn = wanted === null || from === null ? 0 : Math.abs(((wanted - from + 540) % 360) - 180);
  const isStill = distanceMeters(before, position) < LEAST_MOVEMENT_M && turn < LEAST_TURN;
  if (isStill && (wanted === null) === (from === null)) return null;
  return {
    ...step,
    heading: wanted !== null && from !== null && turn >= LEAST_TURN ? lerpHeading(from, wanted, TURN_FRACTION) : wanted,
    waitMs: Math.max(0, before.at + BETWEEN_STEPS_MS - now),
    durationMs: 300,
  };
}
