/*
 * Takes a phone number from the first code request to accepted digits. While there is no
 * challenge, a focus effect requests a code; the entry hook then collects the digits, verifies
 * them against the current challenge, and handles resets through `mayRenew` and `request`.
 * Requesting, checking and verifying each pass through `begin` first, so a failure is reported
 * under the title of the step begun last. Alerts share one `alerts` object and are dropped once
 * their step is no longer current, while the entry's own messages go to `inlineError`.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import { extractApiErrorCode, extractFormError, isApiConnectionError } from '@/core/api/apiErrors';
import { steadyNow } from '@/core/clock/steadyNow';
import type { UserRole } from '@/core/config/appVariant';
import { useAppActive } from '@/core/screen/useAppActive';
import { useAuthAction } from '@/core/screen/useAuthAction';
import { expiredOtpError, isInvalidOtpError } from '@/core/signIn/otpTexts';
import { useLatest } from '@/platform/useLatest';
import type { AuthNavigation } from '../authNavigation';
import { useOtpCodeEntry } from '../code/useOtpCodeEntry';
import { useStepAlerts } from '../useStepAlerts';
import { useRegistrationChallenge } from './useRegistrationChallenge';

interface RegistrationPhoneCode {
  navigation: AuthNavigation;
  role: UserRole;
  phone: string;
  onVerified: () => void;
}

/** The title of the alert, by the step that failed. */
const FAILURE_TITLES = {
  request: 'Chưa lấy được mã xác minh',
  check: 'Chưa kiểm tra được mã xác minh',
  verify: 'Chưa xác minh được số điện thoại',
};

/** Proves one phone number: requests a code, checks what the user enters, and keeps the proof for the registration. */
export function useRegistrationPhoneCode({ navigation, role, phone, onVerified }: RegistrationPhoneCode) {
  const identity = `registration-otp:${role}:${phone}`;
  const action = useAuthAction(identity, navigation);
  const alerts = useStepAlerts(navigation, FAILURE_TITLES.request);
  const code = useRegistrationChallenge(role, phone);
  // Callbacks can outlive the render that created them; through this ref they see the newest
  // challenge and lock instead of those they closed over.
  const latestCode = useLatest(code);
  const [inlineError, setInlineError] = useState<string | null>(null);
  const step = useRef<keyof typeof FAILURE_TITLES>('request');

  const begin = (next: keyof typeof FAILURE_TITLES) => {
    // A check leaves the current alert step open, because it only asks whether a new code may be
    // requested. Requesting and verifying start something new, so they end it.
    if (next !== 'check') alerts.endStep();
    step.current = next;
  };

  const requestCode = (signal: AbortSignal, renews: boolean) => {
    begin('request');
    return code.request(signal, renews);
  };

  // The moment of expiry already counts as lapsed: with `expiresAt` 60000, this is false at 59999
  // and true at 60000. Without a challenge the limit is 0.
  const hasLapsed = () => steadyNow() >= (latestCode.current.challenge?.expiresAt ?? 0);

  /**
   * False for a wrong code, which is reported below the cells, and for an expired one, which has an alert of its own.
   */
  const isWorthAnAlert = (error: unknown) => {
    // Connection errors are tested first, so they are reported even when the code has lapsed in
    // the meantime.
    if (isApiConnectionError(error)) return true;
    if (isInvalidOtpError(error)) return false;
    return latestCode.current.hasFixedCode || !latestCode.current.challenge || !hasLapsed();
  };

  const reportFailure = (error: unknown, fallback: string, isStillRelevant: () => boolean) => {
    // The step is captured when the failure arrives. `isRelevant` is also handed to `alerts.show`,
    // so the conditions can be tested again later, for instance after the code has lapsed.
    const { isCurrent } = alerts.step();
    if (!isStillRelevant() || !isCurrent()) return;
    const isRelevant = () => isStillRelevant() && isCurrent() && isWorthAnAlert(error);
    if (isRelevant()) alerts.show(failureText(error, fallback), isRelevant, FAILURE_TITLES[step.current]);
  };

  const entry = useOtpCodeEntry({
    identity,
    navigation,
    action,
    enabled: code.canEnter,
    resetEnabled: code.canReset,
    deferVerificationWhileInactive: true,
    inlineInvalidFeedback: true,
    invalidMessage: 'Mã xác minh chưa đúng.',
    renewExpiredOnInvalid: true,
    isCodeCurrent: () => !hasLapsed(),
    async verify(digits, signal) {
      begin('verify');
      // Time may have passed since the last render, so expiry is tested again here; a lapsed code
      // fails without a call to the server.
      if (!code.challenge || hasLapsed()) throw expiredOtpError();
      await code.verify(code.challenge.token, digits, signal);
    },
    onVerified,
    onError(message) {
      alerts.endStep();
      setInlineError(message);
    },
    onOperationError: reportFailure,
    canRequestCodeNow(signal) {
      begin('check');
      return code.mayRenew(signal);
    },
    requestCode: (signal) => requestCode(signal, true),
  });

  // These functions are new on each render. Kept in a ref, they stay out of the effect's
  // dependencies, so a mere rerender does not request another code.
  const latest = useLatest({ requestCode, reportFailure, run: action.run });
  const hasChallenge = code.challenge !== null;
  useFocusEffect(
    useCallback(() => {
      // The lock is read through the ref and is not a dependency: when it ends, that alone does
      // not start a request.
      if (hasChallenge || latestCode.current.isBlocked) return;
      let isHere = true;
      const { run, requestCode, reportFailure } = latest.current;
      run('request', (signal) => requestCode(signal, false)).catch((error) =>
        reportFailure(error, 'Chưa nhận được mã. Thử lại nhé.', () => isHere),
      );
      return () => {
        // Leaving only silences the failure alert; this cleanup does not cancel the request.
        isHere = false;
      };
    }, [hasChallenge, latest, latestCode]),
  );

  const isAppActive = useAppActive();
  useExpiryAlert(
    code.isExpired && !code.check.isNeeded && isAppActive && !entry.processing,
    code.challenge?.expiresAt,
    alerts,
  );

  const isEntryOpen = !entry.disabled && isAppActive;
  const { inputRef } = entry;
  useEffect(() => {
    if (isEntryOpen) inputRef.current?.focus();
  }, [isEntryOpen, inputRef]);

  return {
    code,
    entry,
    inlineError,
    stop() {
      alerts.endStep();
      action.cancel();
    },
  };
}

