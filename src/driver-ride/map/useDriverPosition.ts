import { useCallback, useEffect, useState } from 'react';
import { isSimulatorRuntime } from '@/core/config/appVariant';
import { createNavHeadingState, resolveNavHeading } from '@/core/geo/heading';
import type { LocationFix } from '@/core/geo/locationFix';
import { DRIVER_LOCATION_MAX_AGE_MS, isUsableDriverLocation } from '@/core/geo/locationFreshness';
import { getCurrentCoords } from '@/maps/location/currentLocation';
import { getLastKnownCoords } from '@/maps/location/lastKnownLocation';
import { shouldUseNavSample, usableNavigationFix } from '@/maps/routing/navFixes';
import type { Ride } from '@/rides/record/ride';

interface DriverPosition {
  newest: LocationFix | null;
  /** The newest one that is precise enough for the guidance. */
  guiding: LocationFix | null;
}

/** Where the driver of the ride is. The map hands in the positions that it gets from the phone (`takeFix`). */
export function useDriverPosition({ id, status }: Ride) {
  const [headingState] = useState(createNavHeadingState);
  const [position, setPosition] = useState(
    (): DriverPosition => ({ newest: usable(getLastKnownCoords()), guiding: null }),
  );

  const takeFix = useCallback(
    (fix: LocationFix) => {
      if (!usable(fix)) return;
      const newest = { ...fix, heading: resolveNavHeading(headingState, fix, fix.heading) };
      setPosition(({ guiding }) => {
        const isBetter = usableNavigationFix(newest) && shouldUseNavSample(guiding, newest);
        return { newest, guiding: isBetter ? newest : guiding };
      });
    },
    [headingState],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: a phone that stands still reports nothing, so each step of the ride reads the position
  useEffect(() => {
    let isWanted = true;
    getCurrentCoords({ maxAgeMs: DRIVER_LOCATION_MAX_AGE_MS, shouldContinue: () => isWanted }).then(
      (fix) => fix && isWanted && takeFix(fix),
      () => {}, // the map goes on listening
    );
    return () => {
      isWanted = false;
    };
  }, [id, status, takeFix]);

  return { ...position, takeFix };
}

/** The phone keeps its position for a day. A driver who opens the app for an offer may be far from there by now. */
const usable = (fix: LocationFix | null) => (isUsableDriverLocation(fix, isSimulatorRuntime()) ? fix : null);
