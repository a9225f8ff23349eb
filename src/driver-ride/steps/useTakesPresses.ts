import { useEffect, useState } from 'react';

/** What has just come up may lie under a thumb that was on its way to something else. */
const UNMEANT_PRESSES_MS = 500;

/** Whether a control that stands since the first drawing may be pressed. */
export function useTakesPresses(): boolean {
  const [takesPresses, setTakesPresses] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setTakesPresses(true), UNMEANT_PRESSES_MS);
    return () => clearTimeout(timer);
  }, []);
  return takesPresses;
}