/** Says once that a code has expired, and again only if its expiry has changed since. */
function useExpiryAlert(isDue: boolean, expiresAt: number | undefined, alerts: ReturnType<typeof useStepAlerts>) {
  const toldOf = useRef<number>(undefined);

  useFocusEffect(
    useCallback(() => {
      if (!isDue || toldOf.current === expiresAt) return;
      let isHere = true;
      const { isCurrent } = alerts.step();
      // Asking has a side effect: the first true answer marks this expiry as told, so a second
      // call for the same expiry returns false. An alert that was never relevant leaves no mark
      // and can still be shown later.
      const isRelevant = () => {
        if (!isHere || !isCurrent() || toldOf.current === expiresAt) return false;
        toldOf.current = expiresAt;
        return true;
      };
      alerts.show('Vui lòng yêu cầu mã mới.', isRelevant, 'Mã đã hết hạn.');
      return () => {
        isHere = false;
      };
    }, [isDue, expiresAt, alerts]),
  );
}

const UNUSABLE_NUMBER: unknown[] = ['REGISTRATION_PHONE_ACCOUNT_EXISTS', 'ACCOUNT_LOCKED'];

/**
 * The order matters: an unusable number gets its own text before the connection test, and
 * `fallback` is only handed on for what remains.
 */
function failureText(error: unknown, fallback: string): string | null {
  if (UNUSABLE_NUMBER.includes(extractApiErrorCode(error))) {
    return 'Số điện thoại này không thể đăng ký. Vui lòng sử dụng số điện thoại khác.';
  }
  if (isApiConnectionError(error)) return 'Vui lòng kiểm tra lại kết nối mạng, hoặc thử lại sau.';
  return extractFormError(error, fallback);
}
