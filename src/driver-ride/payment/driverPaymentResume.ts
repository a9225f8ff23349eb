import { captureApiAuthSession } from '@/core/api/apiToken';

/** The ride whose total this driver has made final. In memory only, and for this session. */
let resumable: { rideId: string; isSameSession: () => boolean } | null = null;

/** When the driver comes back to the ride, they go on with its payment, even if its record is behind. */
export function rememberDriverPayment(rideId: string): void {
  resumable = { rideId, isSameSession: captureApiAuthSession() };
}

export const canResumeDriverPayment = (rideId: string): boolean =>
  resumable?.rideId === rideId && resumable.isSameSession();

export function clearDriverPayment(rideId: string): void {
  if (resumable?.rideId === rideId) resumable = null;
}
