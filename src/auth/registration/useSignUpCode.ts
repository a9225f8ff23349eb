/*
 * Takes a sign-up from the one-time code to the finished account. The code is verified first, but
 * it stays in state, because completing sends it once more together with the new PIN and a waiting
 * invite code. Resending, verifying and completing all go through one `action`, and each gives way
 * while something runs there. Failures end in alerts, and the buttons of some of them clear a
 * field or lead on to the PIN login.
 */
import { useEffect, useState } from 'react';
import { extractApiErrorCode, extractFormError } from '@/core/api/apiErrors';
import type { UserRole } from '@/core/config/appVariant';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAuthAction } from '@/core/screen/useAuthAction';
import { useAuthStore } from '@/core/session/authStore';
import { authService } from '@/core/signIn/authService';
import { isValidPin } from '@/core/signIn/initialPin';
import { isOtpState, type OtpRequestResult, otpRequestKey, runOtpCheck } from '@/core/signIn/otpRequests';
import { isInvalidOtpError, OTP_STAFF_INSTRUCTION, otpResetLabel } from '@/core/signIn/otpTexts';
import { registrationPhoneConflict } from '@/core/signIn/signInTexts';
import { formValidationMessage } from '@/core/text/validators';
import { resolveWithin } from '@/platform/resolveWithin';
import { normalizeReferralCodeInput } from '@/wallet/invite/inviteCodes';
import { clearMatchingReferral, readRegistrationReferral } from '@/wallet/invite/pendingReferral';
import type { AuthNavigation } from '../authNavigation';
import { useOtpAvailability } from '../code/useOtpAvailability';
import { useOtpEntryLock, useOtpRequestCooldown } from '../code/useOtpRequestCooldown';
import { pinConfirmationErrors, useNewPin } from '../pin/NewPinStep';
import { runNotice } from '../runNotice';

export interface SignUpCode {
  navigation: AuthNavigation;
  role: UserRole;
  phone: string;
  resendOtp: (phone: string, signal: AbortSignal) => Promise<OtpRequestResult>;
}

const REFERRAL_LIMIT_MS = 1_500;
const NOT_SENT = 'Không gửi lại được';

