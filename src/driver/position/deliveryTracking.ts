import { failAfter, STORAGE_LIMIT_MS } from '@/core/api/resolveWithin';
import { serverNow } from '@/core/api/serverClock';
import { isDeliveryTestApp, isDriverApp } from '@/core/config/appVariant';
import { hasAcceptedDriverBackgroundLocation, hasAcceptedDriverPrivacy } from '@/core/session/driverPrivacyAcceptance';
import type { CarriedDelivery } from '@/delivery/model/deliveryStops';
import { forgetTrip } from './travelQueue';
import { readTravelState, storeTravelState, trackedIdOf } from './travelState';
import { keepUpWith, mayReadPositionInBackground } from './travelTracking';
import { setTracked, startTravelUpdates, stopTravelUpdates, travelUpdatesRunning } from './travelUpdates';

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
    await forgetTrip();
    return false;
  }
  if (!(await isAccepted()) || !(await mayReadPositionInBackground())) {
    await stopTravelUpdates();
    return false;
  }
  const stored = await readTravelState();
  if (stored && trackedIdOf(stored) === id && (await travelUpdatesRunning())) {
    setTracked(id);
    return true;
  }

  await forgetTrip();
  await storeTravelState({ rideId: '', ...parcel, startedAt: new Date(serverNow()).toISOString(), pending: [] });
  try {
    await startTravelUpdates(id, 'delivery');
    return true;
  } catch {
    await forgetTrip();
    return false;
  }
}

const isAccepted = async () =>
  (await failAfter(STORAGE_LIMIT_MS, hasAcceptedDriverPrivacy())) &&
  (await failAfter(STORAGE_LIMIT_MS, hasAcceptedDriverBackgroundLocation()));
