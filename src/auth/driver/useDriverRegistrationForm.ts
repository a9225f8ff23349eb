/*
 * Drives the two-step sign-up form of a driver, from the first field to the session. Edits go to
 * the stored draft, and one button handler validates, moves between steps, obtains the phone proof
 * and sends. A stored application that may have reached the server takes precedence over the form,
 * so it is sent again instead of a new one. While an action runs, edits, presses and back are
 * ignored, which keeps the form in line with what is being sent.
 */
import { useState } from 'react';
import { extractFormError } from '@/core/api/apiErrors';
import { DRIVER_PARTNER_AGREEMENT_VERSION, DRIVER_PRIVACY_POLICY_VERSION } from '@/core/config/legalRevisions';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAuthAction } from '@/core/screen/useAuthAction';
import { isSignedIn } from '@/core/session/authStore';
import { clearRegistrationPhoneProof, readRegistrationPhoneProof } from '@/core/signIn/registrationPhoneProofs';
import type { FieldErrors } from '@/core/text/validators';
import { isValidAuthPhone } from '@/core/text/vietnamPhone';
import type { AuthNavigation } from '../authNavigation';
import { useRegistrationPhoneContinuation } from '../entry/useRegistrationPhoneContinuation';
import {
  clearSubmittedRegistrationDraft,
  deleteRegistrationDraft,
  draftKeyOf,
} from '../registration/registrationDrafts';
import { useRegistrationFormFocus } from '../registration/useRegistrationFormFocus';
import { runNotice } from '../runNotice';
import { useBackWithinScreen, useTurningBack } from '../waysBack';
import { type BasicDriverDraft, type BasicDriverStep, validateBasicDriverStep } from './basicDriverDraft';
import { basicDriverPayload } from './basicDriverPayload';
import { useBasicDriverDraft, useInviteLinkCode } from './useBasicDriverDraft';
import { useDriverDirectRegistration } from './useDriverDirectRegistration';

/** The fields of each step from top to bottom. The first one with an error is scrolled into view. */
const FIELDS_OF_STEP = [
  ['operatingProvince', 'vehicleCategory', 'bikeFuelType', 'passengers', 'fuelType'],
  ['fullName', 'email', 'idNumber', 'dateOfBirth', 'gender', 'referralCode', 'accepted'],
];

