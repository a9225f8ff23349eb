import { useEffect, useState } from 'react';

const NEXT_TRY_MS = [3_000, 10_000, 30_000, 60_000];

/**
 * Whether a picture has to be done without for now. It is asked for again after a while: perhaps only the connection was
 * poor. Another `picture` begins anew.
 */
export function useBrokenPicture(picture: string | null | undefined) {
  const [failure, setFailure] = useState({ picture, times: 0, isBroken: false });
  const own = failure.picture === picture ? failure : { picture, times: 0, isBroken: false };
  const { times, isBroken } = own;

  useEffect(() => {
    const pauseMs = NEXT_TRY_MS[times - 1];
    if (!isBroken || !pauseMs) return;
    const timer = setTimeout(() => setFailure({ picture, times, isBroken: false }), pauseMs);
    return () => clearTimeout(timer);
  }, [picture, times, isBroken]);

  return { isBroken, onError: () => setFailure({ picture, times: times + 1, isBroken: true }) };
}
