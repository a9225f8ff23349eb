import { useEffect, useState } from 'react';

/** Whether the component has been there for so long. A wait that is over at once needs no words: they would only flash. */
export function useTimePassed(ms: number): boolean {
  const [hasPassed, setPassed] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setPassed, ms, true);
    return () => clearTimeout(timer);
  }, [ms]);
  return hasPassed;
}
