/*
 * Runs one search for a pickup position and reports through the callbacks it is given. It first
 * waits for the app to be in front and settles location services and permission. A simulator is
 * then asked once, while on a phone remembered, last known and newly watched positions all go
 * through one filter that passes on only usable and clearly better ones. The abort signal and
 * `shouldContinue` are checked again after each wait, so an unwanted search ends silently.
 */
import { isSimulatorRuntime } from '@/core/config/appVariant';
import { beginAccessStep } from '@/core/diagnostics/accessDiagnostics';
import type { LocationFix } from '@/core/geo/locationFix';
import { waitForPermissionActionReturn } from '@/core/permissions/permissionAction';
import { appState } from '@/platform/appState';
import { getCurrentCoords } from './currentLocation';
import { getLastKnownCoords, subscribeLocationFix } from './lastKnownLocation';
import { hasForegroundPermission, readLocationServices } from './locationAccess';
import {
  PICKUP_APPROXIMATE_ACCURACY_M,
  PICKUP_FIX_MAX_AGE_MS,
  PICKUP_INITIAL_WAIT_MS,
  PICKUP_RECOVERY_MS,
  type PickupFix,
  pickupFixQuality,
} from './pickupFix';
import { readLastKnownFix, watchPlatformFixes } from './platformFixes';

const WATCH_INTERVAL_MS = 1_000;

type PickupFailure = 'services' | 'permission' | 'unavailable' | 'approximate';

interface Observation {
  signal: AbortSignal;
  /** Whether the result is still wanted. */
  shouldContinue: () => boolean;
  /** The app searches by itself, not because the rider has pressed something. */
  automaticPermission: boolean;
  onFix: (fix: PickupFix) => void;
  /** No usable position has come within `PICKUP_INITIAL_WAIT_MS`; the search goes on. */
  onSlow: () => void;
  /**
   * 'approximate' can follow earlier `onFix` calls: usable positions came, but no precise one in
   * time.
   */
  onError: (reason: PickupFailure) => void;
}

/**
 * Looks for the phone's position as a pickup: first any usable one, then better ones, until a precise one comes or the
 * time is up. Never fails.
 */
export async function observePickupLocation(observation: Observation): Promise<void> {
  const { signal, shouldContinue, onError } = observation;
  const isWanted = () => !signal.aborted && shouldContinue();
  const steps = beginSteps();
  try {
    const state = await prepare(observation, isWanted);
    if (state === 'ready')
      await (isSimulatorRuntime() ? observeSimulator : observeDevice)(observation, isWanted, steps);
    else if (state !== 'givenUp') {
      steps.first('unavailable', state);
      onError(state);
    }
  } catch {
    // A refused watch ends up here. It is reported only while the app is in front and the result
    // is still wanted.
    if (isWanted() && appState() === 'active') onError('unavailable');
  } finally {
    steps.end(isWanted());
  }
}

/** Waits until the app is in front, then checks the location services and the permission. */
async function prepare(
  { signal, automaticPermission }: Observation,
  isWanted: () => boolean,
): Promise<'ready' | 'givenUp' | PickupFailure> {
  if (!(await appIsActive(signal)) || !isWanted()) return 'givenUp';
  const servicesOn = await readLocationServices();
  if (!isWanted()) return 'givenUp';
  // Null means that the phone did not answer in time, false that location is switched off.
  // Simulators go on even without an answer.
  if (!servicesOn && !isSimulatorRuntime()) return servicesOn === null ? 'unavailable' : 'services';

  const isAllowed = await hasForegroundPermission(true, isWanted, automaticPermission);
  // the permission prompt may have put the app into the background
  if (!(await appIsActive(signal)) || !isWanted()) return 'givenUp';
  // `isAllowed` is also false if the search was given up during the prompt. Without the check
  // above, that would be reported as a refused permission.
  return isAllowed || isSimulatorRuntime() ? 'ready' : 'permission';
}

const appIsActive = async (signal: AbortSignal) =>
  appState() === 'active' || waitForPermissionActionReturn(signal).promise;

type Steps = ReturnType<typeof beginSteps>;

