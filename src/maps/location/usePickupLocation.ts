import { useEffect, useMemo, useState } from 'react';
import type { LocationFix } from '@/core/geo/locationFix';
import { type PermissionActionScope, usePermissionAction } from '@/core/permissions/permissionAction';
import { onAppState } from '@/platform/appState';
import { useLatest } from '@/platform/useLatest';
import { observePickupLocation } from './observePickupLocation';
import type { PickupFix } from './pickupFix';

export interface PickupLocationControl {
  /** Nobody has answered the request yet. */
  locating: boolean;
  /** Better positions are still looked for. */
  recovering: boolean;
  /** Looks for the position, or joins the running search; answers the first usable one, or null. */
  request(isWanted: () => boolean, automaticPermission?: boolean): Promise<LocationFix | null>;
  cancel(): void;
  /** The best position of the latest search, while that still counts. */
  getPoint(): LocationFix | null;
  /** The first answer of the running search; null at once when there is none. */
  waitForPoint(): Promise<LocationFix | null>;
}

/** The rider's position as the pickup: one search at a time, ended with the screen and begun anew after a pause. */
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
  isWanted: () => boolean;
  scope: PermissionActionScope;
  /** It is the newest search, and somebody still wants its result. */
  isCurrent: () => boolean;
  isRunning: boolean;
  abort: () => void;
  point: LocationFix | null;
  firstAnswer: Promise<LocationFix | null>;
}

interface Screen {
  startAction: () => PermissionActionScope;
  onFix: (fix: PickupFix) => void;
  onPhase: (phase: Phase) => void;
}

function createPickupSearches({ startAction, onFix, onPhase }: Screen) {
  let newest: Search | null = null;
  let paused: Search | null = null; // begins again when the app comes back

  const running = () => (newest?.isRunning && newest.isCurrent() ? newest : null);

  const cancel = () => {
    newest?.abort();
    newest = null;
    paused = null;
  };

  const begin = (isWanted: () => boolean, automaticPermission: boolean): Search => {
    cancel();
    const scope = startAction();
    const stop = new AbortController();
    const { promise: firstAnswer, resolve: answer } = openPromise<LocationFix | null>();
    const search: Search = {
      isWanted,
      scope,
      isCurrent: () => newest === search && !stop.signal.aborted && scope.shouldContinue() && isWanted(),
      isRunning: true,
      abort: () => stop.abort(),
      point: null,
      firstAnswer,
    };
    newest = search;
    onPhase('locating');

    const settle = () => {
      const isCurrent = search.isCurrent();
      answer(isCurrent ? search.point : null);
      if (isCurrent) onPhase('recovering');
    };
    stop.signal.addEventListener('abort', () => {
      answer(null);
      if (newest === search) onPhase('idle');
    });
    scope.signal.addEventListener('abort', search.abort);

    observePickupLocation({
      signal: stop.signal,
      shouldContinue: search.isCurrent,
      automaticPermission,
      onSlow: settle,
      onError: settle,
      onFix(fix) {
        if (!search.isCurrent()) return;
        search.point = fix.coords;
        settle();
        onFix(fix);
      },
    }).then(() => {
      settle();
      search.isRunning = false;
      if (newest === search) onPhase('idle');
    });
    return search;
  };

  return {
    request: (isWanted: () => boolean, automaticPermission = false) =>
      (running() ?? begin(isWanted, automaticPermission)).firstAnswer,
    cancel,
    getPoint: () => (newest?.isCurrent() ? newest.point : null),
    waitForPoint: () => running()?.firstAnswer ?? Promise.resolve(null),

    pause() {
      const interrupted = running();
      if (!interrupted) return;
      cancel();
      paused = interrupted;
    },
    /** The user has already answered the question for the permission, and is not asked again. */
    resume() {
      const interrupted = paused;
      paused = null;
      if (interrupted?.scope.shouldContinue() && interrupted.isWanted()) begin(interrupted.isWanted, true);
    },
  };
}

function openPromise<Value>() {
  let resolve: (value: Value) => void = () => {};
  const promise = new Promise<Value>((settle) => {
    resolve = settle;
  });
  return { promise, resolve };
}
