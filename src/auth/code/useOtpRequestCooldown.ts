import { useEffect, useState } from 'react';
import { hydrateOtpRequests, otpRequestDeadline, subscribeOtpRequests } from '@/core/signIn/otpRequests';
import { onAppState } from '@/platform/appState';

const SECOND_MS = 1_000;

/** Seconds until a code may be asked for again; `key` is an `otpRequestKey`. */
export function useOtpRequestCooldown(key: string): number {
  const [, redraw] = useState({});
  const leftMs = Math.max(0, otpRequestDeadline(key) - Date.now());

  useEffect(() => {
    const update = () => redraw({});
    const stopWatchingRequests = subscribeOtpRequests(update); // also tells of the waits of the last run
    const stopWatchingApp = onAppState(update);
    void hydrateOtpRequests();
    return () => {
      stopWatchingRequests();
      stopWatchingApp();
    };
  }, []);

  const isWaiting = leftMs > 0;
  useEffect(() => {
    if (!isWaiting) return;
    const timer = setInterval(() => redraw({}), SECOND_MS);
    return () => clearInterval(timer);
  }, [isWaiting]);

  return Math.ceil(leftMs / SECOND_MS);
}
