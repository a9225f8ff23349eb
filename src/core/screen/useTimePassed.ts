import { useEffect, useState } from 'react';

/** Whether the component has been mounted for `ms`. For texts about a wait: they must not flash when the wait is short. */
export function useTimePassed(ms: number): boolean {
  const [hasPassed, setPassed] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setPassed, ms, true);
    return () => clearTimeout(timer);
  }, [ms]);
  return hasPassed;
}
