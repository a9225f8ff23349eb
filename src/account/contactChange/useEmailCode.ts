/*
 * Obtains a code for an e-mail address, has the entered digits checked and hands the resulting
 * proof to `onVerified`. While the app is active without a challenge, an effect looks for a code
 * that the server has open, and the first time may request one. The stored challenge enables the
 * entry, whose digits are sent together with the challenge's token. A check without a clear
 * outcome is kept and blocks the entry until the same pair has been sent again. Waits and locks
 * come from shared keys, so they are not part of this hook's own state.
 */
import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useOtpCodeEntry } from '@/auth/code/useOtpCodeEntry';
import { useOtpEntryLock, useOtpRequestCooldown } from '@/auth/code/useOtpRequestCooldown';
import { useSecondsUntil } from '@/auth/code/useSecondsUntil';
import { useStepAlerts } from '@/auth/useStepAlerts';
import { extractFormError } from '@/core/api/apiErrors';
import { steadyNow } from '@/core/clock/steadyNow';
import { useAppActive } from '@/core/screen/useAppActive';
import { useAuthAction } from '@/core/screen/useAuthAction';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { otpRequestDeadline, otpRequestKey, runOtpCheck } from '@/core/signIn/otpRequests';
import { expiredOtpError } from '@/core/signIn/otpTexts';
import type { CodeWaits } from '../contact/codeWaits';
import { contactOtpOutcomeUncertain, isEmailConflict } from '../contact/contactChangeRules';
import { contactVerificationService } from '../contact/contactVerificationService';
import { emailVerificationService } from '../contact/emailVerificationService';
import { type EmailChallenge, readEmailChallenge } from './emailChallenge';

export interface EmailCodeOptions {
  /** In lower case, without blanks around it. */
  email: string;
  onVerified: (proof: string) => void;
  /**
   * Called when the user gives up, but also when the server has rejected the address or reports a
   * conflict.
   */
  onCancel: () => void;
}

/**
 * Token and digits stay together, so a repeated check uses the challenge that the digits were
 * entered for.
 */
interface SentCode {
  challenge: string;
  code: string;
}

/**
 * Gets a code for one e-mail address, and has it checked once the user has entered it. A code that was sent before is
 * used; without one, a new one is requested.
 */
