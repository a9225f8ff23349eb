import { useEffect, useState } from 'react';
import { steadyNow } from '@/core/clock/steadyNow';

const SECOND_MS = 1_000;

/** Counts the seconds down to a moment of `steadyNow`; 0 once it has passed. */
export function useSecondsUntil(deadline: number): number {
  const [, redraw] = useState({});
  const leftMs = Math.max(0, deadline - steadyNow());
  const isAhead = leftMs > 0;

  useEffect(() => {
    if (!isAhead) return;
    const timer = setInterval(() => redraw({}), SECOND_MS);
    return () => clearInterval(timer);
  }, [isAhead]);

  return Math.ceil(leftMs / SECOND_MS);
}
