import { useEffect, useSyncExternalStore } from 'react';
import {
  hydrateOtpRequests,
  otpEntryDeadline,
  otpRequestDeadline,
  subscribeOtpRequests,
} from '@/core/signIn/otpRequests';
import { useSecondsUntil } from './useSecondsUntil';

/** Seconds until another code may be requested; `key` is an `otpRequestKey`. */
export const useOtpRequestCooldown = (key: string): number => useSecondsLeft(() => otpRequestDeadline(key));

/** Seconds until the server accepts codes again, after too many wrong ones; `key` is an `otpRequestKey`. */
export const useOtpEntryLock = (key: string): number => useSecondsLeft(() => otpEntryDeadline(key));

function useSecondsLeft(deadline: () => number): number {
  useEffect(() => void hydrateOtpRequests(), []); // reads the waits from the previous run of the app
  return useSecondsUntil(useSyncExternalStore(subscribeOtpRequests, deadline));
}
