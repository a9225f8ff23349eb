import { useEffect, useSyncExternalStore } from 'react';
import { hydrateOtpRequests, otpRequestDeadline, subscribeOtpRequests } from '@/core/signIn/otpRequests';
import { useSecondsUntil } from './useSecondsUntil';

/** Seconds until a code may be asked for again; `key` is an `otpRequestKey`. */
export function useOtpRequestCooldown(key: string): number {
  useEffect(() => void hydrateOtpRequests(), []); // the waits of the last run still count
  return useSecondsUntil(useSyncExternalStore(subscribeOtpRequests, () => otpRequestDeadline(key)));
}
