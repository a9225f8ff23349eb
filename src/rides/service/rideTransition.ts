import { apiClient } from '@/core/api/apiClient';
import { answerStatus, extractApiErrorCode } from '@/core/api/apiErrors';
import { sendConfirmed } from '@/core/api/sendConfirmed';
import { readRide, requireRide } from '../record/readRide';
import type { Ride } from '../record/ride';
import { ridePath } from './ridePath';

/** Refusals that are certain: the step was not done, and the ride need not be read to know it. */
const PLAIN_REFUSALS = [
  'CONFIRM_FAR_FROM_PICKUP',
  'CONFIRM_FAR_FROM_INTERMEDIATE_DESTINATION',
  'CONFIRM_FAR_FROM_DROPOFF',
  'RIDE_CANCEL_STATE_CHANGED',
  'NO_SHOW_TOO_EARLY',
  'NO_SHOW_NOT_ARRIVED',
];

/**
 * Sends one step of a ride, once, and answers the ride after it. When its outcome is unknown, or the server says that the
 * ride is further on, the ride is read back, and `confirms` tells whether it shows the step done.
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

/** The ride as it stands after a write without an answer, asked for once; null when nobody can tell. */
export async function readRideBack(rideId: string): Promise<Ride | null> {
  try {
    const options = { timeout: 8_000, skipTransientReadRetry: true, skipNetworkNotice: true };
    return readRide((await apiClient.get<unknown>(ridePath(rideId), options)).data);
  } catch {
    return null;
  }
}
