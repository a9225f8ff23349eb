import { apiClient } from '@/core/api/apiClient';
import { steadyNow } from '@/core/clock/steadyNow';
import { isLatLng, type LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import { DRIVER_LOCATION_MAX_AGE_MS, isRecentLocation } from '@/core/geo/locationFreshness';
import { hasAcceptedDriverPrivacy } from '@/core/session/driverPrivacyAcceptance';
import { type VietnamDay, vietnamDateKey } from '@/core/text/vietnamDay';
import { getCurrentCoords } from '@/maps/location/currentLocation';
import { storage } from '@/platform/storage';

const RETRY_MS = 60_000;
const storageKey = (driverId: string) => `@kivra/driver_daily_location/${driverId}`;

/** The driver's first position of a day. Once written, it does not change. */
export interface DailyLocationRecord extends LatLng {
  day: VietnamDay;
  capturedAt: string;
  /** The server has it. */
  saved: boolean;
}

/**
 * Reports the driver's first position of each day, as the privacy policy says. It is written to the phone first, so that
 * it survives the app being closed. `isCurrent`: this driver is signed in with this token and has the app open.
 */
export function createDriverDailyLocationRecorder(driverId: string, token: string, isCurrent: () => boolean) {
  const key = storageKey(driverId);
  let isStopped = false;
  let stored: DailyLocationRecord | null = null;
  let seen: DailyLocationRecord | null = null; // not stored yet
  let attempt: AbortController | null = null;
  let runsAgain = false;
  let retryAt = Number.NEGATIVE_INFINITY;
  let lacksPosition = false;

  const see = (fix: LocationFix | null | undefined, day: VietnamDay) => {
    if (seen || !fix || !isRecentLocation(fix, DRIVER_LOCATION_MAX_AGE_MS)) return;
    seen = { day, lat: fix.lat, lng: fix.lng, capturedAt: new Date().toISOString(), saved: false };
  };

  /** To be called with each position, and whenever the app comes to the front. */
  function capture(fix?: LocationFix): void {
    if (isStopped || !isCurrent()) return;
    const day = vietnamDateKey();
    if (stored?.day === day && stored.saved) return;
    if (seen?.day !== day) seen = null;
    see(fix, day);

    if (attempt) {
      if (attempt.signal.aborted) runsAgain = true;
      return;
    }
    const hasWaited = steadyNow() >= retryAt || (lacksPosition && seen !== null);
    if (hasWaited) void run(day);
  }

  async function run(day: VietnamDay): Promise<void> {
    attempt = new AbortController();
    const { signal } = attempt;
    const isWanted = () => !isStopped && !signal.aborted && isCurrent() && vietnamDateKey() === day;
    lacksPosition = false;
    const isDone = await report(day, isWanted, signal).catch(() => false);
    retryAt = isDone || signal.aborted ? Number.NEGATIVE_INFINITY : steadyNow() + RETRY_MS;
    attempt = null;
    if (!runsAgain) return;
    runsAgain = false;
    capture();
  }

  /** False if the report has to be repeated. True also if it is no longer wanted. */
  async function report(day: VietnamDay, isWanted: () => boolean, signal: AbortSignal): Promise<boolean> {
    if (!(await hasAcceptedDriverPrivacy())) {
      seen = null;
      return false;
    }
    if (!isWanted()) return true;
    if (stored?.day !== day) stored = readRecord(await storage.get(key), day);
    if (!isWanted() || stored?.saved) return true;

    if (!stored && !seen) {
      const fix = await getCurrentCoords({ maxAgeMs: DRIVER_LOCATION_MAX_AGE_MS, shouldContinue: isWanted });
      if (!isWanted()) return true;
      see(fix, day);
    }
    const record = stored ?? seen;
    if (!record) {
      lacksPosition = true;
      return false;
    }
    await write(record);
    if (!isWanted()) return true;

    const { lat, lng, capturedAt } = record;
    const options = { signal, headers: { Authorization: `Bearer ${token}` }, skipNetworkNotice: true };
    const { data } = await apiClient.post('/drivers/me/daily-location', { lat, lng, capturedAt }, options);
    if (!isWanted()) return true;
    if (data?.saved !== true || data.day !== day) return false;
    seen = null;
    await write({ ...record, saved: true });
    return true;
  }

  function write(record: DailyLocationRecord): Promise<void> {
    stored = record;
    return storage.set(key, JSON.stringify(record));
  }

  const pause = () => attempt?.abort();
  return {
    capture,
    /** The driver leaves the app. */
    pause,
    stop(): void {
      isStopped = true;
      pause();
    },
  };
}

export const forgetDailyLocation = (driverId: string): Promise<void> => storage.remove(storageKey(driverId));

/** The stored record, if it is of this day. */
function readRecord(text: string | null, day: VietnamDay): DailyLocationRecord | null {
  try {
    const record: DailyLocationRecord = JSON.parse(text ?? 'null');
    const isOfDay = record.day === day && vietnamDateKey(Date.parse(record.capturedAt)) === day;
    return isOfDay && isLatLng(record) && typeof record.saved === 'boolean' ? record : null;
  } catch {
    return null;
  }
}
