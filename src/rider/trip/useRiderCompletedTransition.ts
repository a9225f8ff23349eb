import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect } from 'react';
import type { RiderRoutes } from '@/core/screen/routes';
import type { Ride } from '@/rides/record/ride';

/** What a ride has cost takes the place of its screen as soon as it is over, or the rider comes back to it. */
export function useRiderCompletedTransition(
  ride: Ride,
  focused: boolean,
  navigation: Pick<NativeStackNavigationProp<RiderRoutes>, 'replace'>,
): void {
  const completedRideId = focused && ride.status === 'COMPLETED' ? ride.id : null;
  useEffect(() => {
    if (completedRideId) navigation.replace('RiderArrivalPayment', { rideId: completedRideId });
  }, [completedRideId, navigation]);
}