/** The driver's sign-up form. It has two steps, is kept on the phone, and is sent as one application. */
export function useDriverRegistrationForm(navigation: AuthNavigation, phone: string) {
  const action = useAuthAction(draftKeyOf('driver', phone), navigation);
  const { pendingAttempt, resumeIfAvailable, submitBasicApplication } = useDriverDirectRegistration(phone);
  const { draft, change } = useBasicDriverDraft(phone);
  const { scrollRequest, focusRegistrationField } = useRegistrationFormFocus();
  const [step, setStep] = useState<BasicDriverStep>(0);
  // Not part of the draft, so the consent has to be given again when the form is reopened.
  const [accepted, setAccepted] = useState(false);
  const [errors, setErrors] = useState<FieldErrors>({});

  useInviteLinkCode(draft, action.busy !== null || pendingAttempt, (code) => {
    change(code);
    // Only the error of the replaced code goes. The user has not touched the other fields, so
    // their errors stay.
    setErrors(({ referralCode: _, ...others }) => others);
  });

  const update = (patch: Partial<BasicDriverDraft>) => {
    if (action.isRunning()) return;
    // An empty string also counts as an edit. Removing a code thus sets the time, and an invite
    // link opened earlier does not bring the code back.
    change(patch.referralCode === undefined ? patch : { ...patch, referralEditedAt: Date.now() });
    setErrors({});
  };

  const toggleAccepted = () => {
    if (action.isRunning()) return;
    setAccepted(!accepted);
    setErrors({});
  };

  /** Shows the errors. Returns whether there are any. */
  const showValidation = (ofStep: BasicDriverStep, found: FieldErrors): boolean => {
    setErrors(found);
    // A field has to be listed in FIELDS_OF_STEP for its error to stop the user. For a car without
    // fuel and passengers, both errors are shown and passengers gets the focus, because it is
    // listed first.
    const first = FIELDS_OF_STEP[ofStep].find((field) => found[field]);
    if (!first) return false;
    setStep(ofStep);
    focusRegistrationField(first);
    return true;
  };

  // The order matters: a pending application is sent before any validation, since the values in
  // the form are not used for it. The proof is looked up last, so the phone is verified only for a
  // form that is complete.
  const next = () => {
    if (action.isRunning() || !draft) return;
    if (!isValidAuthPhone(phone)) return navigation.replace('RegistrationPhone');
    if (pendingAttempt) return send('resume', resumeIfAvailable);

    const found = validateBasicDriverStep(draft, step);
    if (step === 1 && !accepted) found.accepted = 'Vui lòng xác nhận trước khi tiếp tục.';
    if (showValidation(step, found)) return;
    if (step === 0) return setStep(1);
    // Errors in step 0 would make basicDriverPayload throw a general message. Checked here, they
    // take the user back to the field.
    if (showValidation(0, validateBasicDriverStep(draft, 0))) return;

    const proof = readRegistrationPhoneProof('driver', phone);
    if (!proof) return verifyPhone();
    // The payload is built inside the task, so that an exception from it also ends in the alert of
    // send.
    return send('register', (signal) => {
      const application = basicDriverPayload(draft, phone, proof, {
        privacyPolicyVersion: DRIVER_PRIVACY_POLICY_VERSION,
        partnerAgreementVersion: DRIVER_PARTNER_AGREEMENT_VERSION,
      });
      return submitBasicApplication(application, signal);
    });
  };

  // A string compares by value, whereas an object built here would differ on every render. It
  // changes with the number, any field, the consent or the step.
  const formNow = JSON.stringify({ phone, draft, accepted, step });
  const verifyPhone = useRegistrationPhoneContinuation('driver', phone, formNow, navigation, next);

  /** A successful application brings a session. With it, the root shows the driver's home. */
  const send = async (kind: 'resume' | 'register', task: (signal: AbortSignal) => Promise<unknown>) => {
    try {
      await action.run(kind, async (signal) => {
        // Resuming gives false when no application is stored. The draft is then kept, and the form
        // can be sent normally.
        if (await task(signal)) await clearSubmittedRegistrationDraft(draftKeyOf('driver', phone), []);
      });
    } catch (error) {
      reportOperationError(error);
    }
  };

  const reportOperationError = (error: unknown) => {
    const text = extractFormError(error, 'Chưa hoàn tất đăng ký. Thử lại nhé.');
    // No alert appears if the error yields no text, or if a session exists despite the error.
    if (!text || isSignedIn()) return;
    void runNotice(action, (isCurrent) => showQueuedAlert('Chưa hoàn tất đăng ký', text, { isCurrent }));
  };

  const back = () => {
    if (action.isRunning()) return;
    if (step === 1) {
      setStep(0);
      setErrors({});
    } else if (navigation.canGoBack()) {
      navigation.goBack();
    } else {
      // With no screen to go back to, the proof and the draft are dropped here before the number
      // is handed to the phone screen.
      giveUp(phone);
      navigation.replace('RegistrationPhone', { phone });
    }
  };
  // On step 1, back leads to step 0. During an action it is caught too, and the handler then does
  // nothing while the action runs.
  useBackWithinScreen(navigation, step === 1 || action.busy !== null, back);
  useTurningBack(navigation, () => giveUp(phone));

  return {
    draft,
    step,
    accepted,
    errors,
    scrollRequest,
    pendingAttempt,
    /** Whether an action runs or an alert is open. */
    locked: action.busy !== null,
    sending: action.loading,
    update,
    toggleAccepted,
    next,
    back,
  };
}

/**
 * Drops the phone proof and the draft, but not a stored application, which
 * useDriverDirectRegistration clears after success or a final refusal. A failed deletion is
 * ignored, so leaving the form is not held up.
 */
function giveUp(phone: string) {
  clearRegistrationPhoneProof('driver', phone);
  deleteRegistrationDraft(draftKeyOf('driver', phone)).catch(() => {});
}
