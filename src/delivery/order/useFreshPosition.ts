import { useEffect, useReducer } from 'react';
import { isSimulatorRuntime } from '@/core/config/appVariant';
import {
  DRIVER_LOCATION_MAX_AGE_MS,
  type DriverLocationSample,
  isUsableDriverLocation,
} from '@/core/geo/locationFreshness';
import { onReturnToApp } from '@/core/screen/onReturnToApp';

/**
 * A driver's position until it is too old, also when nothing else happens. `now` is the clock that its time was read from.
 */
export function useFreshPosition(
  position: DriverLocationSample | null,
  now: () => number,
): DriverLocationSample | null {
  const [, lookAgain] = useReducer((looks: number) => looks + 1, 0);
  const isFresh = isUsableDriverLocation(position, isSimulatorRuntime(), now());
  const sampledAt = isFresh ? position.sampledAt : undefined; // simulators name none

  useEffect(() => {
    if (sampledAt === undefined) return;
    const timer = setTimeout(lookAgain, sampledAt + DRIVER_LOCATION_MAX_AGE_MS + 1 - now());
    const stopListening = onReturnToApp(lookAgain); // timers sleep in the background
    return () => {
      clearTimeout(timer);
      stopListening();
    };
  }, [sampledAt, now]);

  return isFresh ? position : null;
}
