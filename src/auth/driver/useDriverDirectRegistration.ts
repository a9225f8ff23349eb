import { useEffect, useState } from 'react';
import { answerStatus, extractApiErrorCode } from '@/core/api/apiErrors';
import { cancellation, markActionConnectionFailure } from '@/core/network/actionFailures';
import { useAuthStore } from '@/core/session/authStore';
import type { AuthSession } from '@/core/session/sessionTypes';
import {
  clearDriverRegistrationAttempt,
  type DriverRegistrationAttempt,
  readDriverRegistrationAttempt,
  saveDriverRegistrationAttempt,
} from '@/core/signIn/driverRegistrationAttempt';
import { clearRegistrationPhoneProof } from '@/core/signIn/registrationPhoneProofs';
import type { DriverApplication } from '@/core/signIn/registrationRequests';
import { isStaleRegistrationAttempt } from '@/core/signIn/signInTexts';
import { REGISTRATION_EMAIL_CONFLICT_CODE } from '@/core/text/validators';
import { isValidAuthPhone } from '@/core/text/vietnamPhone';
import {
  clearRegistrationReferralSubmission,
  type ReferralSubmission,
  rememberRegistrationReferral,
} from '@/wallet/invite/pendingReferral';
import { registrationReferralIssue } from '../registration/referralCheck';
import { isAgeRefusal } from './ageRefusal';
import { createRegistrationGate } from './registrationGate';

const FINAL_REFUSALS = [400, 409, 422];

/**
 * Sends a driver's application, which creates their account. It is kept on the phone with a key until the server has
 * accepted or finally refused it. Because of the key, an application that is sent several times creates only one
 * account.
 */
export function useDriverDirectRegistration(phone: string, enabled = true) {
  const [gate] = useState(createRegistrationGate);
  const [pendingPhone, setPendingPhone] = useState<string | null>(null);

  useEffect(() => {
    if (!enabled || !isValidAuthPhone(phone)) return;
    let hasLeft = false;
    readDriverRegistrationAttempt(phone).then(
      (attempt) => {
        if (attempt && !hasLeft) setPendingPhone(phone);
      },
      () => {}, // the next press reads it again, and shows the failure
    );
    return () => {
      hasLeft = true;
      setPendingPhone(null);
    };
  }, [phone, enabled]);

  const submitAttempt = async (attempt: DriverRegistrationAttempt, signal: AbortSignal): Promise<AuthSession> => {
    const { application, registrationKey, kind } = attempt;
    await gate.ensureOpen(signal, kind);
    const referral = kind === 'basic' ? await rememberReferral(attempt, signal) : null;
    if (signal.aborted) throw cancellation();

    setPendingPhone(application.phone);
    let session: AuthSession;
    try {
      session = await useAuthStore.getState().registerDriverDirect({ application, registrationKey, kind }, signal);
    } catch (error) {
      gate.forgetAnswer();
      // Another try is safe because of the key, so the user need not check anything first.
      markActionConnectionFailure(error);
      if (isFinalRefusal(attempt, error)) {
        await forgetRefused(attempt, referral, error);
        setPendingPhone(null);
      }
      throw error;
    }
    await clearDriverRegistrationAttempt(registrationKey);
    clearRegistrationPhoneProof('driver', application.phone);
    setPendingPhone(null);
    return session;
  };

  return {
    /** Whether an application for this number may have reached the server. If so, only that one can be sent. */
    pendingAttempt: enabled && pendingPhone === phone,

    ensureAvailable: gate.ensureOpen,

    /** Sends the stored application again. False if there is none. */
    async resumeIfAvailable(signal: AbortSignal): Promise<boolean> {
      if (!enabled) return false;
      const attempt = await readDriverRegistrationAttempt(phone);
      if (attempt) await submitAttempt(attempt, signal);
      else if (!signal.aborted) setPendingPhone(null);
      return attempt !== null;
    },

    /** Sends this application, or the one that is still stored for the same number. */
    async submitBasicApplication(application: DriverApplication, signal: AbortSignal): Promise<AuthSession> {
      await gate.ensureOpen(signal, 'basic');
      return submitAttempt(await saveDriverRegistrationAttempt(application, 'basic'), signal);
    },
  };
}

/**
 * Notes on the phone which referral code is sent. If that fails, the application is sent all the same: the app may then
 * try to bind a code again later, which the server refuses.
 */
async function rememberReferral({ phone, application, createdAt }: DriverRegistrationAttempt, signal: AbortSignal) {
  const isCurrent = () => !signal.aborted;
  if (!isCurrent()) return null;
  return rememberRegistrationReferral(phone, application.referralCode ?? '', isCurrent, createdAt).catch(() => null);
}

/**
 * Whether the server will never accept this application. One that was refused because of the age is kept, so that the
 * applicant cannot try another age.
 */
function isFinalRefusal({ kind }: DriverRegistrationAttempt, error: unknown): boolean {
  if (kind === 'basic' && isAgeRefusal(error)) return false;
  return FINAL_REFUSALS.includes(answerStatus(error) ?? 0) || registrationReferralIssue(error) !== undefined;
}

async function forgetRefused(
  { registrationKey, phone }: DriverRegistrationAttempt,
  referral: ReferralSubmission | null,
  error: unknown,
): Promise<void> {
  await clearDriverRegistrationAttempt(registrationKey);
  // Without a valid proof, the form asks for a new code. With the old proof, the application would be refused again and
  // again.
  if (isStaleRegistrationAttempt(error)) clearRegistrationPhoneProof('driver', phone);
  const mayHaveAccount = answerStatus(error) === 409 && extractApiErrorCode(error) !== REGISTRATION_EMAIL_CONFLICT_CODE;
  if (referral && !mayHaveAccount) await clearRegistrationReferralSubmission(referral).catch(() => {});
}
