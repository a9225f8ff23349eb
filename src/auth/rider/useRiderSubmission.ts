/*
 * Carries one press on the register button from the local form check to a signed-in rider.
 * `submitRegistration` first needs a phone proof; without one it hands over to `verifyPhone`,
 * which can call it again. Then `checkWithServer` asks about the phone, referral code and email in
 * turn, and `register` sends the application. Refusals about a field go to the form, other
 * failures to an alert. The steps share one `Attempt`, so answers that come after the user has
 * left are dropped.
 */
import { useState } from 'react';
import { Keyboard } from 'react-native';
import { answerStatus, extractApiError, extractApiErrorCode, extractFormError } from '@/core/api/apiErrors';
import { RIDER_REGISTRATION_CONSENT_VERSION, RIDER_TERMS_VERSION } from '@/core/config/legalRevisions';
import { markActionConnectionFailure } from '@/core/network/actionFailures';
import type { ScreenActionContext, useScreenAction } from '@/core/screen/useScreenAction';
import { useAuthStore } from '@/core/session/authStore';
import { clearRegistrationPhoneProof, readRegistrationPhoneProof } from '@/core/signIn/registrationPhoneProofs';
import { REGISTRATION_EMAIL_CONFLICT_CODE } from '@/core/text/validators';
import { normalizeReferralCodeInput } from '@/wallet/invite/inviteCodes';
import {
  clearRegistrationReferralSubmission,
  type ReferralSubmission,
  rememberRegistrationReferral,
} from '@/wallet/invite/pendingReferral';
import type { AuthNavigation } from '../authNavigation';
import { useRegistrationPhoneContinuation } from '../entry/useRegistrationPhoneContinuation';
import { registrationReferralIssue, useRegistrationReferralValidation } from '../registration/referralCheck';
import { clearSubmittedRegistrationDraft, saveRegistrationDraft } from '../registration/registrationDrafts';
import {
  REGISTRATION_EMAIL_TAKEN,
  useRegistrationEmailCheck,
  useRegistrationPhoneCheck,
} from '../registration/useRegistrationAvailabilityCheck';
import { useStepAlerts } from '../useStepAlerts';
import { registrationDraft } from './riderApplicationDraft';
import type { RiderApplicationFormState } from './useRiderApplicationForm';

interface RiderSubmission {
  navigation: AuthNavigation;
  /** One action at a time, for the whole screen. */
  action: ReturnType<typeof useScreenAction>;
  form: RiderApplicationFormState;
}

/** One press on "Đăng ký", for as long as the user waits for it. */
interface Attempt extends Pick<ScreenActionContext, 'signal' | 'isCurrent'> {
  /** Also false once the user has left the app. */
  mayExplain: () => boolean;
}

