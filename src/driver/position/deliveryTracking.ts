import { serverDate } from '@/core/api/serverClock';
import { isDeliveryTestApp, isDriverApp } from '@/core/config/appVariant';
import { hasAcceptedDriverBackgroundLocation, hasAcceptedDriverPrivacy } from '@/core/session/driverPrivacyAcceptance';
import type { CarriedDelivery } from '@/delivery/model/deliveryStops';
import { forgetTrip } from './travelQueue';
import { readTravelState, storeTravelState, type TravelTrackingState, trackedIdOf } from './travelState';
import { followWork, mayReadPositionInBackground, restoreTrip } from './travelTracking';
import { keepTravelUpdates, startTravelUpdates, stopTravelUpdates } from './travelUpdates';

/**
 * Makes the phone report the driver's position, whichever app is in front, while they carry parcels and no rider is on
 * board. Returns whether it does; never fails.
 */
export function syncDeliveryTravelTracking(parcel: CarriedDelivery | null): Promise<boolean> {
  if (!isDriverApp() || !isDeliveryTestApp()) return Promise.resolve(false);
  return followWork(`delivery:${parcel?.deliveryRunId ?? parcel?.deliveryId}`, () => follow(parcel));
}

async function follow(parcel: CarriedDelivery | null): Promise<boolean> {
  const id = parcel?.deliveryRunId ?? parcel?.deliveryId;
  if (!id) {
    const stored = await readTravelState();
    if (stored && !isOfRide(stored)) await forgetTrip();
    return false;
  }
  await requireTripSent();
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
 * Drivers are paid by the positions of a trip, and the app may wrongly believe that they have no ride. So this fails until
 * the server has all positions of the stored trip, or wants no more of them.
 */
async function requireTripSent(): Promise<void> {
  const isLeft = async () => isOfRide(await readTravelState());
  if ((await isLeft()) && ((await restoreTrip()) || (await isLeft()))) throw new Error('A trip is still under way.');
}

const isOfRide = (state: TravelTrackingState | null): boolean => Boolean(state?.rideId);

const isAccepted = async () => (await hasAcceptedDriverPrivacy()) && (await hasAcceptedDriverBackgroundLocation());
