import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import { steadyNow } from '@/core/clock/steadyNow';
import type { UserRole } from '@/core/config/appVariant';
import { accessMessageKind } from '@/core/diagnostics/accessClassifiers';
import { accessDiag } from '@/core/diagnostics/accessDiagnostics';
import { ACTION_CONNECTION_MESSAGE } from '@/core/network/actionFailures';
import { NETWORK_ERROR_MESSAGE, useNetworkNoticeStore } from '@/core/network/networkNoticeStore';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { type OwnVisit, startVisit, type Visit } from '@/core/screen/visit';
import { isSignedIn, useAuthStore } from '@/core/session/authStore';
import { isAccountLockedResponse, showAccountLockedNotice } from '@/core/session/forcedSignOut';
import { setRememberedPhone } from '@/core/session/rememberedPhones';
import { isValidPin } from '@/core/signIn/initialPin';
import { INVALID_LOGIN_MESSAGE } from '@/core/signIn/signInTexts';
import { appState, onAppState } from '@/platform/appState';
import type { AuthNavigation } from '../authNavigation';
import { useSecondsUntil } from '../code/useSecondsUntil';

/** Signs in with the PIN as soon as its sixth digit is entered. */
export function usePinLogin(navigation: AuthNavigation, role: UserRole, phone: string) {
  const loading = useAuthStore((state) => state.loading);
  const error = useAuthStore((state) => state.error);
  const [pin, setPin] = useState('');
  // Until the result has been shown and the cells are empty again.
  const [isAttempting, setAttempting] = useState(false);
  const running = useRef<OwnVisit>(null);
  const submittedPin = useRef<string | null>(null);

  const empty = useCallback(() => {
    submittedPin.current = null;
    setPin('');
  }, []);
  const lockedSeconds = useLoginLock(role, phone, empty);
  const locked = lockedSeconds > 0;

  // If the user leaves the screen or the app, the attempt ends, and they have to type the PIN again.
  useFocusEffect(
    useCallback(() => {
      accessDiag('AD02', 'pin_screen_open', { role });
      const cancel = (reason: string) => {
        if (running.current) accessDiag('AD02', 'pin_request_cancel', { reason });
        running.current?.end();
        running.current = null;
        empty();
        setAttempting(false);
      };
      const stopWatchingApp = onAppState((state) => {
        if (state !== 'active') cancel(state);
      });
      return () => {
        stopWatchingApp();
        cancel('blur');
      };
    }, [role, empty]),
  );

  useEffect(() => {
    if (error) accessDiag('AD02', 'pin_error_visible', { messageKind: accessMessageKind(error) });
  }, [error]);

  const changePin = (digits: string) => {
    if (locked || loading || running.current) return;
    if (error === INVALID_LOGIN_MESSAGE) useAuthStore.getState().clearError();
    setPin(digits);
    if (!isValidPin(digits)) {
      submittedPin.current = null;
    } else if (digits !== submittedPin.current) {
      submittedPin.current = digits;
      void submit(digits);
    }
  };

  const submit = async (complete: string) => {
    if (!navigation.isFocused() || appState() !== 'active') return;
    const attempt = startVisit(() => !isSignedIn());
    const { signal, isCurrent } = attempt;
    running.current = attempt;
    setAttempting(true);
    useAuthStore.getState().clearError();
    accessDiag('AD02', 'pin_submit');
    const signedIn = await useAuthStore.getState().login(phone, complete, role, signal);
    accessDiag('AD02', 'pin_submit_done', { outcome: signedIn ? 'success' : 'failed' });
    if (signal.aborted) return;

    if (signedIn)
      setRememberedPhone(role, phone).catch(() => {}); // the root shows the home of the session
    else if (isCurrent()) await explainRefusal(isCurrent);
    if (running.current !== attempt) return;
    running.current = null;
    setAttempting(false);
  };

  const explainRefusal = async (isCurrent: Visit['isCurrent']) => {
    const { error: message, loginOtpRequired, clearError } = useAuthStore.getState();
    if (loginOtpRequired) {
      clearError();
      navigation.replace('ForgotPassword', { phone, role, intent: 'otpLogin' });
      return;
    }
    empty();
    const lockedUntil = runningLock(role, phone);
    // A wrong PIN is reported below the cells.
    if (!message || (message === INVALID_LOGIN_MESSAGE && !lockedUntil)) return;

    if (isAccountLockedResponse(403, { error: message })) {
      await showAccountLockedNotice(isCurrent);
    } else if (lockedUntil) {
      const isStillLocked = () => isCurrent() && runningLock(role, phone) === lockedUntil;
      await showQueuedAlert('Tạm khóa đăng nhập', message, { isCurrent: isStillLocked });
    } else {
      const text = message === NETWORK_ERROR_MESSAGE ? lostConnectionText() : message;
      await showQueuedAlert('Đăng nhập', text, { isCurrent });
    }
  };

  return {
    pin,
    changePin,
    lockedSeconds,
    disabled: locked || loading || isAttempting,
    isWrongPin: !locked && !isAttempting && error === INVALID_LOGIN_MESSAGE,
  };
}

/** The network notice appears at most once a minute, but the user needs an answer to each PIN that they type. */
function lostConnectionText(): string {
  const notices = useNetworkNoticeStore.getState();
  notices.markFailure(); // a request that timed out has not done this
  return notices.mayShow() ? NETWORK_ERROR_MESSAGE : ACTION_CONNECTION_MESSAGE;
}

/** Epoch ms until which the PIN of this number is refused. Null if it is not refused. */
function runningLock(role: UserRole, phone: string): number | null {
  const { loginLockedUntil, loginLockScope } = useAuthStore.getState();
  return loginLockScope === `${role}:${phone}` && loginLockedUntil && loginLockedUntil > steadyNow()
    ? loginLockedUntil
    : null;
}

/** For how many seconds the PIN of this number is still refused. */
function useLoginLock(role: UserRole, phone: string, onLock: () => void): number {
  const lockedUntil = useAuthStore((state) =>
    state.loginLockScope === `${role}:${phone}` ? state.loginLockedUntil : null,
  );

  useEffect(() => {
    if (!lockedUntil) return;
    onLock();
    const { clearError } = useAuthStore.getState();
    const timer = setTimeout(clearError, Math.max(0, lockedUntil - steadyNow()));
    return () => clearTimeout(timer);
  }, [lockedUntil, onLock]);

  return useSecondsUntil(lockedUntil ?? 0);
}
