import { steadyNow } from '@/core/clock/steadyNow';
import type { OtpAvailabilityState } from '@/core/signIn/otpRequests';

/** The server's last state of a code, with its expiry by the phone's clock. */
export interface AvailabilitySnapshot {
  /** Role, purpose and phone number of the code. */
  identity: string;
  state: OtpAvailabilityState;
  /** Epoch ms. Null if it is not known when the code expires. */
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

/** Whether the code has expired, by its state or by the clock. */
export const hasLapsed = ({ state, deadline }: AvailabilitySnapshot, now = steadyNow()) =>
  state.status === 'EXPIRED' || (deadline !== null && deadline <= now);

/**
 * The snapshot for a newer state. If the code had expired before and has expired again, the status stays EXPIRED.
 * Otherwise the server would be asked again at once, without end.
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
