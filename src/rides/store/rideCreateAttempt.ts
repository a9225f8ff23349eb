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
  /** Of the attempt that is not settled, whatever was booked. */
  heldKey(): string | null;
  /** Whether an earlier attempt of this booking is not settled. */
  holds(payload: RideCreateRequest): boolean;
  /** The same key for the same booking until it is cleared: a second key could book a second ride. */
  keyFor(payload: RideCreateRequest): string;
  /** Forgets the key; when one is named, only that one. */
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
 * Whether there may be a ride under the key all the same. So it is also after a try that has not left the phone: an earlier
 * one with the key may have made the ride.
 */
export const isAmbiguousRideCreateError = (error: unknown, code: string | null | undefined): boolean =>
  (answerStatus(error) ?? 500) >= 500 || code === 'IDEMPOTENCY_IN_PROGRESS';

interface RideCreateAttempt {
  payload: RideCreateRequest;
  tracker: RideCreateAttemptTracker;
  createRide(payload: RideCreateRequest, key: string): Promise<Ride>;
  /** What became of the booking that was sent with the key. */
  findCreateResult(key: string): Promise<Ride | null>;
  errorCode(error: unknown): string | null | undefined;
}

/**
 * Books once. When the answer is lost, the server is asked what became of the booking; when that settles nothing
 * either, the key is kept, and the next attempt of the same booking still makes only one ride.
 */
export async function runRideCreateAttempt(attempt: RideCreateAttempt): Promise<Ride> {
  const isRepeated = attempt.tracker.holds(attempt.payload);
  const ride = await send(attempt);
  // An earlier attempt did make a ride, and it has ended since, perhaps cancelled by the rider, who now wants another.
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
