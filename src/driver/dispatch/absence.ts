import { isOutcomeUnknown } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { resolveWithin } from '@/platform/resolveWithin';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';

const READ_LIMIT_MS = 8_000;

let settling: Promise<void> = Promise.resolve();

/**
 * After a long absence, sets the driver offline, unless they have a ride or an open offer. The server is asked for
 * both: it may have accepted a ride for them while the app was away, and an app that has just started knows of none. A
 * driver with an offer may have come back for it, and going offline would end it.
 */
export function setDriverOffline(): Promise<void> {
  settling = goOffline().catch(() => {});
  return settling;
}

/**
 * Waits until `setDriverOffline` has succeeded or failed. Until then the driver's record may still say "online", and a
 * switch back to online would be undone.
 */
export async function absenceSettled(): Promise<void> {
  await null; // the caller may hear of the driver's return before `setDriverOffline` is called
  await settling;
}

/** For a sign-out: sets the driver offline, even during a ride, because they will answer no more offers. */
export async function endAvailability(): Promise<void> {
  const isSameSession = captureApiAuthSession();
  const { driverService } = await import('@/rides/service/driverService');
  const tell = () => driverService.setOnline(false);
  await tell().catch(async (error) => {
    if (isOutcomeUnknown(error) && isSameSession()) await tell(); // after the sign-out there is no later attempt
  });
}

async function goOffline(): Promise<void> {
  const isSameSession = captureApiAuthSession();
  const [{ rideService }, { driverService }, { isOpenOffer }] = await Promise.all([
    import('@/rides/service/rideService'),
    import('@/rides/service/driverService'),
    import('./offerTiming'),
  ]);
  const [rides, offers] = await Promise.all([
    resolveWithin(rideService.history(), READ_LIMIT_MS, null),
    resolveWithin(driverService.fetchOpenOffers(), READ_LIMIT_MS, null),
  ]);
  const isFree = rides?.every(({ status }) => !isDriverActiveStatus(status));
  const isAsked = !offers || offers.some((offer) => offer.status === 'SEARCHING' && isOpenOffer(offer));
  if (isFree && !isAsked && isSameSession()) await driverService.setOnline(false);
}
