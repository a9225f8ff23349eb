import { useEffect, useState } from 'react';
import { isDeliveryTestApp, type UserRole } from '@/core/config/appVariant';
import { fillHooks } from '@/core/hooks';
import { onReturnToApp } from '@/core/screen/onReturnToApp';
import { useAuthStore } from '@/core/session/authStore';
import type { DeliveryOrder } from '@/delivery/model/deliveryRecords';
import { carriedDelivery } from '@/delivery/model/deliveryStops';
import { useDeliveryStore } from '@/delivery/store/deliveryStore';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { syncDeliveryTravelTracking } from '@/driver/position/deliveryTracking';
import { syncRideTravelTracking } from '@/driver/position/travelTracking';
import { DriverRideScreenAwake } from '@/driver-ride/safety/DriverRideScreenAwake';
import { syncDeliveryProximityReminder, syncRideProximityReminder } from '@/driver-ride/safety/proximityReminder';
import { TripAudioCoordinator } from '@/driver-ride/safety/TripAudioCoordinator';
import type { Ride } from '@/rides/record/ride';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { type ParcelWork, useParcelWork } from './parcelWork';
import { useRideActivity } from './useRideActivity';

export function DriverRideCoordinator({ authenticated, role }: { authenticated: boolean; role: UserRole }) {
  const activeRide = useDriverStore((state) => state.activeRide);
  const nextRide = useDriverStore((state) => state.heldRelayRide);
  const driverId = useAuthStore((state) => state.profile?.id);
  const isDriver = authenticated && role === 'driver';
  const ride = isDriver ? activeRide : null;
  const isFree = useIsFree(isDriver, ride);
  const parcel = useParcelWork(isFree);
  useRideActivity('driver', ride, parcel);
  useProximityReminder(isDriver, ride, parcel.order);
  useTravelTracking(isDriver, ride, parcel, isFree);
  useEffect(answerForParcels, []);
  return (
    <>
      <TripAudioCoordinator rides={isDriver ? [ride, nextRide] : []} />
      <DriverRideScreenAwake authenticated={authenticated} driverId={isDriver ? driverId : undefined} />
    </>
  );
}

/**
 * A passenger comes before a parcel. Until the app has read the driver's ride, there may be one; once it knows that there
 * is none, a later reading that fails changes nothing.
 */
function useIsFree(isDriver: boolean, ride: Ride | null): boolean {
  const isRead = useDriverStore((state) => state.isActiveRideRead);
  const [wasFree, setWasFree] = useState(false);
  const isFree = isDriver && (ride ? !isDriverActiveStatus(ride.status) : isRead || wasFree);
  if (isFree !== wasFree) setWasFree(isFree);
  return isFree;
}

/** Parcels are loaded after the first screen, so that those who ask for them at the start get no answer yet. */
const answerForParcels = () =>
  fillHooks({
    carriedDelivery() {
      const { active, run } = useDeliveryStore.getState();
      return carriedDelivery(active, run);
    },
  });

/** The reminder that the last run of the app has set stays until the driver's work is known. */
function useProximityReminder(isDriver: boolean, ride: Ride | null, parcel: DeliveryOrder | null) {
  const isRideRead = useDriverStore((state) => state.isActiveRideRead);
  const areParcelsRead = useAreParcelsRead();
  const isKnown = !isDriver || ride !== null || parcel !== null || (isRideRead && areParcelsRead);
  useEffect(() => {
    if (!isKnown) return;
    const follow = () => void (parcel ? syncDeliveryProximityReminder(parcel) : syncRideProximityReminder(ride));
    follow();
    return onReturnToApp(follow);
  }, [isKnown, ride, parcel]);
}

const useAreParcelsRead = () => useDeliveryStore((state) => state.loaded) || !isDeliveryTestApp();

/** A driver without a ride may have one that the app has not read yet, and whose recording goes on. */
function useTravelTracking(isDriver: boolean, ride: Ride | null, { order, run }: ParcelWork, isFree: boolean) {
  const { id, status, startedAt } = ride ?? {};
  const isUnderWay = !run || run.status === 'ACTIVE';
  const { deliveryRunId, deliveryId } = (isUnderWay && carriedDelivery(order, run)) || {};
  const hasNoParcel = useAreParcelsRead() && isFree && !deliveryRunId && !deliveryId;
  useEffect(() => {
    const follow = () => {
      const parcel = deliveryRunId ? { deliveryRunId } : deliveryId ? { deliveryId } : null;
      if (parcel || hasNoParcel) void syncDeliveryTravelTracking(parcel); // also of the last run of the app
      if (!parcel) void syncRideTravelTracking(id && status ? { id, status, startedAt } : null, isDriver && !id);
    };
    follow();
    return onReturnToApp(follow);
  }, [isDriver, id, status, startedAt, deliveryRunId, deliveryId, hasNoParcel]);
}
