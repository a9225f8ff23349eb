import { steadyNow } from '@/core/clock/steadyNow';
import { type EmailCode, isEmailSecret } from '../contact/emailVerificationService';

const LONGEST_CODE_MS = 300_000;
const LONGEST_WAIT_SECONDS = 900;

/** A code on its way to an address. Moments are those of `steadyNow()`. */
export interface EmailChallenge {
  /** Goes back with the code. */
  token: string;
  expiresAt: number;
  /** From then on another code may be asked for. */
  retryAt: number;
}

/** The code that an answer of the server speaks of; null: it has lapsed. Fails when the answer cannot be right. */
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
