import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { steadyNow } from '@/core/clock/steadyNow';
import type { UserRole } from '@/core/config/appVariant';
import { useAppActive } from '@/core/screen/useAppActive';
import { type OtpRequestResult, otpRequestKey, runOtpCheck } from '@/core/signIn/otpRequests';
import { isInvalidOtpError, otpResetLabel } from '@/core/signIn/otpTexts';
import { hasFixedRegistrationPhoneOtp } from '@/core/signIn/registrationPhoneProofs';
import { registrationPhoneService } from '@/core/signIn/registrationPhoneService';
import { useOtpEntryLock } from '../code/useOtpRequestCooldown';
import { useSecondsUntil } from '../code/useSecondsUntil';
import {
  challengeFromAnswer,
  confirmedChallenge,
  isStillActive,
  rememberChallenge,
  rememberedChallenge,
} from './registrationChallenge';
import { waitForGatewayOutcome } from './waitForGatewayOutcome';

/** The code that proves a phone number: its state, and how to get another one. */
export function useRegistrationChallenge(role: UserRole, phone: string) {
  const [challenge, setChallenge] = useState(() => rememberedChallenge(role, phone));
  const key = otpRequestKey('registration-phone', role, phone);
  const lockSeconds = useOtpEntryLock(key);
  const check = useRememberedChallengeCheck(role, phone, challenge, setChallenge);

  const { expiresAt = 0, retryAt = 0 } = challenge ?? {};
  useSecondsUntil(Math.max(expiresAt, retryAt)); // draws again each second until both have passed
  const now = steadyNow();
  const isChecking = check.isNeeded && !check.hasFailed;
  const isExpired = !isChecking && challenge !== null && now >= expiresAt;
  const isBlocked = lockSeconds > 0;

  const gatewayToken = challenge?.smsGateway && !isChecking && !isExpired ? challenge.token : null;
  const gateway = useGatewayOutcome(role, phone, gatewayToken);
  const hasSmsFailed = gateway.outcomeOf(challenge?.token) === 'failed' && !isExpired;

  const hasFixedCode = hasFixedRegistrationPhoneOtp(role, phone);
  const isResetShown = !hasFixedCode || isExpired || !challenge;
  const validMs = hasSmsFailed ? 0 : expiresAt - now;
  const remainingMs = Math.max(validMs, hasSmsFailed ? 0 : retryAt - now);

  /**
   * Requests a new code. With `renews`, it replaces the present one if the text message with that one could not be
   * sent.
   */
  const request = async (signal: AbortSignal, renews: boolean) => {
    const isReplacing = renews && hasSmsFailed && expiresAt > steadyNow();
    const failedChallenge = isReplacing ? challenge?.token : undefined;
    await take(await registrationPhoneService.request(role, phone, signal, true, failedChallenge), signal);
  };

  /** The answer is taken over even if the user has switched to another app. */
  const take = async (answer: OtpRequestResult, signal: AbortSignal): Promise<void> => {
    const next = challengeFromAnswer(answer, steadyNow());
    if (!signal.aborted) await rememberChallenge(role, phone, next);
    setChallenge(next);
  };

  /**
   * The digits may belong to a newer code, because the server may have handled an earlier request late. So if the code
   * is wrong, the newest code is tried, too.
   */
  const verify = async (token: string, digits: string, signal: AbortSignal): Promise<void> => {
    try {
      await registrationPhoneService.verify(role, phone, token, digits, signal);
    } catch (error) {
      const open = isInvalidOtpError(error)
        ? await registrationPhoneService.recover(role, phone, signal).catch(() => null)
        : null;
      if (!open?.challenge || open.challenge === token) throw error;
      await take(open, signal);
      await registrationPhoneService.verify(role, phone, open.challenge, digits, signal);
    }
  };

  /** False if the server still accepts the present code. */
  const mayRenew = async (signal: AbortSignal): Promise<boolean> => {
    if (!challenge) return true;
    const answer = await registrationPhoneService.status(role, phone, challenge.token, signal);
    if (!isStillActive(answer)) return true;
    if (!signal.aborted) setChallenge(confirmedChallenge(challenge, answer, steadyNow()));
    return hasSmsFailed && answer.gatewayOutcome === 'failed';
  };

  return {
    challenge,
    check: { ...check, isChecking },
    isExpired,
    isBlocked,
    hasSmsFailed,
    hasFixedCode,
    isResetShown,
    canEnter: !check.isNeeded && challenge !== null && !isExpired && !isBlocked,
    canReset: !check.isNeeded && isResetShown && !isBlocked && (hasSmsFailed || !challenge || now >= retryAt),
    remainingSeconds: lockSeconds || seconds(remainingMs),
    resetLabel: otpResetLabel(seconds(validMs), seconds(remainingMs), lockSeconds),
    request: (...how: Parameters<typeof request>) => runOtpCheck(key, () => request(...how)),
    verify: (...entered: Parameters<typeof verify>) => runOtpCheck(key, () => verify(...entered)),
    mayRenew: (signal: AbortSignal) => runOtpCheck(key, () => mayRenew(signal)),
  };
}

export type RegistrationChallenge = ReturnType<typeof useRegistrationChallenge>;

const seconds = (ms: number) => Math.max(0, Math.ceil(ms / 1000));

type Challenge = ReturnType<typeof rememberedChallenge>;

/**
 * Asks the server whether a code from an earlier visit is still valid, and again on each return to the screen or the
 * app.
 */
function useRememberedChallengeCheck(
  role: UserRole,
  phone: string,
  challenge: Challenge,
  setChallenge: (challenge: Challenge) => void,
) {
  const [hasFailed, setFailed] = useState(false);
  const isAppActive = useAppActive();
  const isNeeded = challenge?.isUnconfirmed === true;
  const retry = useCallback(() => setFailed(false), []);

  useFocusEffect(
    useCallback(() => {
      if (isAppActive) retry();
    }, [isAppActive, retry]),
  );

  useFocusEffect(
    useCallback(() => {
      if (!challenge?.isUnconfirmed || hasFailed || !isAppActive) return;
      const stop = new AbortController();
      const ask = async () => {
        const answer = await registrationPhoneService.status(role, phone, challenge.token, stop.signal);
        if (stop.signal.aborted) return;
        const confirmed = confirmedChallenge(challenge, answer, steadyNow());
        setChallenge(confirmed);
        void rememberChallenge(role, phone, confirmed);
      };
      ask().catch(() => {
        if (!stop.signal.aborted) setFailed(true);
      });
      return () => stop.abort();
    }, [role, phone, challenge, setChallenge, hasFailed, isAppActive]),
  );

  return { isNeeded, hasFailed, canRetry: hasFailed && isAppActive, retry };
}

/** Finds out whether the text message with the code `token` was sent. Null: there is nothing to find out. */
function useGatewayOutcome(role: UserRole, phone: string, token: string | null) {
  const [known, setKnown] = useState<{ token: string; outcome: string }>();
  const isAppActive = useAppActive();
  const isAsked = token !== null && known?.token !== token && isAppActive;

  useFocusEffect(
    useCallback(() => {
      if (!isAsked || token === null) return;
      const stop = new AbortController();
      const ask = () => registrationPhoneService.status(role, phone, token, stop.signal);
      void waitForGatewayOutcome(ask, stop.signal).then((outcome) => {
        if (outcome && !stop.signal.aborted) setKnown({ token, outcome });
      });
      return () => stop.abort();
    }, [role, phone, token, isAsked]),
  );

  return { outcomeOf: (asked: string | undefined) => (known?.token === asked ? known?.outcome : undefined) };
}
