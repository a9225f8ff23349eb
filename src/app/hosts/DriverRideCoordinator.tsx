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
  const hasNoPassenger = useHasNoPassenger(isDriver, ride);
  const parcel = useParcelWork(hasNoPassenger);
  useRideActivity('driver', ride, parcel);
  useProximityReminder(isDriver, ride, parcel.order);
  useTravelTracking(isDriver, ride, parcel, hasNoPassenger);
  useEffect(provideCarriedDelivery, []);
  return (
    <>
      <TripAudioCoordinator rides={isDriver ? [ride, nextRide] : []} />
      <DriverRideScreenAwake authenticated={authenticated} driverId={isDriver ? driverId : undefined} />
    </>
  );
}

/**
 * Whether the driver has no passenger, so that parcels can be shown. False until the driver's ride has been read. After
 * that, a failed read does not change the answer.
 */
function useHasNoPassenger(isDriver: boolean, ride: Ride | null): boolean {
  const isRead = useDriverStore((state) => state.isActiveRideRead);
  const [hadNoPassenger, setHadNoPassenger] = useState(false);
  const hasNoPassenger = isDriver && (ride ? !isDriverActiveStatus(ride.status) : isRead || hadNoPassenger);
  if (hasNoPassenger !== hadNoPassenger) setHadNoPassenger(hasNoPassenger);
  return hasNoPassenger;
}

/** Provides the hook `carriedDelivery`. Parcels are loaded after the first screen, so earlier callers get no answer. */
const provideCarriedDelivery = () =>
  fillHooks({
    carriedDelivery() {
      const { active, run } = useDeliveryStore.getState();
      return carriedDelivery(active, run);
    },
  });

/** A reminder that the last run of the app has set stays until the driver's ride and parcels are known. */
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

/**
 * Records the route of the ride or parcel. A recording of the last run goes on until its ride is known to have ended.
 */
function useTravelTracking(isDriver: boolean, ride: Ride | null, { order, run }: ParcelWork, hasNoPassenger: boolean) {
  const { id, status, startedAt } = ride ?? {};
  const isUnderWay = !run || run.status === 'ACTIVE';
  const { deliveryRunId, deliveryId } = (isUnderWay && carriedDelivery(order, run)) || {};
  const hasNoParcel = useAreParcelsRead() && hasNoPassenger && !deliveryRunId && !deliveryId;
  useEffect(() => {
    const follow = () => {
      const parcel = deliveryRunId ? { deliveryRunId } : deliveryId ? { deliveryId } : null;
      // This also ends a recording by the last run of the app.
      if (parcel || hasNoParcel) void syncDeliveryTravelTracking(parcel);
      if (!parcel) void syncRideTravelTracking(id && status ? { id, status, startedAt } : null, isDriver && !id);
    };
    follow();
    return onReturnToApp(follow);
  }, [isDriver, id, status, startedAt, deliveryRunId, deliveryId, hasNoParcel]);
}
