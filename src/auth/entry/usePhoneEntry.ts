/*
 * Runs the phone entry: it keeps the typed number, checks it with the server on a press and opens
 * the screen that fits the answer. `submit` looks up the current number, lets `findDestination`
 * combine the server's answer with the records stored on this phone, and then shows a notice or
 * hands over to `goOn`. Work that waits can be overtaken by an edit, a cancellation or a sign-in,
 * so the state is checked again after waiting. `usePhoneField` keeps the number both as state for
 * drawing and in a ref that waiting code can compare with.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import { getLockedAppRole, type UserRole } from '@/core/config/appVariant';
import type { AccessFields } from '@/core/diagnostics/accessBuffer';
import { accessError } from '@/core/diagnostics/accessClassifiers';
import { phoneEntryDiagnostic } from '@/core/diagnostics/accessDiagnostics';
import { useAuthAction } from '@/core/screen/useAuthAction';
import { isSignedIn, useAuthStore } from '@/core/session/authStore';
import { forgetPhoneMove, getRememberedPhone, setRememberedPhone } from '@/core/session/rememberedPhones';
import { authService } from '@/core/signIn/authService';
import { currentSignInPhone } from '@/core/signIn/currentSignInPhone';
import { hydrateOtpRequests } from '@/core/signIn/otpRequests';
import { currentPendingPasswordReset, loadPendingPasswordReset } from '@/core/signIn/pendingPasswordReset';
import { currentPendingRegistrationOtp, loadPendingRegistrationOtp } from '@/core/signIn/pendingRegistrationOtp';
import { isStaleRegistrationAttempt } from '@/core/signIn/signInTexts';
import {
  editedNationalInput,
  limitVietnamPhoneNationalInput,
  vietnamPhoneFromNational,
} from '@/core/text/vietnamPhone';
import { resolveWithin } from '@/platform/resolveWithin';
import type { AuthNavigation } from '../authNavigation';
import { useDriverDirectRegistration } from '../driver/useDriverDirectRegistration';
import { runNotice } from '../runNotice';
import {
  newAccountDestination,
  type PhoneDestination,
  phoneCheckErrorMessage,
  phoneDestination,
  registrationOtpNavigationState,
} from './phoneDestination';
import { showPhoneCheckFailure, showRegistrationConflict, showSocialSignInNotice } from './phoneEntryNotices';

/**
 * The longest that the stored records may hold up a press. If the server answers after 400 ms and
 * the records need 3 s, the entry goes on after 2.5 s without waiting for them. The server check
 * itself is not bound by this limit.
 */
const PENDING_RECORDS_LIMIT_MS = 2_500;

