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

/** Reads a profile from an answer or from the phone. Null if it is no account of a rider or driver. */
export function readProfile(value: unknown): UserProfile | null {
  if (!isRecord(value)) return null;
  const { id, role } = value;
  const isAccount = typeof id === 'string' && id !== '' && (role === 'rider' || role === 'driver');
  return isAccount ? readFields(value, PROFILE_FIELDS) : null;
}
