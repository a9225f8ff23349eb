import { useEffect } from 'react';
import { setUnauthorizedHandler } from '@/core/api/unauthorized';
import { getLockedAppRole } from '@/core/config/appVariant';
import { useAuthStore } from '@/core/session/authStore';
import { showAccountLockedNotice, showSessionReplacedNotice } from '@/core/session/forcedSignOut';
import { isSignOutInProgress } from '@/core/session/sessionRevision';
import { keepPendingLoginOtp } from '@/core/signIn/pendingLoginOtp';
import { clearPendingPasswordReset } from '@/core/signIn/pendingPasswordReset';
import { clearPendingRegistrationOtp } from '@/core/signIn/pendingRegistrationOtp';

/** Ends a session that does not belong on this app, and what was left of the way to it. */
export function useSessionGuard(): void {
  const token = useAuthStore((state) => state.token);
  const role = useAuthStore((state) => state.role);

  useEffect(() => {
    if (token && role !== getLockedAppRole()) void signOutByForce();
  }, [token, role]);

  useEffect(() => {
    if (!token) return;
    clearPendingPasswordReset(); // whatever was being verified, somebody is in now
    clearPendingRegistrationOtp().catch(() => {});
    keepPendingLoginOtp(null);
  }, [token]);
}

/** Signs out whom the server refuses. Comes before the first request. */
export function heedRefusedSessions(): void {
  setUnauthorizedHandler((code) => {
    if (isSignOutInProgress() || !useAuthStore.getState().token) return; // nobody is left to sign out
    if (code === 'SESSION_REPLACED') void showSessionReplacedNotice();
    if (code === 'ACCOUNT_LOCKED') void showAccountLockedNotice();
    void signOutByForce();
  });
}

const signOutByForce = () => useAuthStore.getState().signOut({ force: true });
