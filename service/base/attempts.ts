// Counts wrong PINs and codes. After too many, even the right one is refused for some minutes.
import { now } from './clock.ts';
import { keep } from './state.ts';

const ALLOWED = 5;
const LOCK_MS = 5 * 60_000;

const state = keep('attempts', () => ({ failures: new Map<string, { count: number; lockedUntil: number }>() }));

/** Seconds until another attempt is allowed; 0 if it is allowed now. */
export function lockedForSec(subject: string) {
  const lockedUntil = state.failures.get(subject)?.lockedUntil ?? 0;
  return Math.max(0, Math.ceil((lockedUntil - now()) / 1000));
}

export function noteFailure(subject: string) {
  const count = (state.failures.get(subject)?.count ?? 0) + 1;
  const isLocked = count >= ALLOWED;
  state.failures.set(subject, { count: isLocked ? 0 : count, lockedUntil: isLocked ? now() + LOCK_MS : 0 });
}

export function forgetFailures(subject: string) {
  state.failures.delete(subject);
}
