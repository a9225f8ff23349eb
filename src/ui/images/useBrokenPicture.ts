import { useEffect, useState } from 'react';
import { onBackOnline } from '@/core/network/onBackOnline';
import { onPictureRetry } from '@/platform/brokenPictures';

const NEXT_TRY_MS = [3_000, 10_000, 30_000, 60_000];

/**
 * Whether a picture could not be loaded. The reason may be a poor connection, so it is tried again after a while, when
 * the connection is back, and when the user refreshes the page. Another `picture` starts anew.
 */
export function useBrokenPicture(picture: string | null | undefined) {
  const [failure, setFailure] = useState({ picture, times: 0, isBroken: false });
  const own = failure.picture === picture ? failure : { picture, times: 0, isBroken: false };
  const { times, isBroken } = own;

  useEffect(() => {
    if (!isBroken) return;
    const tryAgain = (timesSoFar: number) => setFailure({ picture, times: timesSoFar, isBroken: false });
    const beginAnew = () => tryAgain(0);
    const pauseMs = NEXT_TRY_MS[times - 1];
    const timer = pauseMs ? setTimeout(tryAgain, pauseMs, times) : undefined;
    const stops = [onBackOnline(beginAnew), onPictureRetry(beginAnew)];
    return () => {
      clearTimeout(timer);
      for (const stop of stops) stop();
    };
  }, [picture, times, isBroken]);

  return { isBroken, onError: () => setFailure({ picture, times: times + 1, isBroken: true }) };
}
