import { distanceMeters, type LatLng } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import { isSignOutInProgress } from '@/core/session/sessionRevision';
import { getCurrentCoords } from '@/maps/location/currentLocation';
import { getLastKnownCoords } from '@/maps/location/lastKnownLocation';
import { watchLocation } from '@/maps/location/watchLocation';
import type { Unsubscribe } from '@/platform/types';
import type { HomeCamera } from './useDashboardCamera';

interface Watch {
  camera: HomeCamera;
  /** A ride runs: positions come every second. */
  isOnRide: boolean;
  /** Whether the position is newer than the one known. */
  accept(fix: LocationFix): boolean;
  report(fix: LocationFix): void;
}

const FOLLOW_MS = 400;
const FOLLOW_PAUSE_MS = 1_200;
const FOLLOW_FROM_M = 5; // a standing driver leaves the map at rest

/** Follows the phone until the returned function is called, and the map follows with it while the driver lets it. */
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

  const ignore = () => {}; // the position known stays until it is too old
  takeFirst(getLastKnownCoords(), 0);
  getCurrentCoords({ shouldContinue: isCurrent }).then((fix) => takeFirst(fix, FOLLOW_MS), ignore);
  const options = { highAccuracy: isOnRide, stationaryUpdates: true, skipInitialRead: true, signal: watch.signal };
  watchLocation(takeNext, options).catch(ignore);
  return () => watch.abort();
}
