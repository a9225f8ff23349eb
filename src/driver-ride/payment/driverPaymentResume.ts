/** The ride whose total this driver has made final. In memory only. */
let resumable: { rideId: string; sessionToken: string } | null = null;

/** When the driver comes back to the ride, they go on with its payment, even if its record is behind. */
export function rememberDriverPayment(rideId: string, sessionToken: string | null): void {
  resumable = sessionToken ? { rideId, sessionToken } : null;
}

export const canResumeDriverPayment = (rideId: string, sessionToken: string | null): boolean =>
  Boolean(sessionToken) && resumable?.rideId === rideId && resumable.sessionToken === sessionToken;

export function clearDriverPayment(rideId: string, sessionToken: string | null): void {
  if (canResumeDriverPayment(rideId, sessionToken)) resumable = null;
}
