import { useEffect } from 'react';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { openBookingScreen } from '@/rides/record/openBookingScreen';
import { isRiderPaymentReady } from '@/rides/record/rideStatus';
import { useRideStore } from '@/rides/store/rideStore';

/** Leads a rider whose ride waits for its payment to the total: once in a session, from wherever they are. */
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

/** False when nothing is due, or the rider is reading about an earlier ride: the next screen is another chance. */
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
