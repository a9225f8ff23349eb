import { AxiosHeaders, isAxiosError } from 'axios';
import { type ApiErrorBody, extractApiErrorCode, wasRefused } from '@/core/api/apiErrors';
import { steadyNow } from '@/core/clock/steadyNow';
import type { UserRole } from '@/core/config/appVariant';
import { cancellation } from '@/core/network/actionFailures';
import { isInvalidOtpError } from '@/core/signIn/otpTexts';
import type { ContactKind } from './contactVerificationService';
import { type EmailVerificationRequest, normalizeEmail } from './emailVerificationService';
import type { PhoneChangeRequest, PhoneChangeResult } from './phoneChangeService';

/** A change that the server knows of. Moments are those of `steadyNow()`. */
export interface PendingContactChange {
  requestId: string;
  /** PENDING, ACTIVE or REJECTED. */
  status: string;
  /** The new number or address. */
  target: string;
  /** End of its code, or of the request while it has none. NaN when the server's times cannot be read. */
  expiresAt: number;
  /** End of the request itself, which outlives its codes. */
  requestEndsAt: number;
  /** From then on another code may be asked for. */
  retryAt: number;
  /** Of an e-mail change: goes back with the code. */
  challenge?: string;
  /** Why it was rejected. */
  reason?: string;
  /** Of a phone change: the photo it was asked for with. */
  subscriberInfoProofUrl?: string;
  /** An operator looks at that photo. The code goes out after that. */
  isInReview?: boolean;
}

/** One way of writing for everything that means the same number or address. */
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
  // Another code may be asked for as soon as the last one has lapsed, however long the request itself stays open.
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

/** For how long the server takes no more codes after this refusal. */
export function contactOtpLockSeconds(error: unknown): number {
  const response = isAxiosError<ApiErrorBody>(error) ? error.response : undefined;
  if (response?.status !== 429) return 0;
  const named = response.data?.retryAfterSec ?? AxiosHeaders.from(response.headers as AxiosHeaders).get('Retry-After');
  const seconds = Math.ceil(Number(named));
  return Number.isFinite(seconds) && seconds > 0 ? seconds : 0;
}

/** Whether what was sent may have been carried out all the same. */
export const contactOtpOutcomeUncertain = (error: unknown): boolean => !wasRefused(error) && !isInvalidOtpError(error);

/** Whether the account cannot have this address: the user needs another one. */
export const isEmailConflict = (error: unknown): boolean =>
  ['EMAIL_ALREADY_REGISTERED', 'DRIVER_EMAIL_CHANGE_STALE'].includes(extractApiErrorCode(error) ?? '');

/** Fails unless the server has changed the number of this account, to this one, by this request. */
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

/** Takes an applied change over into the app by `sync`. Cancelled when the session has changed, before or meanwhile. */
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
