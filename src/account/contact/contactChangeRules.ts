import { AxiosHeaders, isAxiosError } from 'axios';
import { type ApiErrorBody, extractApiErrorCode, wasRefused } from '@/core/api/apiErrors';
import { steadyNow } from '@/core/clock/steadyNow';
import type { UserRole } from '@/core/config/appVariant';
import { cancellation } from '@/core/network/actionFailures';
import { isInvalidOtpError } from '@/core/signIn/otpTexts';
import type { ContactKind } from './contactVerificationService';
import { type EmailVerificationRequest, normalizeEmail } from './emailVerificationService';
import type { PhoneChangeRequest, PhoneChangeResult } from './phoneChangeService';

/** A requested change, as the server knows it. Times are those of `steadyNow()`. */
export interface PendingContactChange {
  requestId: string;
  /** PENDING, ACTIVE or REJECTED. */
  status: string;
  /** The new number or address. */
  target: string;
  /** When its code expires; without a code, when the request does. NaN if the server's times cannot be read. */
  expiresAt: number;
  /** When the request itself expires. It outlives its codes. */
  requestEndsAt: number;
  /** When another code may be requested. */
  retryAt: number;
  /** For an e-mail address: sent back to the server with the code. */
  challenge?: string;
  /** Why it was rejected. */
  reason?: string;
  /** For a phone number: the photo that was sent with the request. */
  subscriberInfoProofUrl?: string;
  /** An operator is checking that photo. The code is sent after that. */
  isInReview?: boolean;
}

/** Writes a number or address in one way, so that two of them can be compared. */
export function normalizeContact(kind: ContactKind, value: string): string {
  if (kind === 'email') return normalizeEmail(value);
  const digits = value.replace(/[^0-9]/g, '').replace(/^84(?=[0-9]{9}$)/, '0');
  return /^[1-9][0-9]{8}$/.test(digits) ? `0${digits}` : digits;
}

export function pendingView(
  request: PhoneChangeRequest | EmailVerificationRequest,
  now = steadyNow(),
): PendingContactChange {
  const change: Partial<PhoneChangeRequest & EmailVerificationRequest> = request;
  const requestEnd = change.requestExpiresAt || change.expiresAt || '';
  const momentOf = (serverMs: number) => now + Math.max(0, serverMs - Date.parse(request.serverTime));
  // The code may expire before its request does. Then another code can be requested.
  const endsAt = Math.min(Date.parse(requestEnd), Date.parse(change.otpExpiresAt || requestEnd));
  return {
    requestId: request.requestId,
    status: request.status,
    target: change.email || change.phone || '',
    expiresAt: momentOf(endsAt),
    requestEndsAt: momentOf(Date.parse(requestEnd)),
    retryAt: now + Math.max(0, request.retryAfterSec || 0) * 1000,
    challenge: change.challenge || undefined,
    reason: request.rejectionReason || undefined,
    subscriberInfoProofUrl: change.subscriberInfoProofUrl || undefined,
    isInReview: (change.phone && request.status === 'PENDING' && !change.otpExpiresAt) || undefined,
  };
}

/** For how many seconds the server accepts no codes after this refusal. */
export function contactOtpLockSeconds(error: unknown): number {
  const response = isAxiosError<ApiErrorBody>(error) ? error.response : undefined;
  if (response?.status !== 429) return 0;
  const named = response.data?.retryAfterSec ?? AxiosHeaders.from(response.headers as AxiosHeaders).get('Retry-After');
  const seconds = Math.ceil(Number(named));
  return Number.isFinite(seconds) && seconds > 0 ? seconds : 0;
}

/** Whether the server may have carried out the request although it failed. */
export const contactOtpOutcomeUncertain = (error: unknown): boolean => !wasRefused(error) && !isInvalidOtpError(error);

/** Whether the account cannot have this address: the user needs another one. */
export const isEmailConflict = (error: unknown): boolean =>
  ['EMAIL_ALREADY_REGISTERED', 'DRIVER_EMAIL_CHANGE_STALE'].includes(extractApiErrorCode(error) ?? '');

/** Throws unless this request has given this account this phone number. */
export function assertAppliedContactPhone(
  { request, session: { profile } }: PhoneChangeResult,
  account: { id: string; role: UserRole },
  expected: { requestId: string; phone: string },
): void {
  const isApplied =
    request.status === 'APPLIED' && request.requestId === expected.requestId && request.phone === expected.phone;
  const isOurs = profile.id === account.id && profile.role === account.role && profile.phone === expected.phone;
  if (!isApplied || !isOurs) throw new Error('Chưa xác nhận được số điện thoại mới. Vui lòng thử lại.');
}

/**
 * Runs `sync`, which takes an applied change over into the app. Throws a cancellation if the session has ended, before
 * or during `sync`.
 */
export async function completeContactVerification({
  current,
  sync,
}: {
  current: () => boolean;
  sync: () => Promise<void>;
}): Promise<void> {
  if (!current()) throw cancellation();
  await sync();
  if (!current()) throw cancellation();
}
