import { useEffect, useState } from 'react';
import type { UserRole } from '@/core/config/appVariant';
import { authService } from '@/core/signIn/authService';
import { registrationPhoneConflict } from '@/core/signIn/signInTexts';
import { validators } from '@/core/text/validators';
import { onAppState } from '@/platform/appState';
import { useLatest } from '@/platform/useLatest';
import { createAvailabilityChecker } from './availabilityChecker';

export type { AvailabilityResult } from './availabilityChecker';

/**
 * The checks of one field with the server. They are aborted and forgotten if `scopeKey` changes, the form closes, or
 * the user leaves the app.
 */
export function useRegistrationAvailabilityCheck(scopeKey: string, remembersAnswers = false) {
  const [checking, setChecking] = useState(false);
  const [checker] = useState(() => createAvailabilityChecker(remembersAnswers, setChecking));

  // biome-ignore lint/correctness/useExhaustiveDependencies: another scope has nothing to do with the old answers
  useEffect(() => checker.open(), [checker, scopeKey]);
  useEffect(() => onAppState((state) => state !== 'active' && checker.forget()), [checker]);

  return { checking, checkAvailability: checker.check };
}

/** Whether a Gmail address may be used for a new account. */
export function useRegistrationEmailCheck(role: UserRole) {
  const { checking, checkAvailability } = useRegistrationAvailabilityCheck(role, true);

  const checkRegistrationEmail = (phoneText: string, emailText: string) => {
    const phone = phoneText.trim();
    const email = emailText.trim();
    return checkAvailability(`${role}:${phone}:${email.toLowerCase()}`, async (signal) => {
      const available = await authService.checkRegistrationEmail(role, phone, email, signal);
      return available ? { available } : { available, message: REGISTRATION_EMAIL_TAKEN };
    });
  };
  return { checkingEmail: checking, checkRegistrationEmail };
}

export const REGISTRATION_EMAIL_TAKEN = 'Gmail này đã được dùng để đăng ký.';

/** Whether the number in the form can be used for a new account. If not, `onError` gets the reason. */
export function useRegistrationPhoneCheck(role: UserRole, phone: string, onError: (text: string) => void) {
  const { checking, checkAvailability } = useRegistrationAvailabilityCheck(`${role}:${phone.trim()}`);
  const latest = useLatest({ phone, onError });

  const validateRegistrationPhone = async (): Promise<boolean> => {
    const asked = latest.current.phone.trim();
    const refusal = validators.phone(asked);
    if (refusal) {
      latest.current.onError(refusal);
      return false;
    }
    const answer = await checkAvailability(`${role}:${asked}`, async (signal) => {
      const check = await authService.checkPhone(asked, role, signal);
      // A rider may fill in an unfinished application again.
      const isFree = role === 'rider' && !check.exists && check.applicationStatus !== 'COMPLETED';
      const conflict = isFree ? null : registrationPhoneConflict(role, check);
      return conflict ? { available: false, message: conflict } : { available: true };
    });
    if (!answer || latest.current.phone.trim() !== asked) return false;
    if (!answer.available) latest.current.onError(answer.message ?? '');
    return answer.available;
  };
  return { checkingPhone: checking, validateRegistrationPhone };
}
