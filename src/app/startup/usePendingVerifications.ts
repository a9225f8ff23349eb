import { useEffect, useState } from 'react';
import { resolveWithin } from '@/core/api/resolveWithin';
import { loadPendingPasswordReset } from '@/core/signIn/pendingPasswordReset';
import { loadPendingRegistrationOtp } from '@/core/signIn/pendingRegistrationOtp';

const WAIT_MS = 2_500;

/** True once the sign-in screens can read from memory what the last run left unfinished, or have waited long enough. */
export function usePendingVerifications(): boolean {
  const [settled, setSettled] = useState(false);

  useEffect(() => {
    let left = false;
    const loading = Promise.all([loadPendingRegistrationOtp(), loadPendingPasswordReset()]);
    void resolveWithin(loading, WAIT_MS, null).then(() => left || setSettled(true));
    return () => {
      left = true;
    };
  }, []);

  return settled;
}
