import { serverNow } from '@/core/api/serverClock';
import { isSimulatorRuntime } from '@/core/config/appVariant';
import type { LocationFix } from '@/core/geo/locationFix';
import type { Position } from '@/platform/location';
import { coordsInVietnam, DEFAULT_POINT } from '../places/vietnamArea';

/** How long the phone may look for its position. */
export const CURRENT_FIX_TIMEOUT_MS = 6_000;

/** Where simulators are until somebody moves them. */
const SIMULATOR_HOME = { lat: 37.785834, lng: -122.406417 };
const SIMULATOR_HOME_SPAN = 0.05; // degrees

export function fromLocationObject({ coords, timestamp }: Position): LocationFix {
  return {
    lat: coords.latitude,
    lng: coords.longitude,
    heading: knownHeading(coords.heading),
    ...(coords.accuracy !== null && { accuracy: coords.accuracy }),
    sampledAt: byPhoneClock(timestamp),
  };
}

/**
 * Converts the time of a position to the phone's clock. Satellite positions carry the correct time, all others the time
 * of the phone. If the phone's clock is half a minute fast, satellite positions would otherwise never count as recent.
 */
export function byPhoneClock(timestamp: number): number {
  const now = Date.now();
  const rightNow = serverNow();
  const isRightlyDated = Math.abs(rightNow - timestamp) < Math.abs(now - timestamp);
  return isRightlyDated ? Math.min(now, timestamp + now - rightNow) : timestamp;
}

/** Moves positions that only a simulator can have into the city. */
export function sanitizeAppCoords({ lat, lng, heading, accuracy, sampledAt }: LocationFix): LocationFix {
  const cleanHeading = knownHeading(heading);
  const isSimulatorHome =
    Math.abs(lat - SIMULATOR_HOME.lat) < SIMULATOR_HOME_SPAN &&
    Math.abs(lng - SIMULATOR_HOME.lng) < SIMULATOR_HOME_SPAN;
  if (isSimulatorHome || (isSimulatorRuntime() && !coordsInVietnam({ lat, lng }))) {
    return { ...DEFAULT_POINT, heading: cleanHeading };
  }
  return { lat, lng, accuracy, sampledAt, ...(cleanHeading !== null && { heading: cleanHeading }) };
}

function knownHeading(heading: number | null | undefined): number | null {
  return heading != null && heading >= 0 ? heading : null; // unknown comes as -1, NaN or null
}