/** Sends the form: checks it with the server, has the phone number proven, and signs the new rider in. */
export function useRiderSubmission({ navigation, action, form }: RiderSubmission) {
  const { values } = form;
  const phone = values.phone.trim();
  const email = values.email.trim();
  const alerts = useStepAlerts(navigation, 'Chưa hoàn tất đăng ký');
  // True while an alert is open. The action is still running then, but nothing is being sent.
  const [isExplaining, setExplaining] = useState(false);
  const { validateRegistrationPhone } = useRegistrationPhoneCheck('rider', phone, (text) => form.refuse('phone', text));
  const { checkRegistrationReferral } = useRegistrationReferralValidation(values.referralCode);
  const { checkRegistrationEmail } = useRegistrationEmailCheck('rider');

  // The edit time is left out, so the string given to the phone check changes with the content and
  // not with the time of an edit.
  const { referralEditedAt: _, ...content } = values;
  // The arrow delays the lookup of `submitRegistration`, which is declared below and itself calls
  // `verifyPhone`.
  const verifyPhone = useRegistrationPhoneContinuation('rider', phone, JSON.stringify(content), navigation, () =>
    submitRegistration(),
  );

  const submitRegistration = () =>
    action.run(async ({ signal, isCurrent }) => {
      if (!form.isReady) return;
      Keyboard.dismiss();
      if (!form.check()) return;
      // Comes after the local check, so the user is not sent to prove a number while the form
      // still has errors.
      if (!readRegistrationPhoneProof('rider', phone)) return verifyPhone();

      // Ends the step of an earlier press, so that its alerts no longer count as current, and lets
      // `step()` begin a new one.
      alerts.endStep();
      const step = alerts.step();
      const attempt = { signal, isCurrent, mayExplain: () => isCurrent() && step.isCurrent() };
      const referralCode = await checkWithServer(attempt);
      // Compared with null because an empty string is a valid result: a rider without a referral
      // code is registered too.
      if (referralCode !== null) await register(referralCode, attempt);
    });

  /** The referral code to send, which may be empty. Null if the form cannot be sent as it is. */
  const checkWithServer = async (attempt: Attempt): Promise<string | null> => {
    // False means that the number was refused, undefined that there is no usable answer. Both stop
    // here, as the user has been told or has left.
    const isFree = await answerTo(validateRegistrationPhone(), 'Không kiểm tra được số điện thoại.', attempt);
    if (!isFree) return null;

    const referral = await answerTo(
      checkRegistrationReferral(values.referralCode),
      'Không kiểm tra được mã giới thiệu.',
      attempt,
    );
    if (!referral) return null;
    if (!referral.ok) {
      form.refuse('referralCode', referral.issue.title);
      return null;
    }
    const referralCode = normalizeReferralCodeInput(referral.code ?? '');
    // The form takes over the spelling that will be sent. `values` still belongs to the render of
    // the press, so the code is also returned and passed on.
    if (referralCode !== values.referralCode) form.spellReferralCode(referralCode);
    // The email is optional, and an empty one needs no check.
    if (!email) return referralCode;

    const answer = await answerTo(checkRegistrationEmail(phone, email), 'Không kiểm tra được Gmail.', attempt);
    if (answer?.available) return referralCode;
    // Without an answer there is nothing to add, because `answerTo` has already dealt with it.
    if (answer) form.refuse('email', answer.message ?? REGISTRATION_EMAIL_TAKEN);
    return null;
  };

  /** Undefined if the user has left, or if the check has failed and they have been told. */
  const answerTo = async <T>(check: Promise<T>, failureText: string, attempt: Attempt): Promise<T | undefined> => {
    try {
      const answer = await check;
      return attempt.isCurrent() ? answer : undefined;
    } catch (error) {
      await reportOperationError(error, `${failureText} Vui lòng thử lại.`, attempt);
    }
  };

  const register = async (referralCode: string, attempt: Attempt): Promise<void> => {
    const { signal, isCurrent } = attempt;
    let submission: ReferralSubmission | null = null;
    try {
      // `referralCode` replaces the older spelling in `values`. If saving fails, the `catch` below
      // reports it and no application is sent.
      await saveRegistrationDraft(form.draftKey, registrationDraft({ ...values, referralCode }));
      const chosenAt = values.referralEditedAt;
      // A failure here does not stop the registration; `submission` is then null and there is
      // nothing to undo later.
      submission = await rememberRegistrationReferral(phone, referralCode, isCurrent, chosenAt).catch(() => null);
      if (!isCurrent()) return;
      // Set before the request, because a lost answer leaves open whether the account exists with
      // this code.
      form.keepReferralFor(phone);
      const application = {
        phone,
        phoneVerificationProof: readRegistrationPhoneProof('rider', phone),
        applicantName: values.applicantName.trim().normalize(), // some keyboards send each accent separately
        email: email || undefined,
        referralCode: referralCode || undefined,
        privacyPolicyVersion: RIDER_REGISTRATION_CONSENT_VERSION,
        termsVersion: RIDER_TERMS_VERSION,
      };
      await useAuthStore.getState().registerRiderDirect(application, signal);
    } catch (error) {
      // The user has left. The remembered referral stays, since the server may have received the
      // application.
      if (signal.aborted) return;
      // For example, a 422 releases the code for a new choice, whereas a 500 or a lost answer
      // keeps it tied to this phone.
      if (submission && mayChangeReferral(error)) {
        clearRegistrationReferralSubmission(submission).catch(() => {});
        form.keepReferralFor(undefined);
      }
      return explainRefusal(error, attempt);
    }
    // Reached after success only. After most failures the proof and the draft remain, so the next
    // press can use them again.
    clearRegistrationPhoneProof('rider', phone);
    void clearSubmittedRegistrationDraft(form.draftKey, []);
  };

  const explainRefusal = (error: unknown, attempt: Attempt): Promise<void> | void => {
    // Checked before the error codes, so a problem with the referral is shown at its field and not
    // in an alert.
    const issue = registrationReferralIssue(error);
    if (issue) return form.refuse('referralCode', issue.title);
    switch (extractApiErrorCode(error)) {
      case 'REGISTRATION_PHONE_VERIFICATION_REQUIRED':
        // Without this, the next press would find the refused proof, skip the phone step and be
        // refused again.
        clearRegistrationPhoneProof('rider', phone);
        return verifyPhone();
      case REGISTRATION_EMAIL_CONFLICT_CODE:
        return form.refuse('email', extractApiError(error, REGISTRATION_EMAIL_TAKEN));
      default:
        return reportOperationError(error, 'Không gửi được hồ sơ.', attempt);
    }
  };

  /** The form stays locked until the user has closed the alert. */
  const reportOperationError = async (error: unknown, fallback: string, { mayExplain }: Attempt): Promise<void> => {
    markActionConnectionFailure(error); // shown every time, because the network notice appears only once a minute
    setExplaining(true);
    // Waiting here keeps the action running, and with it the lock, until the alert is closed.
    await alerts.show(extractFormError(error, fallback), mayExplain);
    setExplaining(false);
  };

  // The button stops showing progress while an alert is open, although `action.busy` is still
  // true.
  return { submitRegistration, isSending: action.busy && !isExplaining };
}

/** Whether the server has certainly created no account, so that the next try may have another code. */
function mayChangeReferral(error: unknown): boolean {
  const status = answerStatus(error);
  // These answers refuse the application itself. Other statuses, or none, do not prove that the
  // account is missing.
  if (status === 400 || status === 422 || registrationReferralIssue(error)) return true;
  return extractApiErrorCode(error) === REGISTRATION_EMAIL_CONFLICT_CODE;
}
