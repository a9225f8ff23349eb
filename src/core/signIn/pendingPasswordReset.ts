import { storage } from '@/platform/storage';
import { steadyNow } from '../clock/steadyNow';
import type { UserRole } from '../config/appVariant';
import type { OtpState } from './otpRequests';
import { createPendingRecord, isRole, isTenDigitPhone } from './pendingRecord';

/** A PIN reset that was begun on this phone. */
export interface PendingPasswordReset {
  role: UserRole;
  phone: string;
  /** The last known state of the code. */
  status?: OtpState['status'];
  /** Epoch ms at which the code expires. */
  deadline?: number | null;
}

const STATUSES: unknown[] = [undefined, 'ACTIVE', 'PENDING', 'EXPIRED', 'UNAVAILABLE'];
const LARGEST_DATE = 8_640_000_000_000_000;

const pending = createPendingRecord<PendingPasswordReset>(
  storage,
  '@zuvo:password-reset-pending:v1',
  ['deadline'],
  ({ role, phone, status, deadline }) =>
    isRole(role) &&
    isTenDigitPhone(phone) &&
    STATUSES.includes(status) &&
    (deadline == null || (Number.isFinite(deadline) && deadline >= 0 && deadline <= LARGEST_DATE)),
);

export const loadPendingPasswordReset = () => pending.load();

export function currentPendingPasswordReset(role: UserRole, phone: string): PendingPasswordReset | null {
  const record = pending.current();
  return record?.role === role && record.phone === phone ? record : null;
}

/** Without `otpState`, a known reset of the same number stays as it is. */
export function rememberPasswordReset(role: UserRole, phone: string, otpState?: OtpState): void {
  if (!otpState) {
    if (!currentPendingPasswordReset(role, phone)) replace({ role, phone });
    return;
  }
  const validMs = Date.parse(otpState.expiresAt ?? '') - Date.parse(otpState.serverTime);
  const deadline = Number.isFinite(validMs) ? steadyNow() + Math.max(0, validMs) : null;
  replace({ role, phone, status: otpState.status, deadline });
}

/** The state of the code in the server's form. Undefined if the server has not told it yet. */
export function passwordResetAvailability({ status, deadline }: PendingPasswordReset): OtpState | undefined {
  if (!status) return undefined;
  const now = steadyNow();
  return {
    status: deadline != null && deadline <= now ? 'EXPIRED' : status,
    expiresAt: deadline == null ? null : new Date(deadline).toISOString(),
    serverTime: new Date(now).toISOString(),
  };
}

/** Forgets the reset; with a role and a phone, only theirs. */
export function clearPendingPasswordReset(role?: UserRole, phone?: string): void {
  const isOthers = role && phone && pending.current() && !currentPendingPasswordReset(role, phone);
  if (!isOthers) replace(null);
}

/** Never fails: if the phone cannot store the record, it is still known until the app ends. */
function replace(record: PendingPasswordReset | null): void {
  pending.replace(record).catch(() => {});
}
