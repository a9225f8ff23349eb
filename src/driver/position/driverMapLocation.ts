import { isSimulatorRuntime } from '@/core/config/appVariant';
import { distanceMeters } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import { DRIVER_LOCATION_MAX_AGE_MS, isUsableDriverLocation } from '@/core/geo/locationFreshness';
import { getLastKnownCoords } from '@/maps/location/lastKnownLocation';
import { appState, onAppState } from '@/platform/appState';
import type { Unsubscribe } from '@/platform/types';

const REDRAW_DISTANCE_M = 5;

export type DriverMapLocation = ReturnType<typeof createDriverMapLocation>;

/** The driver's position while it is fresh. `onAvailabilityChange` is called for each one accepted, and when it expires. */
export function createDriverMapLocation(onAvailabilityChange: (isAvailable: boolean) => void) {
  const listeners = new Set<() => void>();
  let latest = usable(getLastKnownCoords());
  let drawn = latest;
  let isHeld = false;
  let isWatched = false;
  let expiry: ReturnType<typeof setTimeout> | undefined;

  const getLocation = (): LocationFix | null => usable(latest);

  const draw = (fix: LocationFix | null) => {
    drawn = fix;
    for (const listener of [...listeners]) listener();
  };
  const stopExpiry = () => {
    clearTimeout(expiry);
    expiry = undefined;
  };

  function acceptLocation(fix: LocationFix): boolean {
    if (!isHeld || appState() !== 'active' || !usable(fix)) return false;
    const heldAt = getLocation()?.sampledAt; // undefined if that position is of the future, because the clock was set back
    if (heldAt !== undefined && fix.sampledAt !== undefined && fix.sampledAt < heldAt) return false;
    latest = fix;
    if (!drawn || distanceMeters(drawn, fix) >= REDRAW_DISTANCE_M) draw(fix);
    onAvailabilityChange(true);
    expireInTime();
    return true;
  }

  function clearLocation(): void {
    latest = null;
    stopExpiry();
    draw(null);
    if (isHeld) onAvailabilityChange(false);
  }

  function expireInTime(): void {
    if (!isWatched || expiry !== undefined) return;
    const fix = getLocation();
    if (!fix) clearLocation();
    if (fix?.sampledAt === undefined) return;
    const leftMs = fix.sampledAt + DRIVER_LOCATION_MAX_AGE_MS + 1 - Date.now();
    const lookAgain = () => {
      expiry = undefined;
      expireInTime(); // a newer position may have come
    };
    expiry = setTimeout(lookAgain, Math.max(1, leftMs));
  }

  return {
    acceptLocation,
    getLocation,
    clearLocation,

    /** The position on the map. It changes only after 5 m. */
    getDrawn: (): LocationFix | null => drawn,
    subscribe(listener: () => void): Unsubscribe {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },

    /** Accepts positions until the returned function is called. While the map is in front, expired ones are removed. */
    hold(isInFront: boolean): Unsubscribe {
      const update = () => {
        isWatched = isInFront && appState() === 'active';
        stopExpiry();
        expireInTime();
      };
      isHeld = true;
      update();
      const stopListening = onAppState(update);
      return () => {
        isHeld = false;
        isWatched = false;
        stopExpiry();
        stopListening();
      };
    },
  };
}

/** Simulators give positions without a time, and those count, too. */
const usable = (fix: LocationFix | null): LocationFix | null =>
  isUsableDriverLocation(fix, isSimulatorRuntime()) ? fix : null;
