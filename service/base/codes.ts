// One-time codes, and the proofs that a client gets for the right code.
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { forgetFailures, lockedForSec, noteFailure } from './attempts.ts';
import { now, timeText } from './clock.ts';
import { refuse } from './refusal.ts';
import { keep, setting } from './state.ts';

const EVERY_CODE = '123456';
const VALIDITY_MS = 5 * 60_000;
const STAFF_TAKES_MS = 10_000;

/** With the delivery "ADMIN", staff tell the user the code by phone. Until then its status is PENDING. */
export const otpDelivery = setting(
  'otpDelivery',
  z.strictObject({
    delivery: z.enum(['SMS', 'ADMIN', 'FIXED_CODE']),
    smsGateway: z.boolean(),
    gatewayOutcome: z.string().nullable(),
  }),
  { delivery: 'SMS', smsGateway: false, gatewayOutcome: null },
);

export interface Challenge {
  id: string;
  /** What the code is for and whose it is: codes of different purposes are separate. */
  subject: string;
  startsAt: number;
  expiresAt: number;
  accepted: boolean;
}

const state = keep('codes', () => ({
  challenges: new Map<string, Challenge>(), // by subject
  proofs: new Map<string, { subject: string; expiresAt: number }>(),
}));

/** Sends a code. If an earlier one is still valid, that one stays, unless `restart` is true. */
export function sendCode(subject: string, { restart = false } = {}): Challenge {
  const open = openCode(subject);
  if (open && !restart) return open;
  const startsAt = now() + (otpDelivery.delivery === 'ADMIN' ? STAFF_TAKES_MS : 0);
  const challenge = { id: randomUUID(), subject, startsAt, expiresAt: startsAt + VALIDITY_MS, accepted: false };
  state.challenges.set(subject, challenge);
  console.log(`Code for ${subject}: ${EVERY_CODE}`);
  return challenge;
}

export function openCode(subject: string): Challenge | null {
  const challenge = state.challenges.get(subject);
  return challenge && challenge.expiresAt > now() ? challenge : null;
}

export function closeCode(subject: string) {
  state.challenges.delete(subject);
}

/** What clients are told about a code that they asked for. */
export const codeAnswer = (challenge: Pick<Challenge, 'id' | 'expiresAt'>) => ({
  challenge: challenge.id,
  expiresAt: timeText(Math.min(challenge.expiresAt, now() + VALIDITY_MS)),
  serverTime: timeText(),
  retryAfterSec: 0,
});

export function codeState(subject: string, challengeId?: string) {
  const serverTime = timeText();
  const challenge = state.challenges.get(subject);
  if (!challenge || (challengeId !== undefined && challenge.id !== challengeId)) {
    return { status: 'UNAVAILABLE', expiresAt: null, serverTime };
  }
  if (challenge.expiresAt <= now()) {
    return { status: 'EXPIRED', expiresAt: timeText(challenge.expiresAt), serverTime };
  }
  if (challenge.startsAt > now()) return { status: 'PENDING', expiresAt: null, serverTime };
  return { status: 'ACTIVE', expiresAt: timeText(challenge.expiresAt), serverTime };
}

/** Refuses a wrong or expired code. The right code is accepted again, because the first answer may have been lost. */
export function checkCode(
  subject: string,
  code: string,
  { challengeId, refusal = 'OTP_INVALID_OR_EXPIRED' }: { challengeId?: string; refusal?: string } = {},
): Challenge {
  const attempts = `code for ${subject}`;
  const retryAfterSec = lockedForSec(attempts);
  if (retryAfterSec > 0) {
    refuse(429, 'Bạn đã nhập sai mã quá nhiều lần. Vui lòng thử lại sau.', 'OTP_ATTEMPTS', { retryAfterSec });
  }
  const challenge = openCode(subject);
  if (!challenge || (challengeId !== undefined && challenge.id !== challengeId)) {
    refuse(400, 'Mã xác minh đã hết hạn.', refusal);
  }
  if (code !== EVERY_CODE) {
    noteFailure(attempts);
    refuse(400, 'Mã xác minh không đúng.', refusal);
  }
  forgetFailures(attempts);
  challenge.accepted = true;
  return challenge;
}

/** A text by which the client shows later that its code was right. Each challenge has one proof. */
export function proofFor(challenge: Challenge, validMs: number) {
  const proof = state.proofs.get(challenge.id) ?? { subject: challenge.subject, expiresAt: now() + validMs };
  state.proofs.set(challenge.id, proof);
  return { proof: challenge.id, expiresAt: timeText(proof.expiresAt), serverTime: timeText() };
}

export function isProven(subject: string, proof: string | undefined) {
  const held = proof === undefined ? undefined : state.proofs.get(proof);
  return held?.subject === subject && held.expiresAt > now();
}
