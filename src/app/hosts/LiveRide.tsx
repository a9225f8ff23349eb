import { useEffect } from 'react';
import { showBookedRides } from '@/rider/booking/showBookedRides';
import { useRiderPaymentNavigation } from '@/rider/home/useRiderPaymentNavigation';
import { useRideStore } from '@/rides/store/rideStore';
import { useRideStatusRecovery } from '@/rides/store/useRideStatusRecovery';

/** Keeps the rider's ride up to date while they are signed in. It draws nothing, so a change redraws no screen. */
export function LiveRide() {
  const { subscribeRealtime, unsubscribeRealtime, restoreOpenRide, refreshActive } = useRideStore.getState();
  const rideId = useRideStore((state) => state.activeRide?.id);
  const status = useRideStore((state) => state.activeRide?.status);
  useRideStatusRecovery(rideId, status, true, refreshActive);
  useEffect(showBookedRides, []);
  useRiderPaymentNavigation();

  useEffect(() => {
    subscribeRealtime();
    void restoreOpenRide();
    return unsubscribeRealtime;
  }, [subscribeRealtime, unsubscribeRealtime, restoreOpenRide]);
  return null;
}
