import { useEffect } from 'react';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { openBookingScreen } from '@/rides/record/openBookingScreen';
import { isRiderPaymentReady } from '@/rides/record/rideStatus';
import { useRideStore } from '@/rides/store/rideStore';

/** Shows the total as soon as the rider can pay it, whatever screen is open, and only once for a ride. */
export function useRiderPaymentNavigation(): void {
  const account = useAuthStore(signedInAccount);

  useEffect(() => {
    if (account === null) return;
    let shownRideId: string | undefined;
    const look = () => {
      const rideId = useRideStore.getState().activeRide?.id;
      if (rideId !== shownRideId && openDuePayment()) shownRideId = rideId;
    };
    look();
    const stopFollowing = [useRideStore.subscribe(look), rootNavigationRef.addListener('state', look)];
    return () => {
      for (const stop of stopFollowing) stop();
    };
  }, [account]);
}

/**
 * False if nothing is due, or if the rider is reading about an earlier ride. In that case, the next change of the
 * screen tries again.
 */
function openDuePayment(): boolean {
  const ride = useRideStore.getState().activeRide;
  const riderId = useAuthStore.getState().profile?.id;
  if (!riderId || ride?.riderId !== riderId || !isRiderPaymentReady(ride)) return false;

  const route = rootNavigationRef.isReady() ? rootNavigationRef.getCurrentRoute() : undefined;
  if (!route || route.name === 'RiderHistory') return false;
  const { rideId, fromHistory } = (route.params ?? {}) as { rideId?: string; fromHistory?: boolean };
  if (route.name === 'RiderTripDetails' && (fromHistory || rideId !== ride.id)) return false;

  if (route.name !== 'RiderBooking') openBookingScreen();
  return true;
}
