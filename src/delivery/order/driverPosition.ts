import { createStore, useStore } from 'zustand';
import { steadyNow } from '@/core/clock/steadyNow';
import { isSimulatorRuntime } from '@/core/config/appVariant';
import type { LatLng } from '@/core/geo/geoMath';
import {
  DRIVER_LOCATION_MAX_AGE_MS,
  type DriverLocationSample,
  isUsableDriverLocation,
} from '@/core/geo/locationFreshness';
import { onReturnToApp } from '@/core/screen/onReturnToApp';

export type DriverPosition = ReturnType<typeof createDriverPosition>;

/**
 * Where the driver of a parcel is, for the few that draw it: the page around them is not drawn again. A position that is
 * too old is forgotten, also when nothing else happens.
 */
export function createDriverPosition() {
  const store = createStore<{ position: LatLng | null }>(() => ({ position: null }));
  let forgetAt = Number.POSITIVE_INFINITY;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const forgetInTime = () => {
    clearTimeout(timer);
    const waitMs = forgetAt - steadyNow();
    if (waitMs <= 0) store.setState({ position: null });
    else if (waitMs < Number.POSITIVE_INFINITY) timer = setTimeout(forgetInTime, waitMs);
  };

  return {
    store,

    /** `now` is on the clock that the position's time was read from. Null: nobody may know where the driver is. */
    take(sample: DriverLocationSample | null, now: number): void {
      const isUsable = isUsableDriverLocation(sample, isSimulatorRuntime(), now);
      store.setState({ position: isUsable ? { lat: sample.lat, lng: sample.lng } : null });
      const ageMs = now - (sample?.sampledAt ?? Number.POSITIVE_INFINITY); // simulators name no time
      forgetAt = isUsable ? steadyNow() + DRIVER_LOCATION_MAX_AGE_MS - ageMs + 1 : Number.POSITIVE_INFINITY;
      forgetInTime();
    },

    /** Looks to it that positions grow old, until the answered function is called. */
    watch(): () => void {
      const stopListening = onReturnToApp(forgetInTime); // timers sleep in the background
      forgetInTime();
      return () => {
        clearTimeout(timer);
        stopListening();
      };
    },
  };
}

export const useShownPosition = ({ store }: DriverPosition): LatLng | null => useStore(store, (state) => state.position);