export function useEmailCode({ email, onVerified, onCancel }: EmailCodeOptions) {
  const navigation = useNavigation();
  const session = useAuthStore.getState(); // read once: for another account, the page is mounted anew
  const { profile } = session;
  const account = signedInAccount(session);
  const role = profile?.role === 'driver' ? 'driver' : 'rider';
  // Built from the account and not from the address, so the wait after a request also holds for
  // the next address tried.
  const requestKey = otpRequestKey('email', role, profile?.id ?? '');
  const lockKey = otpRequestKey('email', role, email); // another address has a lock of its own
  const identity = `${account}:${email}`;
  const action = useAuthAction(identity, navigation);
  const alerts = useStepAlerts(navigation, 'Chưa xác minh được Gmail', account);

  const [challenge, setChallenge] = useState<EmailChallenge | null>(null);
  // The code that was sent and whose outcome is unknown.
  const [unsettled, setUnsettled] = useState<SentCode | null>(null);
  const [mustWait, setMustWait] = useState(false); // the server has no code for this address, and sends none yet

  const lockSeconds = useOtpEntryLock(lockKey);
  const requestSeconds = useOtpRequestCooldown(requestKey);
  const codeSeconds = useSecondsUntil(challenge?.expiresAt ?? 0);
  const retrySeconds = useSecondsUntil(challenge?.retryAt ?? 0);

  const tell = async (error: unknown, fallback: string, isCurrent = alerts.step().isCurrent) => {
    // Taken before the alert is awaited. If another step has begun by the time it closes, a
    // conflict no longer closes the page.
    const { isCurrent: isSameStep } = alerts.step();
    await alerts.show(extractFormError(error, fallback), () => isCurrent() && isSameStep());
    if (isEmailConflict(error) && isSameStep()) onCancel(); // another address is needed
  };

  const check = async (sent: SentCode, signal: AbortSignal): Promise<string> => {
    alerts.endStep();
    try {
      const proof = await runOtpCheck(lockKey, () =>
        emailVerificationService.verify(email, sent.challenge, sent.code, signal),
      );
      setUnsettled(null);
      return proof;
    } catch (error) {
      // An unclear outcome keeps the pair for `settle`. A clear refusal drops it, which lets the
      // user enter digits again. The error goes on to the caller, which shows it.
      setUnsettled(contactOtpOutcomeUncertain(error) ? sent : null);
      throw error;
    }
  };

  /** Stores the code of an answer. Returns whether there is one. */
  const take = (next: EmailChallenge | null, signal: AbortSignal): boolean => {
    // An answer that arrives after the abort must not replace the current challenge.
    if (signal.aborted || !next) return false;
    setChallenge(next);
    setMustWait(false);
    return true;
  };

  const requestCode = async (signal: AbortSignal) => {
    alerts.endStep();
    return take(readEmailChallenge(await emailVerificationService.request(email, signal)), signal);
  };

  /** Takes over the code that the server has sent to this address. If there is none, `mayRequest` asks for one. */
  const findCode = async (signal: AbortSignal, mayRequest: boolean): Promise<boolean> => {
    const open = await contactVerificationService.get(role, 'email', signal);
    if (signal.aborted) return false;
    // An open verification for another address is ignored, as its code would prove the wrong one.
    const isSame = open?.email === email;
    if (isSame && open.status === 'REJECTED') {
      await alerts.show(open.rejectionReason ?? null);
      if (!signal.aborted) onCancel();
      return false;
    }
    if (isSame && take(readEmailChallenge(open), signal)) return true;
    // Read at this moment, because `requestSeconds` belongs to the render that created this
    // function. While the wait runs, no code is requested, even if `mayRequest` is true.
    const isWaiting = otpRequestDeadline(requestKey) > 0;
    setMustWait(isWaiting);
    return mayRequest && !isWaiting && requestCode(signal);
  };

  const entry = useOtpCodeEntry({
    identity,
    navigation,
    action,
    account,
    enabled: challenge !== null && lockSeconds === 0 && !unsettled,
    resetEnabled: lockSeconds === 0 && (requestSeconds === 0 || !challenge),
    verify(code, signal) {
      // An expired code is refused here without a call to the server; the exact moment of expiry
      // already counts as expired.
      if (!challenge || steadyNow() >= challenge.expiresAt) throw expiredOtpError();
      return check({ challenge: challenge.token, code }, signal);
    },
    onVerified: (_code, proof) => onVerified(proof),
    onError: alerts.endStep,
    onOperationError: tell,
    canRequestCodeNow: () => !challenge || steadyNow() >= challenge.expiresAt,
    // With a challenge, the user wants a fresh code. Without one, the server is asked first
    // whether a code is open, so that it can be used instead of sending another.
    requestCode: (signal) => (challenge ? requestCode(signal) : findCode(signal, true)),
  });

  // Sends the same token and digits once more. This is a new check, not a read of the earlier
  // result.
  const settle = async (sent: SentCode) => {
    try {
      const outcome = await action.run('recover', (signal) => check(sent, signal));
      if (outcome) onVerified(outcome.value);
    } catch (error) {
      await tell(error, 'Chưa kiểm tra được kết quả xác minh.');
    }
  };

  // Set before the first attempt, even if that fails. Later returns to the app then only look for
  // a code and do not send one unasked; the user can still request it through `askAgain`.
  const hasAsked = useRef(false);
  const begin = useEffectEvent(async () => {
    const mayRequest = !hasAsked.current;
    hasAsked.current = true;
    try {
      await action.run('request', (signal) => findCode(signal, mayRequest));
    } catch (error) {
      await tell(error, 'Chưa gửi được mã xác minh Gmail.');
    }
  });
  const isAppActive = useAppActive();
  const hasChallenge = challenge !== null;
  // Runs again on each return to the app until there is a challenge, so a search that was cut off
  // is resumed.
  useEffect(() => {
    if (isAppActive && !hasChallenge) void begin();
  }, [isAppActive, hasChallenge]);

  const { inputRef } = entry;
  const isOpen = !entry.disabled && isAppActive;
  useEffect(() => {
    if (isOpen) inputRef.current?.focus();
  }, [isOpen, inputRef]);

  // The longer of two times counts as remaining: 200 s for the code and 45 s until the next
  // request give 200. Without a challenge, `recovering` is true once nothing is being processed,
  // unless a known wait explains why there is no code.
  const waits: CodeWaits = {
    hasCode: hasChallenge,
    remainingSeconds: Math.max(codeSeconds, requestSeconds),
    retrySeconds: hasChallenge ? retrySeconds : requestSeconds,
    lockSeconds,
    recovering: Boolean(unsettled) || (!hasChallenge && !entry.processing && !(mustWait && requestSeconds > 0)),
  };

  return {
    entry,
    waits,
    isOpen: !entry.disabled,
    // An unsettled code comes first: requesting a new one before its outcome is known could
    // discard a check that succeeded.
    askAgain: () => void (unsettled ? settle(unsettled) : entry.resetCode()),
    cancel() {
      alerts.endStep();
      action.cancel();
      onCancel();
    },
  };
}
