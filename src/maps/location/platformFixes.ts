import type { LocationFix } from '@/core/geo/locationFix';
import { currentPosition, lastKnownPosition, type Position, watchPosition } from '@/platform/location';
import { resolveWithin } from '@/platform/resolveWithin';
import type { Unsubscribe } from '@/platform/types';
import { rememberFix } from './lastKnownLocation';
import { CURRENT_FIX_TIMEOUT_MS, fromLocationObject, sanitizeAppCoords } from './locationSample';
import { getSimulatorOverride } from './simulatorLocation';

const LAST_KNOWN_LIMIT_MS = 1_500;
const LAST_KNOWN_MAX_AGE_MS = 120_000;
const LAST_KNOWN_ACCURACY_M = 1_000;
const FRESH_INTERVAL_MS = 200;
const FRESH_MAX_AGE_MS = 30_000;

/** Makes a position of the phone the app's own; a simulator that was put somewhere stays there. */
export function takeFix(fix: LocationFix): LocationFix {
  return getSimulatorOverride() ?? rememberFix(sanitizeAppCoords(fix));
}

/** What the phone still remembers, without looking for itself anew. */
export async function readLastKnownFix(
  maxAge = LAST_KNOWN_MAX_AGE_MS,
  requiredAccuracy = LAST_KNOWN_ACCURACY_M,
): Promise<LocationFix | null> {
  return toFix(await resolveWithin(lastKnownPosition({ maxAge, requiredAccuracy }), LAST_KNOWN_LIMIT_MS, null));
}

export async function readCurrentFix(): Promise<LocationFix | null> {
  return toFix(await resolveWithin(currentPosition({ accuracy: 'high' }), CURRENT_FIX_TIMEOUT_MS, null));
}

/** The first new position of a short watch: some phones answer a single request with an old one. */
export function readFreshFix(): Promise<LocationFix | null> {
  return new Promise((resolve) => {
    const end = (fix: LocationFix | null) => {
      clearTimeout(timer);
      stopWatch();
      resolve(fix);
    };
    const timer = setTimeout(() => end(null), CURRENT_FIX_TIMEOUT_MS);
    const stopWatch = watchPlatformFixes(
      FRESH_INTERVAL_MS,
      (fix) => {
        const ageMs = Date.now() - (fix.sampledAt ?? 0);
        if (ageMs >= 0 && ageMs <= FRESH_MAX_AGE_MS) end(fix);
      },
      () => end(null),
    );
  });
}

/** A precise watch that can be ended before the phone has begun it. */
export function watchPlatformFixes(
  timeInterval: number,
  onFix: (fix: LocationFix) => void,
  onRefused: (error: unknown) => void,
): Unsubscribe {
  let isOver = false;
  let stopWatch: Unsubscribe | undefined;
  watchPosition({ accuracy: 'high', timeInterval, distanceInterval: 0 }, (position) => {
    if (!isOver) onFix(fromLocationObject(position));
  }).then(
    (stop) => {
      if (isOver) stop();
      else stopWatch = stop;
    },
    (error) => {
      if (!isOver) onRefused(error);
    },
  );
  return () => {
    isOver = true;
    stopWatch?.();
  };
}

const toFix = (position: Position | null): LocationFix | null => position && fromLocationObject(position);
