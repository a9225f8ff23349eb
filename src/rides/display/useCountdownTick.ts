import { useEffect, useReducer } from 'react';

/** Draws the calling component again from time to time, for texts that follow the clock. */
export function useCountdownTick(enabled: boolean, intervalMs = 30_000): void {
  const [, drawAgain] = useReducer((ticks: number) => ticks + 1, 0);
  useEffect(() => {
    if (!enabled) return;
    const timer = setInterval(drawAgain, intervalMs);
    return () => clearInterval(timer);
  }, [enabled, intervalMs]);
}
