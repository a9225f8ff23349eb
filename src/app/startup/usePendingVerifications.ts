import { useEffect, useState } from 'react';
import { loadPendingPasswordReset } from '@/core/signIn/pendingPasswordReset';
import { loadPendingRegistrationOtp } from '@/core/signIn/pendingRegistrationOtp';
import { resolveWithin } from '@/platform/resolveWithin';

const WAIT_MS = 2_500;

let loading: Promise<unknown> | undefined;
let loaded = false;

/** Reads verifications that the last run left unfinished, for the sign-in screens. Has a time limit. */
export function loadPendingVerifications(): Promise<unknown> {
  const reading = () => Promise.all([loadPendingRegistrationOtp(), loadPendingPasswordReset()]);
  loading ??= resolveWithin(reading(), WAIT_MS, null).then(() => {
    loaded = true;
  });
  return loading;
}

/** Whether the unfinished verifications are known, so that the sign-in screens can be drawn. */
export function usePendingVerifications(): boolean {
  const [ready, setReady] = useState(loaded);
  useEffect(() => {
    void loadPendingVerifications().then(() => setReady(true));
  }, []);
  return ready;
}
