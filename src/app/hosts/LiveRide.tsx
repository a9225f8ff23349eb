import { useEffect } from 'react';
import { useRiderPaymentNavigation } from '@/rider/home/useRiderPaymentNavigation';
import { openBookingScreen } from '@/rides/record/openBookingScreen';
import { isOpenRideStatus } from '@/rides/record/rideStatus';
import { useRideStore } from '@/rides/store/rideStore';
import { useRideStatusRecovery } from '@/rides/store/useRideStatusRecovery';

/** Keeps the rider's ride current while somebody is signed in. Draws nothing, so that no screen follows its changes. */
export function LiveRide() {
  const { subscribeRealtime, unsubscribeRealtime, restoreOpenRide, refreshActive } = useRideStore.getState();
  const rideId = useRideStore((state) => state.activeRide?.id);
  const status = useRideStore((state) => state.activeRide?.status);
  useRideStatusRecovery(rideId, status, true, refreshActive);
  useBookedRideOnScreen();
  useRiderPaymentNavigation();

  useEffect(() => {
    subscribeRealtime();
    void restoreOpenRide();
    return unsubscribeRealtime;
  }, [subscribeRealtime, unsubscribeRealtime, restoreOpenRide]);
  return null;
}

/** The rider pressed, and may have left before the answer came: their ride is shown wherever they are. */
function useBookedRideOnScreen() {
  const bookedRideId = useRideStore((state) => state.bookedRideId);
  useEffect(() => {
    const { activeRide } = useRideStore.getState();
    if (bookedRideId && isOpenRideStatus(activeRide?.status)) openBookingScreen({ draftBooking: false });
  }, [bookedRideId]);
}
