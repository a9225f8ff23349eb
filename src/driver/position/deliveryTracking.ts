import { serverDate } from '@/core/api/serverClock';
import { isDeliveryTestApp, isDriverApp } from '@/core/config/appVariant';
import { hasAcceptedDriverBackgroundLocation, hasAcceptedDriverPrivacy } from '@/core/session/driverPrivacyAcceptance';
import type { CarriedDelivery } from '@/delivery/model/deliveryStops';
import { forgetTrip } from './travelQueue';
import { readTravelState, storeTravelState, type TravelTrackingState, trackedIdOf } from './travelState';
import { keepUpWith, mayReadPositionInBackground, restoreTrip } from './travelTracking';
import { keepTravelUpdates, startTravelUpdates, stopTravelUpdates } from './travelUpdates';

/**
 * Lets the phone report where the driver is, whichever app is in front, while they carry parcels and nobody is on board.
 * Answers whether it does; never fails.
 */
export function syncDeliveryTravelTracking(parcel: CarriedDelivery | null): Promise<boolean> {
  if (!isDriverApp() || !isDeliveryTestApp()) return Promise.resolve(false);
  return keepUpWith(`delivery:${parcel?.deliveryRunId ?? parcel?.deliveryId}`, () => follow(parcel));
}

async function follow(parcel: CarriedDelivery | null): Promise<boolean> {
  const id = parcel?.deliveryRunId ?? parcel?.deliveryId;
  if (!id) {
    const stored = await readTravelState();
    if (stored && !isOfRide(stored)) await forgetTrip();
    return false;
  }
  await letTripEnd();
  if (!(await isAccepted()) || !(await mayReadPositionInBackground())) {
    await stopTravelUpdates();
    return false;
  }
  const stored = await readTravelState();
  if (stored && trackedIdOf(stored) === id && (await keepTravelUpdates(id, 'delivery'))) return true;

  await forgetTrip();
  await storeTravelState({ rideId: '', ...parcel, startedAt: serverDate().toISOString(), pending: [] });
  try {
    await startTravelUpdates(id, 'delivery');
    return true;
  } catch {
    await forgetTrip();
    return false;
  }
}

/**
 * A driver is paid by the positions of a trip, and the app may have read wrongly that they have no ride. Fails until the
 * server holds the rest of the trip, or wants nothing more of it.
 */
async function letTripEnd(): Promise<void> {
  const isLeft = async () => isOfRide(await readTravelState());
  if ((await isLeft()) && ((await restoreTrip()) || (await isLeft()))) throw new Error('A trip is still under way.');
}

const isOfRide = (state: TravelTrackingState | null): boolean => Boolean(state?.rideId);

const isAccepted = async () => (await hasAcceptedDriverPrivacy()) && (await hasAcceptedDriverBackgroundLocation());
