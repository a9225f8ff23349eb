import { apiClient } from '@/core/api/apiClient';
import { answerStatus, extractApiErrorCode, isApiConnectionError } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { readRide, requireRide, UnreadableRide } from '../record/readRide';
import type { Ride } from '../record/ride';
import { ridePath } from './ridePath';

/** A step was sent, and nobody can say whether the server carried it out. The ride is shown as it was. */
export class RideTransitionUnconfirmed extends Error {
  constructor() {
    super('Chưa xác nhận được kết quả. Vui lòng kiểm tra lại trạng thái chuyến.');
  }
}

/** Refusals that are certain: the step was not done, and the ride need not be read to know it. */
const PLAIN_REFUSALS = [
  'CONFIRM_FAR_FROM_PICKUP',
  'CONFIRM_FAR_FROM_INTERMEDIATE_DESTINATION',
  'CONFIRM_FAR_FROM_DROPOFF',
  'RIDE_CANCEL_STATE_CHANGED',
  'NO_SHOW_TOO_EARLY',
  'NO_SHOW_NOT_ARRIVED',
];

/** Whether a failed write may have been carried out all the same. */
export function isUncertainWrite(error: unknown): boolean {
  const status = answerStatus(error) ?? 0;
  return isApiConnectionError(error) || status === 408 || status >= 500 || error instanceof UnreadableRide;
}

/**
 * Sends one step of a ride, once, and answers the ride after it. When its outcome is unknown, or the server says that
 * the ride is further on, the ride is read back, and `confirms` tells whether it shows the step done.
 */
export async function confirmRideTransition(
  rideId: string,
  send: () => Promise<{ data: unknown }>,
  confirms: (ride: Ride, uncertain: boolean) => boolean,
): Promise<Ride> {
  const isSameSession = captureApiAuthSession();
  try {
    return requireRide((await send()).data);
  } catch (failure) {
    const uncertain = isUncertainWrite(failure);
    const mayBeDone =
      uncertain || (answerStatus(failure) === 409 && !PLAIN_REFUSALS.includes(extractApiErrorCode(failure) ?? ''));
    if (!mayBeDone || !isSameSession()) throw failure;

    const ride = await readRideBack(rideId);
    if (!isSameSession()) throw failure;
    if (ride?.id === rideId && confirms(ride, uncertain)) return ride;
    throw uncertain ? new RideTransitionUnconfirmed() : failure;
  }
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
