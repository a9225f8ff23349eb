import { secureStorage } from '@/platform/secureStorage';
import { steadyNow } from '../clock/steadyNow';
import type { UserRole } from '../config/appVariant';
import { createPendingRecord, isRole, isTenDigitPhone } from './pendingRecord';

/** The last code that was sent for a sign-in without the PIN. */
export interface PendingLoginOtp {
  role: UserRole;
  phone: string;
  /** Identifies the code for the server. */
  challenge: string;
  /** A time of `steadyNow`. */
  expiresAt: number;
}

const pending = createPendingRecord<PendingLoginOtp>(
  secureStorage,
  '@zuvo:login-otp-pending:v1',
  ['expiresAt'],
  ({ role, phone, challenge, expiresAt }) =>
    isRole(role) && isTenDigitPhone(phone) && typeof challenge === 'string' && Number.isFinite(expiresAt),
);

/** The code that this number can still sign in with; null without one. */
export async function readPendingLoginOtp(role: UserRole, phone: string): Promise<PendingLoginOtp | null> {
  await pending.load();
  const code = pending.current();
  return code?.role === role && code.phone === phone && code.expiresAt > steadyNow() ? code : null;
}

/** Never fails: if the phone cannot store the code, it is still known until the app ends. */
export function keepPendingLoginOtp(code: PendingLoginOtp | null): void {
  pending.replace(code).catch(() => {});
}
