import { useEffect, useState } from 'react';

const SHORT_MS = 600;

/** Whether `isBusy` has been true for so long that the user should see it. */
export function useLongBusy(isBusy: boolean): boolean {
  const [isLasting, setIsLasting] = useState(false);
  useEffect(() => {
    if (!isBusy) return;
    const timer = setTimeout(() => setIsLasting(true), SHORT_MS);
    return () => {
      clearTimeout(timer);
      setIsLasting(false);
    };
  }, [isBusy]);
  return isLasting;
}
