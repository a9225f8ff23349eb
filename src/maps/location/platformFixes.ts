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

/** Stores a position of the device as the app's last known one, unless a position was set for the simulator. */
export function takeFix(fix: LocationFix): LocationFix {
  return getSimulatorOverride() ?? rememberFix(sanitizeAppCoords(fix));
}

/** The phone's last known position, without reading a new one. */
export async function readLastKnownFix(
  maxAge = LAST_KNOWN_MAX_AGE_MS,
  requiredAccuracy = LAST_KNOWN_ACCURACY_M,
): Promise<LocationFix | null> {
  return toFix(await resolveWithin(lastKnownPosition({ maxAge, requiredAccuracy }), LAST_KNOWN_LIMIT_MS, null));
}

export async function readCurrentFix(): Promise<LocationFix | null> {
  return toFix(await resolveWithin(currentPosition({ accuracy: 'high' }), CURRENT_FIX_TIMEOUT_MS, null));
}

/** Takes the first new position of a short watch, because some phones answer a single request with an old one. */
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

/** Watches the precise position. The returned function also works before the phone has started the watch. */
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
