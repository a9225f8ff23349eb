import type { UserRole } from '@/core/config/appVariant';
import type { OtpRequestResult } from '@/core/signIn/otpRequests';
import { currentPendingRegistrationOtp, savePendingRegistrationOtp } from '@/core/signIn/pendingRegistrationOtp';
import type { registrationPhoneService } from '@/core/signIn/registrationPhoneService';

/** The code that proves a phone number. Its times are those of `steadyNow`. */
export interface RegistrationOtpChallenge extends Pick<OtpRequestResult, 'delivery' | 'smsGateway'> {
  /** Identifies the code on the server. */
  token: string;
  expiresAt: number;
  /** Before this time, no other code can be requested. */
  retryAt: number;
  /** From an earlier visit. The server has not said yet whether the code is still valid. */
  isUnconfirmed: boolean;
}

export type CodeStatus = Awaited<ReturnType<typeof registrationPhoneService.status>>;

const LONGEST_TOKEN = 2_048;
const LONGEST_VALIDITY_MS = 300_000;
const LONGEST_RETRY_SEC = 900;

/** Throws if the answer holds no usable code. */
export function challengeFromAnswer(answer: OtpRequestResult, now: number): RegistrationOtpChallenge {
  const { challenge: token, retryAfterSec, delivery, smsGateway } = answer;
  const validMs = validityMs(answer);
  const isUsable =
    typeof token === 'string' &&
    token !== '' &&
    token.length <= LONGEST_TOKEN &&
    validMs > 0 &&
    validMs <= LONGEST_VALIDITY_MS &&
    typeof retryAfterSec === 'number' &&
    retryAfterSec >= 0 &&
    retryAfterSec <= LONGEST_RETRY_SEC;
  if (!isUsable) throw new Error('The answer holds no usable code.');
  return {
    token,
    expiresAt: now + validMs,
    retryAt: now + retryAfterSec * 1000,
    delivery,
    smsGateway,
    isUnconfirmed: false,
  };
}

/**
 * The challenge after the server was asked about it. The server knows how long the code is still valid. The phone may
 * take it for expired if its clock was put forward since.
 */
export function confirmedChallenge(
  challenge: RegistrationOtpChallenge,
  answer: CodeStatus,
  now: number,
): RegistrationOtpChallenge {
  const validMs = validityMs(answer);
  if (!isKnownStatus(answer) || !(validMs <= LONGEST_VALIDITY_MS)) throw new Error('The state of the code is unknown.');
  const leftMs = answer.status === 'ACTIVE' ? Math.max(0, validMs) : 0;
  return { ...challenge, expiresAt: now + leftMs, isUnconfirmed: false };
}

/** Whether the server still accepts the code. Throws if the answer does not say. */
export function isStillActive(answer: CodeStatus): boolean {
  const validMs = validityMs(answer);
  const isCertain =
    isKnownStatus(answer) && (answer.status !== 'ACTIVE' || (validMs > 0 && validMs <= LONGEST_VALIDITY_MS));
  if (!isCertain) throw new Error('The state of the code is unknown.');
  return answer.status === 'ACTIVE';
}

const isKnownStatus = ({ status }: CodeStatus) => ['ACTIVE', 'EXPIRED', 'UNAVAILABLE'].includes(status);

const validityMs = ({ expiresAt, serverTime }: { expiresAt?: string; serverTime?: string }) =>
  Date.parse(expiresAt ?? '') - Date.parse(serverTime ?? '');

/** The code that the phone remembers from an earlier visit or run of the app. */
export function rememberedChallenge(role: UserRole, phone: string): RegistrationOtpChallenge | null {
  const pending = currentPendingRegistrationOtp(role, phone);
  if (!pending) return null;
  const { challenge: token, expiresAt, retryAt, delivery, smsGateway } = pending;
  return { token, expiresAt, retryAt, delivery, smsGateway, isUnconfirmed: true };
}

/** Stores the code, so that it can still be entered after the user went back or the app was restarted. Never throws. */
export function rememberChallenge(role: UserRole, phone: string, challenge: RegistrationOtpChallenge): Promise<void> {
  const { token, expiresAt, retryAt, delivery, smsGateway } = challenge;
  const pending = { role, phone, challenge: token, expiresAt, retryAt, delivery, smsGateway };
  return savePendingRegistrationOtp(pending).catch(() => {});
}
