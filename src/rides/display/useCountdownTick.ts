import { useEffect, useReducer } from 'react';
import { useAppActive } from '@/core/screen/useAppActive';

/**
 * Draws the calling component again from time to time, and on the return to the app: for texts that follow the clock,
 * also those that say "hôm nay".
 */
export function useCountdownTick(enabled: boolean, intervalMs = 30_000): void {
  const [, drawAgain] = useReducer((ticks: number) => ticks + 1, 0);
  const isFollowed = useAppActive() && enabled;
  useEffect(() => {
    if (!isFollowed) return;
    const timer = setInterval(drawAgain, intervalMs);
    return () => clearInterval(timer);
  }, [isFollowed, intervalMs]);
}
