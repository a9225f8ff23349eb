import { useEffect, useReducer } from 'react';
import { useAppActive } from '@/core/screen/useAppActive';

/**
 * Redraws the calling component regularly, and when the app returns to the foreground. For texts that depend on the
 * time, such as "hôm nay".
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
