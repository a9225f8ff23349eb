import { steadyNow } from '@/core/clock/steadyNow';
import type { PhoneChangeRequest } from '../contact/phoneChangeService';

/** Moments of `steadyNow()`. */
export interface PhoneChangeDeadlines {
  /** End of the whole request. */
  expiresAt: number;
  /** End of the last code; null: none was sent yet. */
  otpExpiresAt: number | null;
  /** From then on another code may be asked for. */
  retryAt: number;
}

const LONGEST_REQUEST_MS = 30 * 60_000;
const LONGEST_CODE_MS = 5 * 60_000;

/** When a request ends on this phone's own clock, whatever that shows. Fails for times that no server would give. */
export function phoneChangeDeadlines(request: PhoneChangeRequest, now = steadyNow()): PhoneChangeDeadlines {
  const serverTime = Date.parse(request.serverTime);
  const requestMs = Date.parse(request.requestExpiresAt) - serverTime;
  const codeMs = request.otpExpiresAt ? Date.parse(request.otpExpiresAt) - serverTime : null;
  const isCodeValid = codeMs === null || (codeMs <= LONGEST_CODE_MS && codeMs <= requestMs);
  if (!(requestMs <= LONGEST_REQUEST_MS && isCodeValid && request.retryAfterSec >= 0)) {
    throw new Error('Yêu cầu xác minh chưa hợp lệ. Vui lòng thử lại.');
  }
  return {
    expiresAt: now + Math.max(0, requestMs),
    otpExpiresAt: codeMs === null ? null : now + Math.max(0, codeMs),
    retryAt: now + request.retryAfterSec * 1000,
  };
}