async function observeSimulator({ onFix, onError }: Observation, isWanted: () => boolean, steps: Steps) {
  const search = { shouldContinue: isWanted, maxAgeMs: PICKUP_FIX_MAX_AGE_MS, allowSimulatorFallback: true };
  const coords = await getCurrentCoords(search);
  if (!isWanted()) return;
  steps.first(coords ? 'available' : 'unavailable', coords ? 'simulator' : 'unavailable');
  if (coords) onFix({ coords, approximate: false });
  else onError('unavailable');
}

function observeDevice({ signal, onFix, onSlow, onError }: Observation, isWanted: () => boolean, steps: Steps) {
  return new Promise<void>((resolve, reject) => {
    let accepted: LocationFix | null = null;
    let isOver = false;
    const isCurrent = () => !isOver && isWanted() && appState() === 'active';

    // Only the first call counts. It reads constants declared further down, so it must not run
    // before `stopWatch` is assigned.
    const end = () => {
      if (isOver) return;
      isOver = true;
      clearTimeout(slow);
      clearTimeout(limit);
      signal.removeEventListener('abort', end);
      stopListening();
      stopWatch();
      resolve();
    };
    const offer = (fix: LocationFix | null) => {
      const quality = fix && isCurrent() ? pickupFixQuality(fix) : null;
      if (!fix || !quality) return;
      // After 150 m, a fix of 90 m is dropped because it exceeds 75 m, while one of 75 m is taken.
      // After 80 m, one of 50 m misses the half but is precise, so it is taken too.
      const isBetter = !accepted || quality === 'precise' || isTwiceAsGood(fix, accepted);
      if (!isBetter) return;
      accepted = fix;
      steps.first('available', quality);
      onFix({ coords: fix, approximate: quality !== 'precise' });
      if (quality === 'precise') end();
    };

    // Fires once: if the app is in the background at that moment, `onSlow` is not called later.
    const slow = setTimeout(() => {
      if (accepted || !isCurrent()) return;
      steps.first('unavailable', 'awaiting_recovery');
      onSlow();
    }, PICKUP_INITIAL_WAIT_MS);
    const limit = setTimeout(() => {
      if (isCurrent()) onError(accepted ? 'approximate' : 'unavailable');
      end();
    }, PICKUP_RECOVERY_MS);
    const stopListening = subscribeLocationFix(offer); // includes positions that other screens asked for
    const stopWatch = watchPlatformFixes(WATCH_INTERVAL_MS, offer, (error) => {
      // Must come before `end`, which resolves the promise: only the first settlement counts, and
      // the error would be lost.
      reject(error);
      end();
    });
    signal.addEventListener('abort', end);

    // Offered only after everything is set up, since a precise position calls `end` at once. The
    // slower reading is then skipped.
    offer(getLastKnownCoords());
    if (!isOver) readLastKnownFix(PICKUP_FIX_MAX_AGE_MS, PICKUP_APPROXIMATE_ACCURACY_M).then(offer);
  });
}

/**
 * Both fixes have passed `pickupFixQuality`, which refuses a missing accuracy, so the zeros do not
 * come into play.
 */
const isTwiceAsGood = (fix: LocationFix, than: LocationFix) => (fix.accuracy ?? 0) <= (than.accuracy ?? 0) / 2;

/** Two measured steps: until the first usable position, and the whole search. */
function beginSteps() {
  const endFirst = beginAccessStep('AD06', 'pickup_first_fix', { trigger: 'pickup' });
  const endWhole = beginAccessStep('AD06', 'pickup_recovery', { trigger: 'pickup' });
  let outcome = 'unavailable';
  return {
    first(result: 'available' | 'unavailable', reason: string) {
      // The outcome follows the last accepted fix, so 'precise' replaces 'approximate'; a report
      // of 'unavailable' leaves it as it was.
      if (result === 'available') outcome = reason === 'simulator' ? 'available' : reason;
      endFirst(result, { reason });
    },
    end(isWanted: boolean) {
      endFirst(isWanted ? outcome : 'cancelled');
      endWhole(isWanted ? outcome : 'cancelled');
    },
  };
}
