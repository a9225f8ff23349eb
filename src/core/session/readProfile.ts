import { flag, isRecord, type Readers, readFields, requiredText, text } from '../api/readFields';
import type { UserRole } from '../config/appVariant';
import type { UserProfile } from './sessionTypes';

export const PROFILE_FIELDS: Readers<UserProfile> = {
  id: requiredText,
  role: requiredText<UserRole>,
  phone: requiredText,
  name: text,
  avatar: text,
  referralCode: text,
  requiresInitialPin: flag,
  driverOnboardingPending: flag,
  privacyPolicyVersion: text,
  privacyPolicyAcceptedAt: text,
};

/** An account as an answer or the phone holds it; null when it is none of these apps. */
export function readProfile(value: unknown): UserProfile | null {
  if (!isRecord(value)) return null;
  const { id, role } = value;
  const isAccount = typeof id === 'string' && id !== '' && (role === 'rider' || role === 'driver');
  return isAccount ? readFields(value, PROFILE_FIELDS) : null;
}