/** The phone entry: checks the number and opens the next screen. */
export function usePhoneEntry(navigation: AuthNavigation, initialPhone?: string, registrationOnly = false) {
  const role = getLockedAppRole();
  const action = useAuthAction(`phone-entry:${role}`, navigation);
  const { isRunning } = action;
  // `action.cancel` is passed so that a newly given number ends the check of the old one.
  const { national, latest, enter } = usePhoneField(role, initialPhone, action.cancel);
  const [socialBusy, setSocialBusy] = useState(false);
  const [onlyRegisters, setOnlyRegisters] = useState(registrationOnly);
  const phone = vietnamPhoneFromNational(national);
  const { resumeIfAvailable } = useDriverDirectRegistration(phone ?? '', role === 'driver');

  const changePhone = (text: string) => {
    if (!isRunning() && !socialBusy) enter(text);
  };

  const submit = async () => {
    const report = diagnosticsOfPress(role);
    // `isRunning()` is asked at the moment of the press, whereas `action.busy` dates from the last
    // render and could let a quick second press through.
    if (socialBusy || isRunning() || isSignedIn()) {
      return report('phone_press_blocked', { loading: isRunning(), hasSession: isSignedIn() });
    }
    report('phone_press', { required: phone !== null, focused: navigation.isFocused() });
    if (!phone) return;

    // `national` is the text at the time of the press and `latest.current` the text now, so an
    // edit in between makes the result stale.
    const isCurrent = () => !isSignedIn() && navigation.isFocused() && latest.current === national;
    let resumesRegistration = false;
    const resumeRegistration = (signal: AbortSignal) => {
      // Set before the attempt, so that a failure in it gets the message about the driver's
      // registration.
      resumesRegistration = true;
      return resumeIfAvailable(signal);
    };

    useAuthStore.getState().clearError();
    try {
      const outcome = await action.run('continue', async (signal) => {
        // A registration uses the number exactly as entered. A sign-in first asks whether another
        // number has taken its place.
        const present = onlyRegisters ? phone : await currentSignInPhone(role, phone, signal);
        const check = { role, phone: present, registrationOnly: onlyRegisters, signal, report, resumeRegistration };
        return { present, destination: await findDestination(check) };
      });
      // The user may have signed in another way during the check; the result must not open a
      // sign-in screen over that session.
      if (!outcome || isSignedIn()) {
        return report('phone_result_discarded', { focused: navigation.isFocused(), hasSession: isSignedIn() });
      }
      const { present, destination } = outcome.value;
      report('phone_destination', { outcome: destination });
      // The field and the following screens go on with the number that was looked up, not the one
      // typed.
      if (present !== phone) {
        enter(present);
        void forgetPhoneMove(role); // if the user enters the old number again, they mean it
      }
      if (destination === 'registrationConflict') {
        await runNotice(action, showRegistrationConflict);
        setOnlyRegisters(false); // the user may correct the number, and the next press may then sign in
      } else if (destination === 'social') await runNotice(action, showSocialSignInNotice);
      else goOn(navigation, destination, role, present);
    } catch (error) {
      const failure = accessError(error);
      report('phone_check_failed', { ...failure, outcome: isCurrent() ? 'report' : 'stale' });
      // An error about a number that was edited or a screen that was left is reported to the
      // diagnostics but not shown.
      if (!isCurrent()) return;
      const message = phoneCheckErrorMessage(error, failure.reason, resumesRegistration);
      await runNotice(action, (isRelevant) => showPhoneCheckFailure(error, message, isRelevant));
    }
  };

  return {
    role,
    national,
    canContinue: phone !== null,
    socialBusy,
    setSocialBusy,
    busy: action.busy !== null,
    checkingPhone: action.busy === 'continue',
    changePhone,
    submit,
  };
}

/**
 * The digits after "+84". At first they are those of the given number or, without one, of the last number that was used
 * on this phone.
 */
function usePhoneField(role: UserRole, initialPhone: string | undefined, onGivenPhone: () => void) {
  const [national, setNational] = useState(() => limitVietnamPhoneNationalInput(initialPhone ?? ''));
  // Changed at once, ahead of the next render, so that quick edits build on the newest text.
  const latest = useRef(national);
  // A given number counts as touched, so that the remembered one cannot overwrite it.
  const isTouched = useRef(Boolean(initialPhone));

  // Leaves `isTouched` alone, so that a suggested number can still be replaced by a better one.
  // `enter` is the variant for numbers that must stay.
  const fillIn = useCallback((text: string) => {
    latest.current = editedNationalInput(latest.current, text);
    setNational(latest.current);
  }, []);

  const enter = useCallback(
    (text: string) => {
      isTouched.current = true;
      fillIn(text);
    },
    [fillIn],
  );

  useEffect(() => {
    // The effect also runs when `onGivenPhone` changes, so that function has to stay the same
    // between renders; otherwise the given number would be entered again over the user's edits.
    if (!initialPhone) return;
    onGivenPhone();
    enter(initialPhone);
  }, [initialPhone, onGivenPhone, enter]);

  useFocusEffect(
    useCallback(() => {
      let hasLeft = false;
      // Called up to twice per visit: first with the remembered number, then with the one the
      // lookup returns. Typing or leaving the screen in between stops the later offer.
      const offer = (phone: string) => {
        if (!hasLeft && !isTouched.current) fillIn(phone);
      };
      getRememberedPhone(role).then((remembered) => {
        if (!remembered) return;
        offer(remembered);
        currentSignInPhone(role, remembered).then(offer, () => {}); // the press asks again
      });
      return () => {
        hasLeft = true;
      };
    }, [role, fillIn]),
  );

  return { national, latest, enter };
}

