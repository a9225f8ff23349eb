import { useEffect, useReducer } from 'react';
import { isSimulatorRuntime } from '@/core/config/appVariant';
import {
  DRIVER_LOCATION_MAX_AGE_MS,
  type DriverLocationSample,
  isUsableDriverLocation,
} from '@/core/geo/locationFreshness';
import { onReturnToApp } from '@/core/screen/onReturnToApp';

/**
 * The driver's position until it is too old. At that time the component renders again, even if nothing else happens.
 * `now` reads the clock that the time of the position comes from.
 */
export function useFreshPosition(
  position: DriverLocationSample | null,
  now: () => number,
): DriverLocationSample | null {
  const [, lookAgain] = useReducer((looks: number) => looks + 1, 0);
  const isFresh = isUsableDriverLocation(position, isSimulatorRuntime(), now());
  const sampledAt = isFresh ? position.sampledAt : undefined; // positions of simulators have no time

  useEffect(() => {
    if (sampledAt === undefined) return;
    const timer = setTimeout(lookAgain, sampledAt + DRIVER_LOCATION_MAX_AGE_MS + 1 - now());
    const stopListening = onReturnToApp(lookAgain); // timers do not run in the background
    return () => {
      clearTimeout(timer);
      stopListening();
    };
  }, [sampledAt, now]);

  return isFresh ? position : null;
}
