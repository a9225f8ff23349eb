import { secureStorage } from '@/platform/secureStorage';
import type { UserRole } from '../config/appVariant';
import type { OtpRequestResult } from './otpRequests';
import { createPendingRecord, isRole, isTenDigitPhone } from './pendingRecord';

/** The code by which a phone number is being verified before a registration. Its times are those of `steadyNow`. */
export interface PendingRegistrationOtp {
  role: UserRole;
  phone: string;
  challenge: string;
  /** Epoch ms at which the code expires. */
  expiresAt: number;
  /** Epoch ms before which no new code may be requested. */
  retryAt: number;
  delivery?: OtpRequestResult['delivery'];
  smsGateway?: boolean;
}

const DELIVERIES: unknown[] = [undefined, 'ADMIN', 'SMS', 'FIXED_CODE'];
const LONGEST_CHALLENGE = 2_048;

const pending = createPendingRecord<PendingRegistrationOtp>(
  secureStorage,
  '@zuvo:registration-phone-pending:v1',
  ['expiresAt', 'retryAt'],
  ({ role, phone, challenge, expiresAt, retryAt, delivery }) =>
    isRole(role) &&
    isTenDigitPhone(phone) &&
    typeof challenge === 'string' &&
    challenge.length >= 1 &&
    challenge.length <= LONGEST_CHALLENGE &&
    [expiresAt, retryAt].every(Number.isFinite) &&
    DELIVERIES.includes(delivery),
);

export async function loadPendingRegistrationOtp(): Promise<PendingRegistrationOtp | null> {
  await pending.load();
  return pending.current();
}

/** The loaded record if it belongs to the number, even if the code has expired. */
export function currentPendingRegistrationOtp(role: UserRole, phone: string): PendingRegistrationOtp | null {
  const record = pending.current();
  return record?.role === role && record.phone === phone ? record : null;
}

export const savePendingRegistrationOtp = (record: PendingRegistrationOtp): Promise<void> => pending.replace(record);

/** Removes the record; with a `challenge`, only if it is the record's. */
export async function clearPendingRegistrationOtp(challenge?: string): Promise<void> {
  if (challenge) await pending.load();
  if (!challenge || pending.current()?.challenge === challenge) await pending.replace(null);
}