interface PhoneCheck {
  role: UserRole;
  phone: string;
  registrationOnly: boolean;
  signal: AbortSignal;
  report: Report;
  /** Sends the driver's application that this phone still has. False if there is none. */
  resumeRegistration: (signal: AbortSignal) => Promise<boolean>;
}

async function findDestination({
  role,
  phone,
  registrationOnly,
  signal,
  report,
  resumeRegistration,
}: PhoneCheck): Promise<PhoneDestination> {
  report('phone_check_start');
  // The check and the loading start together to save time. The records have to be loaded before
  // the `currentPending…` calls below, which read them without waiting. A failed check rejects the
  // whole and ends up in the catch of `submit`.
  const [check] = await Promise.all([
    authService.checkPhone(phone, role, signal, registrationOnly ? 'registration' : 'login'),
    resolveWithin(
      Promise.all([loadPendingRegistrationOtp(), loadPendingPasswordReset(), hydrateOtpRequests()]),
      PENDING_RECORDS_LIMIT_MS,
      undefined,
    ),
  ]);
  const { exists, requiresLoginOtp } = check;
  report('phone_check_returned', {
    exists,
    required: requiresLoginOtp,
    outcome: signal.aborted ? 'cancelled' : 'received',
  });
  const isOver = () => signal.aborted || isSignedIn();
  // 'session' also stands for a cancelled check: in both cases `goOn` opens nothing.
  if (isOver()) return 'session';
  const destination = phoneDestination(check, {
    registrationOnly,
    hasPendingReset: currentPendingPasswordReset(role, phone) !== null,
    hasPendingRegistration: currentPendingRegistrationOtp(role, phone) !== null,
  });
  // Null remains for a number with neither an account nor a remembered code; only then are begun
  // applications considered.
  if (destination) return destination;
  if (role === 'driver') {
    report('phone_registration_recovery_start');
    // Other errors than a stale attempt pass through to `submit`, so a lost connection does not
    // start a second registration.
    const isResumed = await resumeRegistration(signal).catch(falseIfStale);
    report('phone_registration_recovery_end', { outcome: isResumed ? 'resumed' : 'missing' });
    if (isResumed || isOver()) return 'session';
  }
  return newAccountDestination(role, check);
}

/** An application that the server does not accept any more counts as none: the driver registers again. */
function falseIfStale(error: unknown): false {
  if (isStaleRegistrationAttempt(error)) return false;
  throw error;
}

function goOn(navigation: AuthNavigation, destination: PhoneDestination, role: UserRole, phone: string) {
  if (destination === 'session') return; // the root shows the home of the session
  // Neither a slow nor a failed save holds up the navigation. Numbers that end in a conflict or
  // social notice do not get here and are not remembered.
  setRememberedPhone(role, phone).catch(() => {});
  switch (destination) {
    case 'pin':
      return navigation.navigate('PinLogin', { phone, role });
    case 'resumePasswordReset':
      return navigation.navigate('ForgotPassword', { phone, role, resume: true });
    case 'setPin':
      return navigation.navigate('ForgotPassword', { phone, role, intent: 'otpLogin' });
    case 'driverOtp':
      // Rebuilds the stack instead of adding to it, with the phone entry below the code page as
      // the way back.
      return navigation.reset(registrationOtpNavigationState(role, phone));
    case 'riderRegistration':
      return navigation.navigate('RiderApply', { phone });
    case 'registration':
      return navigation.navigate('RegistrationPhoneOtp', { phone });
  }
}

type Report = (event: string, fields?: AccessFields) => void;

function diagnosticsOfPress(role: UserRole): Report {
  const pressedAt = Date.now();
  // `durationMs` counts from the press, not from the previous event. `fields` come last and could
  // replace it or the role.
  return (event, fields) => phoneEntryDiagnostic(event, { role, durationMs: Date.now() - pressedAt, ...fields });
}
