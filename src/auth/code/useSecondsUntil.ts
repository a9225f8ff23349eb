import { useEffect, useState } from 'react';

const SECOND_MS = 1_000;

/** Counts the seconds down to a moment (epoch ms); 0 once it has passed. */
export function useSecondsUntil(deadline: number): number {
  const [, redraw] = useState({});
  const leftMs = Math.max(0, deadline - Date.now());
  const isAhead = leftMs > 0;

  useEffect(() => {
    if (!isAhead) return;
    const timer = setInterval(() => redraw({}), SECOND_MS);
    return () => clearInterval(timer);
  }, [isAhead]);

  return Math.ceil(leftMs / SECOND_MS);
}