/** Completes an application that the server has: first the code, then the PIN of the account. */
export function useSignUpCode({ navigation, role, phone, resendOtp }: SignUpCode) {
  const action = useAuthAction(`${role}:${phone}`, navigation);
  // Taken without subscribing; only `loading` is followed, so other changes in the store do not
  // render this hook again.
  const { clearError } = useAuthStore.getState();
  const storeIsBusy = useAuthStore((state) => state.loading);
  const [step, setStep] = useState<'code' | 'pin'>('code');
  const [code, setCode] = useState('');
  // The cooldown, the entry lock and the check of the code must share this key, or they would not
  // concern the same request.
  const requestKey = otpRequestKey('register', role, phone);
  const cooldown = useOtpRequestCooldown(requestKey);
  const lockSeconds = useOtpEntryLock(requestKey);
  const availability = useOtpAvailability(phone, role, 'register', navigation, step === 'code');
  const invite = usePendingInvite(phone);
  const newPin = useNewPin(clearError);
  const isBusy = action.busy !== null || storeIsBusy;

  /**
   * Shows an alert. Until it is closed, nothing else can be done on the screen. With `onOk`, only its button closes it.
   */
  const report = async (text: string | null, title = 'Chưa hoàn tất đăng ký', onOk?: () => void) => {
    if (!text) return;
    await runNotice(action, (isCurrent) => {
      // The button does nothing once its alert is no longer current, so a late press cannot change
      // fields or navigate.
      const buttons = onOk && [{ text: 'OK', onPress: () => isCurrent() && onOk() }];
      return showQueuedAlert(title, text, { buttons, cancelable: !onOk, isCurrent });
    });
  };

  const resend = async () => {
    if (action.isRunning() || cooldown > 0 || lockSeconds > 0) return;
    clearError();
    try {
      const sent = await action.run('resend', async (signal) => {
        // False means that no code was requested. The digits then stay, and an alert follows only
        // if the code is awaited from staff.
        if (!(await availability.mayRequest())) return false;
        const answer = await resendOtp(phone, signal);
        // An answer without a known state proves nothing by itself. If a request is still allowed
        // afterwards, no code went out and this counts as a failure; if not, it counts as sent.
        if (isOtpState(answer?.otpState)) availability.update(answer.otpState);
        else if (await availability.mayRequest()) throw new Error('No code went out.');
        return true;
      });
      // A new code makes the digits typed so far useless.
      if (sent?.value) setCode('');
      else if (sent && availability.isAwaitedFromStaff()) await report(OTP_STAFF_INSTRUCTION, NOT_SENT);
    } catch (error) {
      void availability.refresh(); // only the answer may have been lost, and the code was sent
      await report(extractFormError(error, 'Vui lòng thử lại.'), NOT_SENT);
    }
  };

  const verify = async () => {
    if (action.isRunning()) return;
    clearError();
    if (!isValidPin(code)) return report('Nhập đủ 6 số OTP.', 'Kiểm tra mã xác minh');
    try {
      const verified = await action.run('verify', (signal) =>
        runOtpCheck(requestKey, () => authService.verifyRegistrationOtp(role, phone, code, signal)),
      );
      if (verified) setStep('pin');
    } catch (error) {
      // Digits are cleared only if the code itself was wrong or expired. After another failure,
      // such as a lost connection, they stay for the next try.
      const hasExpired = extractApiErrorCode(error) === 'OTP_EXPIRED';
      if (hasExpired) void availability.refresh();
      const clearCode = hasExpired || isInvalidOtpError(error) ? () => setCode('') : undefined;
      await report(extractFormError(error, 'Không kiểm tra được OTP. Vui lòng thử lại.'), undefined, clearCode);
    }
  };

  // An error of the PIN goes before one of the confirmation: it sets the title, and OK clears and
  // focuses the field at fault.
  const explainPin = (confirmation: string) => {
    const errors = pinConfirmationErrors(newPin.pin, confirmation);
    const title = errors.password ? 'Mật khẩu chưa hợp lệ' : errors.confirmation;
    return report(formValidationMessage({ ...errors }), title, () => {
      if (errors.password) newPin.changePin('');
      else newPin.changeConfirmation('');
      (errors.password ? newPin.pinInput : newPin.confirmationInput).current?.focus();
    });
  };

  // The caller can pass the confirmation because state lags behind typing: at the sixth digit,
  // `newPin.confirmation` of this render still holds five.
  const complete = async (confirmation = newPin.confirmation) => {
    if (action.isRunning()) return;
    clearError();
    if (!newPin.check(confirmation)) return explainPin(confirmation);

    const { completeDriverRegistration, completeRiderRegistration } = useAuthStore.getState();
    const send = role === 'driver' ? completeDriverRegistration : completeRiderRegistration;
    const referralCode = normalizeReferralCodeInput(invite ?? '') || undefined;
    // The value is null after success and an object after a failure, so the check below also
    // returns early if the run gave no result.
    const completion = await action.run('complete', async (signal) => {
      const session = await send({ phone, otp: code, password: newPin.pin, referralCode }, signal);
      if (!session) return { hasAccount: await hasAccount(signal) };
      // The stored invite is cleared only if the server confirms the referral, and the wait for it
      // is limited so that storage cannot hold up the sign-up.
      if (session.referralBinding?.ok && invite) {
        await resolveWithin(
          clearMatchingReferral(invite, phone, () => true),
          REFERRAL_LIMIT_MS,
          undefined,
        );
      }
      return null;
    });
    if (!completion?.value) return; // the root shows the home of the session
    // The error is read before it is cleared, so it appears in the alert only.
    const { error } = useAuthStore.getState();
    clearError();
    if (!completion.value.hasAccount) return report(error);
    await report(registrationPhoneConflict(role, { exists: true }), undefined, () =>
      navigation.replace('PinLogin', { phone, role }),
    );
  };

  /** After a failure, an existing account means that only an answer was lost: to this press, or to an earlier one. */
  const hasAccount = (signal: AbortSignal): Promise<boolean> =>
    authService.checkPhone(phone, role, signal).then(
      ({ exists }) => exists,
      () => false,
    );

  // A running lock decides `remainingSeconds` even if it is shorter: a lock of 30 beats a cooldown
  // of 50. Without a lock the longer wait counts, so 20 and 45 give 45.
  return {
    step,
    isBusy,
    runningAction: action.busy,

    code,
    isLocked: lockSeconds > 0,
    instruction: availability.status === 'PENDING' ? OTP_STAFF_INSTRUCTION : undefined,
    // Digits typed while something runs are dropped, so the field keeps the code that is being
    // sent.
    changeCode: (digits: string) => !action.isRunning() && setCode(digits),
    canResend: availability.canResend || ['UNAVAILABLE', 'PENDING'].includes(availability.status ?? ''),
    remainingSeconds: lockSeconds || Math.max(cooldown, availability.remainingSeconds),
    resetLabel: otpResetLabel(availability.remainingSeconds, cooldown, lockSeconds),
    resend,
    verify,

    newPin: {
      ...newPin,
      // Must come after the spread, to replace the plain setter with one that also completes at a
      // full confirmation.
      changeConfirmation(digits: string) {
        newPin.changeConfirmation(digits);
        if (isValidPin(digits)) void complete(digits);
      },
    },
    isCompleting: action.busy === 'complete',
    // Takes no argument, since a press event would otherwise pass for the confirmation.
    complete: () => complete(),

    // Stops the running action first. From the PIN step it returns to an empty code field, so the
    // code has to be verified again.
    back() {
      action.cancel();
      clearError();
      if (step === 'code') return navigation.popTo('Login', { phone, role });
      setCode('');
      setStep('code');
    },
  };
}

/** The code of an invite that waits for the account of this number. */
function usePendingInvite(phone: string): string | null {
  const [invite, setInvite] = useState<string | null>(null);
  useEffect(() => {
    // Keeps a slow read for an earlier number from setting the invite after the number has changed
    // or the screen is gone.
    let isHere = true;
    void resolveWithin(readRegistrationReferral(phone), REFERRAL_LIMIT_MS, null).then((link) => {
      if (isHere) setInvite(link?.code ?? null);
    });
    return () => {
      isHere = false;
    };
  }, [phone]);
  return invite;
}
