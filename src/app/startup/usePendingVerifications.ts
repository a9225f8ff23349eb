import { useEffect, useState } from 'react';
import { resolveWithin } from '@/core/api/resolveWithin';
import { loadPendingPasswordReset } from '@/core/signIn/pendingPasswordReset';
import { loadPendingRegistrationOtp } from '@/core/signIn/pendingRegistrationOtp';

const WAIT_MS = 2_500;

let settling: Promise<unknown> | undefined;

/** Reads what the last run left unfinished, for the sign-in screens. Begins with the app and takes a short while at most. */
export function loadPendingVerifications(): Promise<unknown> {
  settling ??= resolveWithin(Promise.all([loadPendingRegistrationOtp(), loadPendingPasswordReset()]), WAIT_MS, null);
  return settling;
}

/** Whether the sign-in screens may be drawn. */
export function usePendingVerifications(): boolean {
  const [settled, setSettled] = useState(false);
  useEffect(() => {
    void loadPendingVerifications().then(() => setSettled(true));
  }, []);
  return settled;
}
