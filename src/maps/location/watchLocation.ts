import { isSimulatorRuntime } from '@/core/config/appVariant';
import type { LocationFix } from '@/core/geo/locationFix';
import { onReturnToApp } from '@/core/screen/onReturnToApp';
import { locationServicesOn, type WatchOptions, watchPosition } from '@/platform/location';
import type { Unsubscribe } from '@/platform/types';
import { getCurrentCoords } from './currentLocation';
import { getLastKnownCoords } from './lastKnownLocation';
import { hasForegroundPermission, onLocationGranted } from './locationAccess';
import { fromLocationObject } from './locationSample';
import { readLastKnownFix, takeFix } from './platformFixes';
import { getSimulatorOverride, onSimulatorOverride } from './simulatorLocation';

const SERVICES_LOOK_MS = 3_000;

interface WatchLocationOptions {
  /** A position every second instead of every ten. */
  highAccuracy?: boolean;
  /** Positions keep coming while the phone stands still. */
  stationaryUpdates?: boolean;
  /** Start with the next position instead of looking for the present one. */
  skipInitialRead?: boolean;
  /** Aborting stops the watch. */
  signal?: AbortSignal;
}

/**
 * Reports the phone's position until the returned function is called. If the permission is missing or location is
 * switched off, the watch starts by itself once that has changed. Fails when the phone refuses the watch.
 */
export async function watchLocation(
  onFix: (fix: LocationFix) => void,
  options: WatchLocationOptions = {},
): Promise<Unsubscribe> {
  const { stationaryUpdates, skipInitialRead, signal } = options;
  if (signal?.aborted) return () => {};

  let isStopped = false;
  let starting: Promise<void> | undefined;
  let stopPlatformWatch: Unsubscribe | undefined;
  let stopOverrides: Unsubscribe | undefined;
  let nextLook: ReturnType<typeof setTimeout> | undefined;

  const emit = (fix: LocationFix | null) => {
    if (fix && !isStopped) onFix(fix);
  };
  const endPlatformWatch = () => {
    stopPlatformWatch?.();
    stopPlatformWatch = undefined;
  };
  const stop = () => {
    isStopped = true;
    clearTimeout(nextLook);
    endPlatformWatch();
    stopOverrides?.();
    stopListeningToGrants();
    stopListeningToApp?.();
    signal?.removeEventListener('abort', stop);
  };

  const begin = async () => {
    emit(getSimulatorOverride());
    const servicesOn = await locationServicesOn();
    if (isStopped) return;
    if (!servicesOn && !isSimulatorRuntime()) return lookAgainLater();
    if (!(await hasForegroundPermission()) || isStopped) return;

    if (isSimulatorRuntime()) stopOverrides ??= onSimulatorOverride(emit);
    emit(getLastKnownCoords());
    if (!skipInitialRead) readInitialPosition();
    const stopWatch = await watchPosition(pace(options), (position) => {
      if (!isStopped) emit(takeFix(fromLocationObject(position)));
    });
    if (isStopped) stopWatch();
    else stopPlatformWatch = stopWatch;
  };
  /** Checks again, because the app is not told when location is switched on in Android's quick settings. */
  const lookAgainLater = () => {
    clearTimeout(nextLook);
    nextLook = setTimeout(() => start().catch(stop), SERVICES_LOOK_MS);
  };
  /** Reads the position once, because the watch may take a while to report its first one. */
  const readInitialPosition = () => {
    readLastKnownFix().then((fix) => fix && !isStopped && emit(takeFix(fix)));
    getCurrentCoords({ shouldContinue: () => !isStopped }).then(emit);
  };

  const start = async () => {
    if (isStopped || stopPlatformWatch) return;
    starting ??= begin().finally(() => {
      starting = undefined;
    });
    await starting;
  };
  const restart = async () => {
    try {
      await starting;
      if (stationaryUpdates) endPlatformWatch(); // the phone may have suspended the watch in the background
      await start();
    } catch {
      stop();
    }
  };

  signal?.addEventListener('abort', stop);
  const stopListeningToApp = stationaryUpdates ? onReturnToApp(restart) : undefined;
  const stopListeningToGrants = onLocationGranted(restart);
  try {
    await start();
  } catch (error) {
    stop();
    throw error;
  }
  return stop;
}

function pace({ highAccuracy, stationaryUpdates }: WatchLocationOptions): WatchOptions {
  if (highAccuracy || isSimulatorRuntime()) return { accuracy: 'high', timeInterval: 1_000, distanceInterval: 0 };
  return { accuracy: 'balanced', timeInterval: 10_000, distanceInterval: stationaryUpdates ? 0 : 30 };
}
