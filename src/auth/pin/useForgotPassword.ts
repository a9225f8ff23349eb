/*
 * Runs the code step shared by two flows for a known account, and the PIN step that follows when
 * the PIN is being reset. signsIn picks the source of the code, useLoginCode or useResetCode,
 * which offer the same request and verify. Entered digits go from useOtpCodeEntry to that source.
 * For a reset the accepted code is kept in verifiedCode, which moves the user on to the PIN, and
 * savePin sends it again with the new PIN. A code refused at that point leads back to the code
 * step.
 */
import { isCancel } from 'axios';
import { useEffect, useState } from 'react';
import { extractApiError, extractApiErrorCode, extractFormError } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { useAuthAction } from '@/core/screen/useAuthAction';
import { useAuthStore } from '@/core/session/authStore';
import { otpRequestKey, runOtpCheck } from '@/core/signIn/otpRequests';
import { isInvalidOtpError, otpResetLabel } from '@/core/signIn/otpTexts';
import { clearPendingPasswordReset, currentPendingPasswordReset } from '@/core/signIn/pendingPasswordReset';
import type { AuthNavigation } from '../authNavigation';
import { useOtpCodeEntry } from '../code/useOtpCodeEntry';
import { useOtpEntryLock, useOtpRequestCooldown } from '../code/useOtpRequestCooldown';
import { useStepAlerts } from '../useStepAlerts';
import { useTurningBack } from '../waysBack';
import { useNewPin } from './NewPinStep';
import { useLoginCode } from './useLoginCode';
import { useResetCode } from './useResetCode';

export interface ForgotPassword {
  navigation: AuthNavigation;
  role: UserRole;
  phone: string;
  /** True: the code signs the user in. False: it allows a new PIN. */
  signsIn: boolean;
  /** A code was sent on an earlier visit. */
  resume: boolean;
}

