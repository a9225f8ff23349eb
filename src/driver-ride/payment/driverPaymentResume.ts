import { captureApiAuthSession } from '@/core/api/apiToken';

/** The ride whose total this driver has made final. Only in memory, and only for this session. */
let resumable: { rideId: string; isSameSession: () => boolean } | null = null;

/** If the driver comes back to the ride, they go on with its payment, even if its record is outdated. */
export function rememberDriverPayment(rideId: string): void {
  resumable = { rideId, isSameSession: captureApiAuthSession() };
}

export const canResumeDriverPayment = (rideId: string): boolean =>
  resumable?.rideId === rideId && resumable.isSameSession();

export function clearDriverPayment(rideId: string): void {
  if (resumable?.rideId === rideId) resumable = null;
}
