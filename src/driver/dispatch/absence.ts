import { isOutcomeUnknown } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { resolveWithin } from '@/platform/resolveWithin';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';

const READ_LIMIT_MS = 8_000;

let settling: Promise<void> = Promise.resolve();

/**
 * Tells the server that a driver who was away for long takes no rides, unless they have one. The server knows: it may
 * have accepted one for them meanwhile, and an app that has just started knows of none yet. Nor is a driver absent who
 * comes back for an offer: going offline would end it.
 */
export function setDriverOffline(): Promise<void> {
  settling = goOffline().catch(() => {});
  return settling;
}

/**
 * Ends when the server has heard of the absence, or cannot. Before that the driver's record may say "online" although
 * they will not be, and a return online would be undone.
 */
export async function absenceSettled(): Promise<void> {
  await null; // whoever hears of the return first may ask before the absence is told
  await settling;
}

/** For a sign-out: nobody will answer the offers that come to this driver, on a ride or not. */
export async function endAvailability(): Promise<void> {
  const isSameSession = captureApiAuthSession();
  const { driverService } = await import('@/rides/service/driverService');
  const tell = () => driverService.setOnline(false, null, { silent: true });
  await tell().catch(async (error) => {
    if (isOutcomeUnknown(error) && isSameSession()) await tell(); // nobody tells it later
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
  if (isFree && !isAsked && isSameSession()) await driverService.setOnline(false, null, { silent: true });
}
