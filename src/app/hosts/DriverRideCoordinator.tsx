import { useEffect } from 'react';
import type { UserRole } from '@/core/config/appVariant';
import { onReturnToApp } from '@/core/screen/onReturnToApp';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { syncRideTravelTracking } from '@/driver/position/travelTracking';
import { DriverRideScreenAwake } from '@/driver-ride/safety/DriverRideScreenAwake';
import { syncRideProximityReminder } from '@/driver-ride/safety/proximityReminder';
import { TripAudioCoordinator } from '@/driver-ride/safety/TripAudioCoordinator';
import type { Ride } from '@/rides/record/ride';
import { useRideActivity } from './useRideActivity';

export function DriverRideCoordinator({ authenticated, role }: { authenticated: boolean; role: UserRole }) {
  const activeRide = useDriverStore((state) => state.activeRide);
  const nextRide = useDriverStore((state) => state.heldRelayRide);
  const driverId = useAuthStore((state) => state.profile?.id);
  const isDriver = authenticated && role === 'driver';
  const ride = isDriver ? activeRide : null;
  useRideActivity('driver', ride);
  useProximityReminder(isDriver, ride);
  useTravelTracking(isDriver, ride);
  return (
    <>
      <TripAudioCoordinator rides={isDriver ? [ride, nextRide] : []} />
      <DriverRideScreenAwake authenticated={authenticated} driverId={isDriver ? driverId : undefined} />
    </>
  );
}

/** The reminder that the last run of the app has set stays until the driver's ride is known. */
function useProximityReminder(isDriver: boolean, ride: Ride | null) {
  const isRead = useDriverStore((state) => state.isActiveRideRead);
  const isKnown = !isDriver || ride !== null || isRead;
  useEffect(() => {
    if (!isKnown) return;
    const follow = () => void syncRideProximityReminder(ride);
    follow();
    return onReturnToApp(follow);
  }, [isKnown, ride]);
}

/** A driver without a ride may have one that the app has not read yet, and whose recording goes on. */
function useTravelTracking(isDriver: boolean, ride: Ride | null) {
  const { id, status, startedAt } = ride ?? {};
  useEffect(() => {
    const follow = () => void syncRideTravelTracking(id && status ? { id, status, startedAt } : null, isDriver && !id);
    follow();
    return onReturnToApp(follow);
  }, [isDriver, id, status, startedAt]);
}
