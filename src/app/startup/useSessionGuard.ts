import { useEffect } from 'react';
import { setUnauthorizedHandler } from '@/core/api/unauthorized';
import { getLockedAppRole } from '@/core/config/appVariant';
import { useAuthStore } from '@/core/session/authStore';
import { showAccountLockedNotice, showSessionReplacedNotice } from '@/core/session/forcedSignOut';
import { isSignOutInProgress } from '@/core/session/sessionRevision';
import { keepPendingLoginOtp } from '@/core/signIn/pendingLoginOtp';
import { clearPendingPasswordReset } from '@/core/signIn/pendingPasswordReset';
import { clearPendingRegistrationOtp } from '@/core/signIn/pendingRegistrationOtp';

/** Signs out sessions of the other app's role. After a sign-in, forgets unfinished verifications. */
export function useSessionGuard(): void {
  const token = useAuthStore((state) => state.token);
  const role = useAuthStore((state) => state.role);

  useEffect(() => {
    if (token && role !== getLockedAppRole()) void signOutByForce();
  }, [token, role]);

  useEffect(() => {
    if (!token) return;
    clearPendingPasswordReset(); // Unfinished verifications are pointless once somebody is signed in.
    clearPendingRegistrationOtp().catch(() => {});
    keepPendingLoginOtp(null);
  }, [token]);
}

/** Signs out sessions that the server refuses. Must be called before the first request. */
export function signOutRefusedSessions(): void {
  setUnauthorizedHandler((code) => {
    if (isSignOutInProgress() || !useAuthStore.getState().token) return; // The user has been signed out already.
    if (code === 'SESSION_REPLACED') void showSessionReplacedNotice();
    if (code === 'ACCOUNT_LOCKED') void showAccountLockedNotice();
    void signOutByForce();
  });
}

const signOutByForce = () => useAuthStore.getState().signOut({ force: true });
