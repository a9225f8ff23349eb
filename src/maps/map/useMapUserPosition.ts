/*
 * Keeps the position that a map draws for the phone, fed by a location watch that runs only while
 * the map shows the position and is watched. Each watch owns an abort controller, and whatever
 * arrives after its abort is dropped. Fixes from the watch reach both the drawn position and
 * `onFix`, whereas a manual refresh changes only what is drawn.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { accessError } from '@/core/diagnostics/accessClassifiers';
import { accessDiag, beginAccessStep } from '@/core/diagnostics/accessDiagnostics';
import type { LocationFix } from '@/core/geo/locationFix';
import { useLatest } from '@/platform/useLatest';
import { getCurrentCoords } from '../location/currentLocation';
import { getLastKnownCoords } from '../location/lastKnownLocation';
import { watchLocation } from '../location/watchLocation';

interface Options {
  showsUserLocation: boolean;
  /** The app is in front, and the screen shows or uses the position. */
  isWatched: boolean;
  highAccuracy: boolean;
  onFix?: (fix: LocationFix) => void;
}

/** The phone's position on a map. While `isWatched` is false, the last one stays drawn. */
export function useMapUserPosition({ showsUserLocation, isWatched, highAccuracy, onFix }: Options) {
  const [position, setPosition] = useState(() => (showsUserLocation ? getLastKnownCoords() : null));
  const [puckGeneration, setPuckGeneration] = useState(0);
  const latestOnFix = useLatest(onFix);
  const watch = useRef<AbortController>(null);
  const lastStart = useRef(Promise.resolve()); // a watch starts only after the previous start has ended
  const isFollowing = showsUserLocation && isWatched;

  useEffect(() => {
    if (!isFollowing) return;
    const own = new AbortController();
    watch.current = own;
    const endStep = beginAccessStep('AD06', 'gps_watch');
    const accept = (fix: LocationFix) => {
      if (own.signal.aborted) return;
      endStep('available', { reason: Number.isFinite(fix.sampledAt) ? 'timestamped_fix' : 'cache_fix' });
      // Keeping the former object for unchanged coordinates spares a render. A fix that differs
      // only in `sampledAt` is therefore not put into state, but `onFix` still gets it.
      setPosition((before) => (before?.lat === fix.lat && before.lng === fix.lng ? before : fix));
      latestOnFix.current?.(fix);
    };

    const known = getLastKnownCoords();
    if (known) accept(known);
    const options = { highAccuracy, skipInitialRead: highAccuracy, signal: own.signal };
    // The last `then` handles failure too, so the chain never rejects and a failed start cannot
    // block the next one. If `highAccuracy` changes, the cleanup aborts the old watch first, and
    // the new start waits here.
    lastStart.current = lastStart.current
      .then(() => watchLocation(accept, options))
      .then(
        () => undefined,
        (error) => {
          const reason = { ...accessError(error) };
          accessDiag('AD06', 'gps_watch_failed', reason);
          endStep('failed', reason);
        },
      );
    return () => {
      own.abort();
      endStep('stopped');
    };
  }, [isFollowing, highAccuracy, latestOnFix]);

  const refreshUserLocation = useCallback(() => {
    const own = watch.current;
    // Compares with the watch captured at the call, so an answer that arrives after a restart is
    // ignored. After a stop the aborted controller stays in the ref, and a refresh then does
    // nothing.
    const isCurrent = () => own !== null && !own.signal.aborted && watch.current === own;
    if (!isCurrent()) return;
    const known = getLastKnownCoords();
    if (known) setPosition(known);
    // Counts up even if the position is the same, so the caller can notice a refresh that moved
    // nothing.
    setPuckGeneration((before) => before + 1);
    getCurrentCoords({ shouldContinue: isCurrent }).then(
      (fix) => {
        if (fix && isCurrent()) setPosition(fix);
      },
      () => {},
    );
  }, []);

  return { position, puckGeneration, refreshUserLocation };
}
