import type { UserProfile } from '@/core/session/sessionTypes';
import { clearDriverRegistrationAttempt, readDriverRegistrationAttempt } from '@/core/signIn/driverRegistrationAttempt';
import { deleteRegistrationDraft, draftKeyOf } from './registrationDrafts';

/** Removes the sign-up form of this number, and a driver's application that waits to be sent again. */
export async function forgetRegistration({ role, phone }: Pick<UserProfile, 'role' | 'phone'>): Promise<void> {
  await Promise.all([deleteRegistrationDraft(draftKeyOf(role, phone)), role === 'driver' && forgetApplication(phone)]);
}

async function forgetApplication(phone: string): Promise<void> {
  const attempt = await readDriverRegistrationAttempt(phone);
  if (attempt) await clearDriverRegistrationAttempt(attempt.registrationKey);
}
