import { useIsFocused } from '@react-navigation/native';
import { useEffect, useMemo, useState } from 'react';
import type { LocationFix } from '@/core/geo/locationFix';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { isSignOutInProgress } from '@/core/session/sessionRevision';
import { ensureDriverLocation } from '@/maps/location/ensureLocation';
import { appState } from '@/platform/appState';
import type { Unsubscribe } from '@/platform/types';
import { useLatest } from '@/platform/useLatest';
import type { DriverMapLocation } from '../position/driverMapLocation';
import { useDriverLocationSync } from '../position/useDriverLocationSync';
import { useDriverMapLocation } from '../position/useDriverMapLocation';
import type { DashboardGates } from './dashboardGates';
import type { HomeCamera } from './useDashboardCamera';
import type { HomeRequest } from './useHomeRequest';
import { watchDriver } from './watchDriver';

interface Home {
  gates: DashboardGates;
  request: HomeRequest;
  camera: HomeCamera;
}

/** Stays the same object while positions come in: only what draws the position (`useSeenLocation`) is drawn anew. */
export interface HomePosition {
  location: DriverMapLocation;
  /** Takes a position that the driver asked for; the map goes there and follows. */
  show(fix: LocationFix): void;
  /** For the locate button: asks for whatever it takes to know where the driver is. Null: nobody can tell, or wants to. */
  requestDriverMapLocation(): Promise<LocationFix | null>;
  /** Reads and reports the position now. */
  refreshLocation(): void;
  /** Calls back for each position that is taken. */
  onAccepted(listener: () => void): Unsubscribe;
}

/** Where the driver is: for the map, for the server, and for the switch that brings them back online. */
export function useDashboardPosition({ gates, request, camera }: Home): HomePosition {
  const { isOnline, isOnRide, locationActive } = gates;
  const account = useAuthStore(signedInAccount);
  const isFocused = useIsFocused();
  const [listeners] = useState(() => new Set<() => void>());
  const location = useDriverMapLocation(isFocused, (isAvailable) => {
    if (isAvailable) for (const listener of [...listeners]) listener();
  });
  const { pushLocation, refreshLocation } = useDriverLocationSync(
    (isOnline || isOnRide) && locationActive, // the rider watches, also when the driver wants no further rides
    account,
    (isAvailable) => {
      if (!isAvailable && !isSignOutInProgress()) location.clearLocation();
    },
    location.acceptLocation,
  );

  useEffect(() => {
    if (!locationActive || !account) return location.clearLocation();
    const report = (fix: LocationFix) => void pushLocation(fix, true);
    return watchDriver({ camera, isOnRide, accept: location.acceptLocation, report });
  }, [locationActive, account, isOnRide, camera, location, pushLocation]);
  useEffect(() => {
    camera.setCovered(!isFocused);
    const driver = location.getLocation();
    if (driver && camera.isFollowing()) camera.centerMapOn(driver, 0);
  }, [isFocused, camera, location]);

  const latest = useLatest({ request, locationActive });
  return useMemo(
    () => ({
      location,
      show(fix) {
        location.acceptLocation(fix);
        camera.follow(fix);
      },
      async requestDriverMapLocation() {
        if (!latest.current.locationActive) return null;
        return latest.current.request.run(async ({ isWanted, signal }) => {
          const fix = await ensureDriverLocation(isWanted, signal).catch(() => undefined);
          if (fix === undefined || !isWanted()) return null;
          if (!fix) location.clearLocation();
          if (!fix || appState() !== 'active') return null;
          location.acceptLocation(fix);
          void pushLocation(fix, true);
          return fix;
        });
      },
      refreshLocation: () => void refreshLocation(),
      onAccepted(listener) {
        listeners.add(listener);
        return () => void listeners.delete(listener);
      },
    }),
    [location, camera, latest, listeners, pushLocation, refreshLocation],
  );
}
