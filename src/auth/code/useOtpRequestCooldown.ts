import { useEffect, useSyncExternalStore } from 'react';
import {
  hydrateOtpRequests,
  otpEntryDeadline,
  otpRequestDeadline,
  subscribeOtpRequests,
} from '@/core/signIn/otpRequests';
import { useSecondsUntil } from './useSecondsUntil';

/** Seconds until a code may be asked for again; `key` is an `otpRequestKey`. */
export const useOtpRequestCooldown = (key: string): number => useSecondsLeft(() => otpRequestDeadline(key));

/** Seconds until the server takes a code again, after too many wrong ones; `key` is an `otpRequestKey`. */
export const useOtpEntryLock = (key: string): number => useSecondsLeft(() => otpEntryDeadline(key));

function useSecondsLeft(deadline: () => number): number {
  useEffect(() => void hydrateOtpRequests(), []); // the waits of the last run still count
  return useSecondsUntil(useSyncExternalStore(subscribeOtpRequests, deadline));
}
