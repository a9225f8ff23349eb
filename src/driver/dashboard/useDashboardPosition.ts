import { useIsFocused } from '@react-navigation/native';
import { useEffect, useMemo, useRef, useState } from 'react';
import { distanceMeters, type LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { isSignOutInProgress } from '@/core/session/sessionRevision';
import { getCurrentCoords } from '@/maps/location/currentLocation';
import { ensureDriverLocation } from '@/maps/location/ensureLocation';
import { getLastKnownCoords } from '@/maps/location/lastKnownLocation';
import { getLocationBlockedReason } from '@/maps/location/locationAccess';
import { watchLocation } from '@/maps/location/watchLocation';
import { appState } from '@/platform/appState';
import type { Unsubscribe } from '@/platform/types';
import { useLatest } from '@/platform/useLatest';
import type { DriverMapLocation } from '../position/driverMapLocation';
import { useDriverLocationSync } from '../position/useDriverLocationSync';
import { useDriverMapLocation } from '../position/useDriverMapLocation';
import type { DashboardGates } from './dashboardGates';
import type { HomeCamera } from './useDashboardCamera';
import type { HomeRequest } from './useHomeRequest';

interface Home {
  gates: DashboardGates;
  request: HomeRequest;
  camera: HomeCamera;
}

/** Stays the same object while positions come in: only what draws the position (`useSeenLocation`) is drawn again. */
export interface HomePosition {
  location: DriverMapLocation;
  /** Takes a position that the driver asked for. The map moves there and follows. */
  show(fix: LocationFix): void;
  /** For the locate button: may ask for permissions. Null if there is no position, or the driver has left the home. */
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
    (isOnline || isOnRide) && locationActive, // the rider sees the position, even if the driver wants no further rides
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

interface Watch {
  camera: HomeCamera;
  /** During a ride, positions come every second. */
  isOnRide: boolean;
  /** Takes a position. False if it is outdated. */
  accept(fix: LocationFix): boolean;
  report(fix: LocationFix): void;
}

const FOLLOW_MS = 400;
const FOLLOW_PAUSE_MS = 1_200;
const FOLLOW_FROM_M = 5; // so that the map rests while the driver stands

/** Watches the phone's position until the returned function is called. The map follows, unless the driver has moved it. */
export function watchDriver({ camera, isOnRide, accept, report }: Watch): Unsubscribe {
  const watch = new AbortController();
  const isCurrent = () => !watch.signal.aborted && !isSignOutInProgress();
  let followed: { point: LatLng; at: number } | null = null;

  const follow = (fix: LocationFix, durationMs: number) => {
    followed = { point: fix, at: performance.now() };
    camera.centerMapOn(fix, durationMs);
  };
  const takeFirst = (fix: LocationFix | null, durationMs: number) => {
    if (fix && isCurrent() && accept(fix) && camera.isFollowing()) follow(fix, durationMs);
  };
  const takeNext = (fix: LocationFix) => {
    if (!isCurrent() || !accept(fix)) return;
    report(fix);
    if (!camera.isFollowing()) followed = null;
    else if (!followed) follow(fix, FOLLOW_MS);
    else if (performance.now() - followed.at < FOLLOW_PAUSE_MS) return;
    else if (distanceMeters(followed.point, fix) >= FOLLOW_FROM_M) follow(fix, FOLLOW_MS);
  };

  const ignore = () => {}; // the known position stays until it is too old
  takeFirst(getLastKnownCoords(), 0);
  getCurrentCoords({ shouldContinue: isCurrent }).then((fix) => takeFirst(fix, FOLLOW_MS), ignore);
  const options = { highAccuracy: isOnRide, stationaryUpdates: true, skipInitialRead: true, signal: watch.signal };
  watchLocation(takeNext, options).catch(ignore);
  return () => watch.abort();
}

/** Tells a working driver that the phone's location is switched off or refused: once, until there is a position again. */
export function useMissingPosition({ gates, position }: { gates: DashboardGates; position: HomePosition }): void {
  const isNeeded = useIsFocused() && gates.isOnline && gates.locationActive;
  const isTold = useRef(false);
  const { location, requestDriverMapLocation } = position;

  useEffect(() => {
    if (!isNeeded) return;
    const check = async () => {
      if (location.getDrawn()) isTold.current = false;
      else if (!isTold.current && (await getLocationBlockedReason()) && !isTold.current) {
        isTold.current = true;
        await requestDriverMapLocation();
      }
    };
    void check();
    return location.subscribe(() => void check());
  }, [isNeeded, location, requestDriverMapLocation]);
}
