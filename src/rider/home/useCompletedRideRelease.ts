import { useEffect } from 'react';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { useRideStore } from '@/rides/store/rideStore';

/** They see to a completed ride themselves. */
const SCREENS_OF_COMPLETED_RIDE = ['RiderBooking', 'RiderArrivalPayment', 'RiderHome'];

/** A ride that ends while the rider reads something else, such as the chat, must not keep the app from their next one. */
export function useCompletedRideRelease(): void {
  useEffect(() => {
    const look = () => {
      const { activeRide, releaseCompletedRide } = useRideStore.getState();
      if (activeRide?.status !== 'COMPLETED' || !rootNavigationRef.isReady()) return;
      const route = rootNavigationRef.getCurrentRoute()?.name;
      if (route && !SCREENS_OF_COMPLETED_RIDE.includes(route)) releaseCompletedRide(activeRide.id);
    };
    look();
    const stopFollowing = [useRideStore.subscribe(look), rootNavigationRef.addListener('state', look)];
    return () => {
      for (const stop of stopFollowing) stop();
    };
  }, []);
}
