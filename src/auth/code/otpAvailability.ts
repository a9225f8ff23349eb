import { steadyNow } from '@/core/clock/steadyNow';
import type { OtpAvailabilityState } from '@/core/signIn/otpRequests';

/** What the server last said of a code, with its end on this phone's clock. */
export interface AvailabilitySnapshot {
  /** Whose code: role, purpose and phone. */
  identity: string;
  state: OtpAvailabilityState;
  /** Epoch ms; null while nobody knows when the code lapses. */
  deadline: number | null;
}

export function availabilitySnapshot(
  identity: string,
  state: OtpAvailabilityState,
  now = steadyNow(),
): AvailabilitySnapshot {
  const validMs = Date.parse(state.expiresAt ?? '') - Date.parse(state.serverTime);
  return { identity, state, deadline: Number.isFinite(validMs) ? now + Math.max(0, validMs) : null };
}

export const expired = (snapshot: AvailabilitySnapshot): AvailabilitySnapshot => ({
  ...snapshot,
  state: { ...snapshot.state, status: 'EXPIRED' },
});

/** Whether the code has lapsed, by its state or by the clock. */
export const hasLapsed = ({ state, deadline }: AvailabilitySnapshot, now = steadyNow()) =>
  state.status === 'EXPIRED' || (deadline !== null && deadline <= now);

/**
 * The snapshot after a newer state. A code that had lapsed and is said to have lapsed again stays expired:
 * taken as any other, it would be asked about again at once, and again.
 */
export function nextSnapshot(
  known: AvailabilitySnapshot | null,
  identity: string,
  state: OtpAvailabilityState,
): AvailabilitySnapshot {
  const next = availabilitySnapshot(identity, state);
  const wasExpired = known?.identity === identity && known.state.status === 'EXPIRED';
  return wasExpired && hasLapsed(next) ? expired(next) : next;
}