/** Both uses of a code for a known account: signing in without the PIN, and choosing a new one. */
export function useForgotPassword({ navigation, role, phone, signsIn, resume }: ForgotPassword) {
  const purpose = signsIn ? 'login' : 'reset';
  const action = useAuthAction(`${signsIn ? 'login-otp' : 'password-reset'}:${role}:${phone}`, navigation);
  const { clearError, resetPassword } = useAuthStore.getState();
  const storeIsBusy = useAuthStore((state) => state.loading);
  const alerts = useStepAlerts(navigation, signsIn ? 'Chưa đăng nhập được' : 'Chưa đặt lại được mật khẩu');
  const [verifiedCode, setVerifiedCode] = useState<string | null>(null); // once it is set, the user chooses the new PIN
  const [inlineError, setInlineError] = useState<string | null>(null);
  // Decided once, on entering. Signing in always starts with a request, while a reset skips it if
  // the visit resumes an earlier one or the phone still remembers a pending reset.
  const [isFirstCodeDue, setFirstCodeDue] = useState(
    () => signsIn || (!resume && currentPendingPasswordReset(role, phone) === null),
  );
  const requestKey = otpRequestKey(purpose, role, phone);
  const lockSeconds = useOtpEntryLock(requestKey);
  const waitSeconds = useOtpRequestCooldown(requestKey);
  const loginCode = useLoginCode(role, phone);
  // Both sources are called on every render, as hooks must be, so this one is switched off by its
  // last argument: while signing in, until the first request is over, and once the code is
  // verified.
  const resetCode = useResetCode(navigation, role, phone, !signsIn && verifiedCode === null && !isFirstCodeDue);
  const code = signsIn ? loginCode : resetCode;
  const newPin = useNewPin(() => {
    alerts.endStep();
    clearError();
  });

  // Shows the failure if both the step and the caller's own condition still hold when the alert is
  // due. When signing in, LOGIN_OTP_CHANGED gets no text: the user is taken back to Login instead.
  const reportFailure = (error: unknown, fallback: string, isRelevant: () => boolean) => {
    if (signsIn && extractApiErrorCode(error) === 'LOGIN_OTP_CHANGED') {
      if (isRelevant()) navigation.popTo('Login', { phone, role });
      return;
    }
    const text = signsIn && !isCancel(error) ? extractApiError(error, fallback) : extractFormError(error, fallback);
    const { isCurrent } = alerts.step();
    alerts.show(text, () => isCurrent() && isRelevant());
  };

  // Returns true only if a code was sent. In that case the digits and the error of the previous
  // code are removed; after a failure they stay. An abort ends it without an alert.
  const requestCode = async (signal: AbortSignal) => {
    clearError();
    const { isCurrent } = alerts.step();
    const sent = await code.request(signal);
    if (signal.aborted) return false;
    if (sent !== true) {
      alerts.show(sent, isCurrent);
      return false;
    }
    setInlineError(null);
    // entry is declared further down. This works because requestCode runs only after the render
    // has assigned it.
    entry.clearCode();
    return true;
  };

  const entry = useOtpCodeEntry({
    identity: `${purpose}:${role}:${phone}`,
    navigation,
    action,
    busy: storeIsBusy,
    enabled: verifiedCode === null && code.isReady && !isFirstCodeDue && lockSeconds === 0,
    resetEnabled: verifiedCode === null && waitSeconds === 0 && lockSeconds === 0,
    deferVerificationWhileInactive: signsIn,
    inlineInvalidFeedback: true,
    verify(entered, signal) {
      clearError();
      // The check runs under the same key that the entry lock and the cooldown are read with, so
      // all three concern one purpose, role and phone.
      return runOtpCheck(requestKey, () => code.verify(entered, signal));
    },
    onVerified(entered) {
      if (signsIn) return; // the root shows the home of the session
      newPin.clear();
      // The code itself is stored, not just a flag, because resetPassword needs it along with the
      // PIN.
      setVerifiedCode(entered);
    },
    onError(message) {
      alerts.endStep();
      clearError();
      setInlineError(message);
    },
    onOperationError: reportFailure,
    canRequestCodeNow: code.mayRequest,
    requestCode,
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, on entering
  useEffect(() => {
    // Until this request settles, the cells stay disabled. The flag is cleared after a failure
    // too, or they would never open.
    if (!isFirstCodeDue) return;
    const { isCurrent } = alerts.step();
    action
      .run('send', requestCode)
      .catch((error) => reportFailure(error, 'Chưa lấy được mã xác minh.', isCurrent))
      .finally(() => setFirstCodeDue(false));
  }, []);

  /** If the user goes back from the code, the reset is given up. */
  useTurningBack(navigation, () => {
    if (!signsIn && verifiedCode === null) clearPendingPasswordReset(role, phone);
  });

  const stopAction = () => {
    alerts.endStep();
    action.cancel();
    clearError();
  };

  const returnToCode = () => {
    entry.clearCode();
    newPin.clear();
    setInlineError(null);
    setVerifiedCode(null);
  };

  const savePin = async () => {
    // A second press while an action runs is ignored, and without a verified code there is nothing
    // to save with.
    if (action.isRunning() || verifiedCode === null) return;
    clearError();
    if (!newPin.check()) return;
    alerts.endStep();
    const { isCurrent } = alerts.step();
    try {
      const saving = await action.run('reset', (signal) =>
        resetPassword({ phone, otp: verifiedCode, password: newPin.pin, role }, signal),
      );
      if (saving?.value) {
        // The reset is done on the server, so it is forgotten even if the user has moved on. Only
        // the navigation depends on the step. It replaces the whole stack, so that going back
        // cannot reopen the finished reset.
        clearPendingPasswordReset(role, phone);
        if (isCurrent()) navigation.reset({ index: 0, routes: [{ name: 'Login', params: { phone, role } }] });
      } else if (saving && isCurrent()) {
        // A refusal that is not thrown leaves its text in the store. It is read before clearError
        // removes it.
        const { error } = useAuthStore.getState();
        clearError();
        alerts.show(error, isCurrent);
      }
    } catch (error) {
      // A refused code cannot be used for another try with a different PIN, so the user has to
      // enter a code again. showInvalidCode comes last because returnToCode clears the digits and
      // the inline error.
      if (!isInvalidOtpError(error)) return reportFailure(error, 'Không đặt lại được mật khẩu.', isCurrent);
      clearError();
      returnToCode();
      entry.showInvalidCode();
    }
  };

  const isSending = action.busy === 'send' || entry.resetLoading;
  // The countdown shows the lock if there is one, otherwise the longer of the two waits. With a
  // lock of 40 s it shows 40; with no lock, 30 s of cooldown and 120 s of validity, it shows 120.
  return {
    step: verifiedCode === null ? ('code' as const) : ('pin' as const),
    entry,
    isAwaitedFromStaff: !signsIn && resetCode.status === 'PENDING',
    codeError: !signsIn && !resetCode.isReady && !isSending ? 'Chưa có mã còn hiệu lực.' : inlineError,
    remainingSeconds: lockSeconds || Math.max(waitSeconds, code.remainingSeconds),
    resetLabel: otpResetLabel(code.remainingSeconds, waitSeconds, lockSeconds),
    leave() {
      stopAction();
      navigation.goBack();
    },

    newPin,
    isBusy: action.busy !== null || storeIsBusy,
    isSaving: action.busy === 'reset',
    savePin,
    // Also cancels a running save, unlike the inner function of the same name, which savePin calls
    // when its own request has already ended.
    returnToCode() {
      stopAction();
      returnToCode();
    },
  };
}
