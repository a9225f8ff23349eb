import { useEffect, useMemo, useState } from 'react';
import { distanceMeters } from '@/core/geo/geoMath';
import type { LocationFix } from '@/core/geo/locationFix';
import { isRecentLocation } from '@/core/geo/locationFreshness';
import { type PermissionActionScope, usePermissionAction } from '@/core/permissions/permissionAction';
import { onAppState } from '@/platform/appState';
import { useLatest } from '@/platform/useLatest';
import { observePickupLocation } from './observePickupLocation';
import { PICKUP_FIX_MAX_AGE_MS, PICKUP_PRECISE_ACCURACY_M, type PickupFix } from './pickupFix';

export interface PickupLocationControl {
  /** The search has not given its first answer yet. */
  locating: boolean;
  /** The search still runs, if only for better positions. */
  recovering: boolean;
  /** Starts a search or joins the running one. Resolves with the first usable position, or null. */
  request(isWanted: () => boolean, automaticPermission?: boolean): Promise<LocationFix | null>;
  cancel(): void;
  /** The best position of the latest search, as long as that search is wanted. */
  getPoint(): LocationFix | null;
  /** The first answer of the running search; null at once if none is running. */
  waitForPoint(): Promise<LocationFix | null>;
}

/**
 * The rider's position as the pickup. One search runs at a time; it pauses with the app and ends with the screen. If
 * the rider has not pressed for the position, the app looks for it again when they return after a while, because they
 * may have moved.
 */
export function usePickupLocation({ onFix }: { onFix: (fix: PickupFix) => void }): PickupLocationControl {
  const [phase, setPhase] = useState<Phase>('idle');
  const startAction = usePermissionAction();
  const latest = useLatest({ onFix, startAction });
  const [searches] = useState(() =>
    createPickupSearches({
      startAction: () => latest.current.startAction(),
      onFix: (fix) => latest.current.onFix(fix),
      onPhase: setPhase,
    }),
  );

  useEffect(() => {
    const stopListening = onAppState((state) => {
      if (state === 'background') searches.pause();
      if (state === 'active') searches.resume();
    });
    return () => {
      stopListening();
      searches.cancel();
    };
  }, [searches]);

  return useMemo(
    () => ({ ...searches, locating: phase === 'locating', recovering: phase !== 'idle' }),
    [searches, phase],
  );
}

/** `recovering`: the first answer is given, better positions may follow. */
type Phase = 'idle' | 'locating' | 'recovering';

interface Search {
  /** This is the newest search, and its result is still wanted. */
  isCurrent: () => boolean;
  isWanted: () => boolean;
  /** The rider has pressed for the position. */
  isAskedFor: boolean;
  /** The rider's position from an earlier search. New positions close to it are not reported. */
  knownPlace: LocationFix | null;
  /** Resolves `firstAnswer`. Only the first call has an effect. */
  answer: (point: LocationFix | null) => void;
  firstAnswer: Promise<LocationFix | null>;
  /** `firstAnswer` is resolved. */
  isAnswered: boolean;
  state: 'running' | 'paused' | 'over';
  point: LocationFix | null;
  stopObserving: () => void;
}

interface Screen {
  startAction: () => PermissionActionScope;
  onFix: (fix: PickupFix) => void;
  onPhase: (phase: Phase) => void;
}

function createPickupSearches({ startAction, onFix, onPhase }: Screen) {
  let newest: Search | null = null;

  /** The newest search if it is still wanted and not over. A paused search counts, too. */
  const unfinished = () => (newest && newest.state !== 'over' && newest.isCurrent() ? newest : null);

  const cancel = () => {
    const cancelled = newest;
    newest = null;
    if (!cancelled) return;
    cancelled.stopObserving();
    cancelled.answer(null);
    onPhase('idle');
  };

  const begin = (
    isWanted: () => boolean,
    automaticPermission: boolean,
    knownPlace: LocationFix | null = null,
  ): Search => {
    cancel();
    const scope = startAction();
    const { promise: firstAnswer, resolve: answer } = openPromise<LocationFix | null>();
    const search: Search = {
      isCurrent: () => newest === search && scope.shouldContinue() && isWanted(),
      isWanted,
      isAskedFor: false,
      knownPlace,
      answer,
      firstAnswer,
      isAnswered: false,
      state: 'running',
      point: null,
      stopObserving: () => {},
    };
    newest = search;
    scope.signal.addEventListener('abort', () => {
      if (newest === search) cancel();
    });
    onPhase('locating');
    observe(search, automaticPermission);
    return search;
  };

  const observe = async (search: Search, automaticPermission: boolean) => {
    const observation = new AbortController();
    search.state = 'running';
    search.stopObserving = () => observation.abort();
    const settle = () => {
      if (observation.signal.aborted) return;
      const isCurrent = search.isCurrent();
      search.answer(isCurrent ? search.point : null);
      search.isAnswered = true;
      if (isCurrent) onPhase('recovering');
    };
    await observePickupLocation({
      signal: observation.signal,
      shouldContinue: search.isCurrent,
      automaticPermission,
      onSlow: settle,
      onError: settle,
      onFix(fix) {
        if (!search.isCurrent()) return;
        if (search.knownPlace && hasMoved(search.knownPlace, fix.coords)) search.knownPlace = null;
        search.point = search.knownPlace ?? fix.coords;
        settle();
        if (!search.knownPlace) onFix(fix);
      },
    });
    if (observation.signal.aborted) return; // paused, or cancelled
    settle();
    search.state = 'over';
    if (newest === search) onPhase('idle');
  };

  return {
    request(isWanted: () => boolean, automaticPermission = false) {
      const search = unfinished() ?? begin(isWanted, automaticPermission);
      search.isAskedFor ||= !automaticPermission;
      return search.firstAnswer;
    },
    cancel,
    getPoint: () => (newest?.isCurrent() ? newest.point : null),
    waitForPoint: () => unfinished()?.firstAnswer ?? Promise.resolve(null),

    /** For the app in the background. Android's permission prompt also puts it there, so `firstAnswer` stays open. */
    pause() {
      const search = unfinished();
      if (!search) return;
      search.stopObserving();
      search.state = 'paused';
      search.point = null; // the rider may have moved when they return
    },
    /** Searches with `automaticPermission`: the rider has answered the permission prompt and is not asked again. */
    resume() {
      if (!newest || newest.state === 'running') return;
      const { state, isWanted, isAskedFor, isAnswered } = newest;
      const place = newest.point ?? newest.knownPlace;
      const mayHaveMoved = state === 'paused' ? isAnswered : place && !isRecentLocation(place, PICKUP_FIX_MAX_AGE_MS);
      if (!newest.isCurrent()) cancel();
      else if (mayHaveMoved && !isAskedFor) begin(isWanted, true, place);
      else if (state === 'paused') observe(newest, true);
    },
  };
}

/** Whether the distance is greater than the phone's error. */
const hasMoved = (from: LocationFix, to: LocationFix) =>
  distanceMeters(from, to) > Math.max(PICKUP_PRECISE_ACCURACY_M, to.accuracy ?? 0);

function openPromise<Value>() {
  let resolve: (value: Value) => void = () => {};
  const promise = new Promise<Value>((settle) => {
    resolve = settle;
  });
  return { promise, resolve };
}
