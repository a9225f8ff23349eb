import type { NavigationProp } from '@react-navigation/native';
import { useEffect, useRef } from 'react';
import type { RiderRoutes } from '@/core/screen/routes';
import type { Ride } from '@/rides/record/ride';

/** Leads from the screen of a ride to its payment as soon as it is over, and again whenever the rider comes back. */
export function useRiderCompletedTransition(
  ride: Pick<Ride, 'id' | 'status'> | null,
  focused: boolean,
  navigation: Pick<NavigationProp<RiderRoutes>, 'navigate'>,
): void {
  const openedRideId = useRef<string>(undefined);
  const completedRideId = ride?.status === 'COMPLETED' ? ride.id : undefined;

  useEffect(() => {
    if (!focused) openedRideId.current = undefined;
    else if (completedRideId && completedRideId !== openedRideId.current) {
      openedRideId.current = completedRideId;
      navigation.navigate('RiderArrivalPayment', { rideId: completedRideId });
    }
  }, [completedRideId, focused, navigation]);
}
