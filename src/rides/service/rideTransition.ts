import { apiClient } from '@/core/api/apiClient';
import { answerStatus, extractApiErrorCode } from '@/core/api/apiErrors';
import { sendConfirmed } from '@/core/api/sendConfirmed';
import { readRide, requireRide } from '../record/readRide';
import type { Ride } from '../record/ride';
import { ridePath } from './ridePath';

/** After these refusals it is certain that the step was not done, so the ride is not read. */
const PLAIN_REFUSALS = [
  'CONFIRM_FAR_FROM_PICKUP',
  'CONFIRM_FAR_FROM_INTERMEDIATE_DESTINATION',
  'CONFIRM_FAR_FROM_DROPOFF',
  'RIDE_CANCEL_STATE_CHANGED',
  'NO_SHOW_TOO_EARLY',
  'NO_SHOW_NOT_ARRIVED',
];

/**
 * Sends one step of a ride once, and answers the ride after it. If the outcome is unknown, or the server answers 409
 * because the ride has moved on, the ride is read and `confirms` says whether the step was done. `isUnknown` is false
 * after a 409.
 */
export function confirmRideTransition(
  rideId: string,
  send: () => Promise<{ data: unknown }>,
  confirms: (ride: Ride, isUnknown: boolean) => boolean,
): Promise<Ride> {
  return sendConfirmed(async () => requireRide((await send()).data), {
    async lookUp(isUnknown) {
      const ride = await readRideBack(rideId);
      return ride?.id === rideId && confirms(ride, isUnknown) ? ride : null;
    },
    unconfirmedText: 'Chưa xác nhận được kết quả. Vui lòng kiểm tra lại trạng thái chuyến.',
    mayBeDone: (refusal) =>
      answerStatus(refusal) === 409 && !PLAIN_REFUSALS.includes(extractApiErrorCode(refusal) ?? ''),
  });
}

/** Reads the ride after a write without an answer. Tries only once; null if that fails. */
export async function readRideBack(rideId: string): Promise<Ride | null> {
  try {
    const options = { timeout: 8_000, skipTransientReadRetry: true, skipNetworkNotice: true };
    return readRide((await apiClient.get<unknown>(ridePath(rideId), options)).data);
  } catch {
    return null;
  }
}
