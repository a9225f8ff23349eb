import { steadyNow } from '@/core/clock/steadyNow';
import { type EmailCode, isEmailSecret } from '../contact/emailVerificationService';

const LONGEST_CODE_MS = 300_000;
const LONGEST_WAIT_SECONDS = 900;

/** A code that was sent to an e-mail address. Times are those of `steadyNow()`. */
export interface EmailChallenge {
  /** Sent back to the server with the code. */
  token: string;
  expiresAt: number;
  /** When another code may be requested. */
  retryAt: number;
}

/** Reads the code from an answer of the server. Null if it has expired. Throws if the answer cannot be right. */
export function readEmailChallenge(answer: EmailCode, now = steadyNow()): EmailChallenge | null {
  const { challenge, expiresAt, serverTime, retryAfterSec } = answer;
  const validMs = Date.parse(expiresAt) - Date.parse(serverTime);
  const isUsable =
    isEmailSecret(challenge) &&
    validMs <= LONGEST_CODE_MS &&
    retryAfterSec >= 0 &&
    retryAfterSec <= LONGEST_WAIT_SECONDS;
  if (!isUsable) throw new Error('The answer holds no usable code.');
  return validMs > 0 ? { token: challenge, expiresAt: now + validMs, retryAt: now + retryAfterSec * 1000 } : null;
}
