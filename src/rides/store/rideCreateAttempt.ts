import { answerStatus } from '@/core/api/apiErrors';
import { createRideIdempotencyKey } from '@/core/api/idempotencyKey';
import type { RideCreateRequest } from '../record/bookingTypes';
import type { Ride } from '../record/ride';
import { isOver } from './recordOrder';

/** Two bookings with the same identity are one booking, pressed twice. */
export function rideCreateRequestIdentity(payload: RideCreateRequest): string {
  const { voucherCodes = [], voucherCode } = payload;
  return JSON.stringify({
    serviceKey: payload.serviceKey ?? 'RIDE',
    vehicleType: payload.vehicleType,
    pickup: payload.pickup,
    intermediateDestination: payload.intermediateDestination ?? null,
    dropoff: payload.dropoff,
    paymentMethod: payload.paymentMethod ?? 'CASH',
    bankTransferFlowVersion: payload.bankTransferFlowVersion ?? null,
    voucherCodes: voucherCode ? [...voucherCodes, voucherCode] : voucherCodes,
    scheduledAt: payload.scheduledAt ? new Date(payload.scheduledAt).toISOString() : null,
    riderNote: payload.riderNote?.trim() || null,
    shareLiveLocation: payload.shareLiveLocation ?? true,
    preferredFuelType: payload.preferredFuelType ?? null,
    passengerCount: payload.passengerCount ?? 1,
    passengerList: (payload.passengerList ?? []).map(({ fullName, birthYear }) => ({
      fullName: fullName.trim(),
      birthYear,
    })),
    expectedTotalVnd: payload.expectedTotalVnd ?? null,
  });
}

export interface RideCreateAttemptTracker {
  /** The key of the booking whose outcome is unknown; null if there is none. */
  heldKey(): string | null;
  /** Whether this same booking was sent before and its outcome is unknown. */
  holds(payload: RideCreateRequest): boolean;
  /** The key of this booking. It stays the same until it is cleared: a second key could book a second ride. */
  keyFor(payload: RideCreateRequest): string;
  /** Forgets the key. If an argument is given, only that key. */
  clear(key?: string): void;
}

export function createRideCreateAttemptTracker(): RideCreateAttemptTracker {
  let held: { identity: string; key: string } | null = null;
  return {
    heldKey: () => held?.key ?? null,
    holds: (payload) => held?.identity === rideCreateRequestIdentity(payload),
    keyFor(payload) {
      const identity = rideCreateRequestIdentity(payload);
      if (held?.identity !== identity) held = { identity, key: createRideIdempotencyKey() };
      return held.key;
    },
    clear(key) {
      if (key === undefined || held?.key === key) held = null;
    },
  };
}

/**
 * Whether the ride may exist although the attempt failed. This is also true if the request never left the phone: an
 * earlier request with the same key may have made the ride.
 */
export const isAmbiguousRideCreateError = (error: unknown, code: string | null | undefined): boolean =>
  (answerStatus(error) ?? 500) >= 500 || code === 'IDEMPOTENCY_IN_PROGRESS';

interface RideCreateAttempt {
  payload: RideCreateRequest;
  tracker: RideCreateAttemptTracker;
  createRide(payload: RideCreateRequest, key: string): Promise<Ride>;
  /** The ride that was booked with this key; null if there is none. */
  findCreateResult(key: string): Promise<Ride | null>;
  errorCode(error: unknown): string | null | undefined;
}

/**
 * Books once. If the answer is lost, asks the server for the ride. If that fails, too, the key is kept, so that another
 * attempt of the same booking cannot make a second ride.
 */
export async function runRideCreateAttempt(attempt: RideCreateAttempt): Promise<Ride> {
  const isRepeated = attempt.tracker.holds(attempt.payload);
  const ride = await send(attempt);
  // The first answer was the ride of an earlier attempt, and it has ended by now. The rider wants a new ride, so send
  // again, with a new key.
  return isRepeated && isOver(ride) ? send(attempt) : ride;
}

async function send(attempt: RideCreateAttempt): Promise<Ride> {
  const { payload, tracker } = attempt;
  const key = tracker.keyFor(payload);
  try {
    const ride = await attempt.createRide(payload, key);
    tracker.clear(key);
    return ride;
  } catch (failure) {
    const isOpen = isAmbiguousRideCreateError(failure, attempt.errorCode(failure));
    const ride = isOpen ? await attempt.findCreateResult(key).catch(() => null) : null;
    if (ride || !isOpen) tracker.clear(key);
    if (!ride) throw failure;
    return ride;
  }
}
