import type { NavigationProp } from '@react-navigation/native';
import { useEffect, useRef } from 'react';
import type { RiderRoutes } from '@/core/screen/routes';
import type { Ride } from '@/rides/record/ride';
import { isRiderPaymentReady } from '@/rides/record/rideStatus';

/**
 * Leads from the screen of a ride to its payment as soon as it is over, and again whenever the rider comes back. Of a ride
 * that ended while they were elsewhere they see what it cost before they see the next one, unless that is to be paid now.
 */
export function useRiderCompletedTransition(
  ride: Pick<Ride, 'id' | 'status' | 'paymentSummaryReadyAt'> | null,
  focused: boolean,
  navigation: Pick<NavigationProp<RiderRoutes>, 'navigate'>,
): void {
  const openedRideId = useRef<string>(undefined);
  const missedRideId = useRef<string>(undefined);
  const completedRideId = ride?.status === 'COMPLETED' ? ride.id : undefined;
  const isPaymentDue = isRiderPaymentReady(ride);

  useEffect(() => {
    if (!focused) {
      if (completedRideId && completedRideId !== openedRideId.current) missedRideId.current = completedRideId;
      openedRideId.current = undefined;
      return;
    }
    const rideId = completedRideId ?? (isPaymentDue ? undefined : missedRideId.current);
    missedRideId.current = undefined;
    if (!rideId || rideId === openedRideId.current) return;
    openedRideId.current = rideId;
    navigation.navigate('RiderArrivalPayment', { rideId });
  }, [completedRideId, isPaymentDue, focused, navigation]);
}
