/*
 * Searches for the phone's position from cheap sources to slow ones and stops at the first that is
 * good enough. `locate` first settles the cases that need no reading, such as an override,
 * location switched off or a missing permission, and then hands over to `locateFresh` or
 * `locateWithin`. Every step yields an `Answer`, whose reason goes only to the diagnostics. After
 * each wait `shouldContinue` is asked before a reading is passed to `takeFix`, so a cancelled
 * search takes none.
 */
import { isSimulatorRuntime } from '@/core/config/appVariant';
import { beginAccessStep } from '@/core/diagnostics/accessDiagnostics';
import type { LocationFix } from '@/core/geo/locationFix';
import { isRecentLocation } from '@/core/geo/locationFreshness';
import { DEFAULT_POINT } from '../places/vietnamArea';
import { getLastKnownCoords, rememberFix } from './lastKnownLocation';
import { hasForegroundPermission, readLocationServices } from './locationAccess';
import { readCurrentFix, readFreshFix, readLastKnownFix, takeFix } from './platformFixes';
import { getSimulatorOverride } from './simulatorLocation';

export interface CurrentLocationOptions {
  /** Called after every wait; false ends the search. An abort signal must be checked in here, too. */
  shouldContinue?: () => boolean;
  /** Ask for the permission when it is missing. */
  requestPermission?: boolean;
  /** The app asks by itself, not because the user has pressed something. */
  automaticPermission?: boolean;
  /** Accept only a position of the last 30 seconds. */
  preferFresh?: boolean;
  /**
   * The greatest accepted age. Without it a normal search sets no age limit of its own; with
   * `preferFresh`, a value above 30 seconds counts as 30 seconds.
   */
  maxAgeMs?: number;
  /** On a simulator, answer with the last known or the default position instead of reading a new one. */
  allowSimulatorFallback?: boolean;
}

interface Answer {
  fix: LocationFix | null;
  reason: string;
}

const FRESH_MAX_AGE_MS = 30_000;
const CANCELLED: Answer = { fix: null, reason: 'cancelled' };

/** The phone's position, from the cheapest source that is good enough. Null if no source knows it. */
export async function getCurrentCoords(options: CurrentLocationOptions = {}): Promise<LocationFix | null> {
  const trigger = options.preferFresh ? 'fresh' : 'normal';
  const endStep = beginAccessStep('AD06', 'gps_read', { trigger, required: options.requestPermission === true });
  try {
    const { fix, reason } = await locate(options);
    endStep(fix ? 'available' : 'unavailable', { reason });
    return fix;
  } catch (error) {
    endStep('failed');
    throw error;
  }
}

async function locate(options: CurrentLocationOptions): Promise<Answer> {
  const { shouldContinue = () => true, requestPermission, automaticPermission, preferFresh } = options;
  if (!shouldContinue()) return CANCELLED;
  const override = getSimulatorOverride();
  if (override) return { fix: override, reason: 'simulator_override' };

  // Comes before the permission, so that no prompt appears while location is switched off.
  const servicesOn = await readLocationServices();
  if (!shouldContinue()) return CANCELLED;
  // Null and false both end the search; only the reason differs.
  if (!servicesOn) return { fix: null, reason: servicesOn === null ? 'services_unavailable' : 'services_off' };

  const isAllowed = await hasForegroundPermission(requestPermission, shouldContinue, automaticPermission);
  if (!shouldContinue()) return CANCELLED;
  // A simulator goes on without the permission, with the position in memory or the seeded default.
  if (!isAllowed && !isSimulatorRuntime()) return { fix: null, reason: 'permission_unavailable' };
  if (!isAllowed) {
    const known = getLastKnownCoords();
    return known ? { fix: known, reason: 'simulator_cache' } : seedSimulator();
  }
  return preferFresh ? locateFresh(options, shouldContinue) : locateWithin(options, shouldContinue);
}

async function locateFresh({ maxAgeMs = FRESH_MAX_AGE_MS }: CurrentLocationOptions, shouldContinue: () => boolean) {
  const known = getLastKnownCoords();
  // With a `maxAgeMs` of 60,000 the limit is still 30,000; with 10,000 it is 10,000.
  if (known && isRecentLocation(known, Math.min(maxAgeMs, FRESH_MAX_AGE_MS))) {
    return { fix: known, reason: 'memory_fresh' };
  }
  const sample = await readFreshFix();
  if (!shouldContinue()) return CANCELLED;
  if (sample) return { fix: takeFix(sample), reason: 'fresh_watch' };
  return isSimulatorRuntime() ? simulatorGuess() : { fix: null, reason: 'fresh_unavailable' };
}

async function locateWithin(
  { maxAgeMs, allowSimulatorFallback }: CurrentLocationOptions,
  shouldContinue: () => boolean,
): Promise<Answer> {
  // Without `maxAgeMs` this is false for every position. Memory is then not used up front, but
  // only at the end, after the phone has been asked.
  const isRecent = (fix: LocationFix) => maxAgeMs !== undefined && isRecentLocation(fix, maxAgeMs);
  // On a simulator any position will do here, whatever its age.
  const isAcceptable = (fix: LocationFix | null): fix is LocationFix =>
    fix !== null && (maxAgeMs === undefined || isSimulatorRuntime() || isRecent(fix));

  const known = getLastKnownCoords();
  if (known && isRecent(known)) return { fix: known, reason: 'memory_fresh' };

  const remembered = await readLastKnownFix(maxAgeMs);
  if (!shouldContinue()) return CANCELLED;
  if (isAcceptable(remembered)) return { fix: takeFix(remembered), reason: 'os_last_known' };
  // Placed before the two slow reads, so a caller that allows the fallback does not wait for them
  // on a simulator.
  if (allowSimulatorFallback && isSimulatorRuntime()) return simulatorGuess();

  const sample = await readFreshFix();
  if (!shouldContinue()) return CANCELLED;
  if (isAcceptable(sample)) return { fix: takeFix(sample), reason: 'fresh_watch' };

  const current = await readCurrentFix();
  if (!shouldContinue()) return CANCELLED;
  if (isAcceptable(current)) return { fix: takeFix(current), reason: 'current_position' };

  const latest = getLastKnownCoords(); // another screen may have received a position during this search
  // The age limit holds here as well: with `maxAgeMs` set, a phone gives no position rather than
  // one that is too old.
  if (isAcceptable(latest)) return { fix: latest, reason: 'memory_cache' };
  return isSimulatorRuntime() ? seedSimulator() : { fix: null, reason: 'no_usable_fix' };
}

/**
 * Goes through `rememberFix`, so the default point is also stored and sent to the listeners. The
 * copy keeps the shared constant out of the app's memory.
 */
function seedSimulator(): Answer {
  return { fix: rememberFix({ ...DEFAULT_POINT }), reason: 'simulator_seed' };
}

/**
 * Unlike `seedSimulator` this remembers nothing. It copies only place and heading, so the guess
 * carries no sample time.
 */
function simulatorGuess(): Answer {
  const { lat, lng, heading }: LocationFix = getLastKnownCoords() ?? DEFAULT_POINT;
  return { fix: { lat, lng, heading }, reason: 'simulator_cache' };
}
