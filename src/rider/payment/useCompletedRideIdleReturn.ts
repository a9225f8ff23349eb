import { useCallback, useEffect, useRef } from 'react';
import { steadyNow } from '@/core/clock/steadyNow';
import { appState, onAppState } from '@/platform/appState';
import { useLatest } from '@/platform/useLatest';

const IDLE_MS = 10 * 60_000;

/**
 * Calls `onIdle` after the rider has done nothing for ten minutes. Returns a function to be called whenever they do
 * something. Time while this is disabled or another app is in front counts as idle, too, but only after the rider has
 * seen the page.
 */
export function useCompletedRideIdleReturn(rideId: string, enabled: boolean, onIdle: () => void): () => void {
  const latestOnIdle = useLatest(onIdle);
  const lastActivityAt = useRef<number>(null); // null until the rider has seen the page
  const noteActivity = useCallback(() => {
    lastActivityAt.current = steadyNow();
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: starts again for another ride
  useEffect(() => {
    lastActivityAt.current = null;
  }, [rideId]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: starts again for another ride
  useEffect(() => {
    if (!enabled) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const wait = () => {
      clearTimeout(timer);
      if (appState() !== 'active') return;
      lastActivityAt.current ??= steadyNow();
      const restMs = lastActivityAt.current + IDLE_MS - steadyNow();
      if (restMs > 0) timer = setTimeout(wait, restMs);
      else end(latestOnIdle.current);
    };
    const end = (then?: () => void) => {
      clearTimeout(timer);
      stopListening();
      then?.();
    };
    const stopListening = onAppState(wait);
    wait();
    return () => end();
  }, [enabled, rideId, latestOnIdle]);

  return noteActivity;
}
