import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect } from 'react';
import type { RiderRoutes } from '@/core/screen/routes';
import type { Ride } from '@/rides/record/ride';

/**
 * Once the ride is completed, replaces its screen by the page that shows what it cost. If another screen is in front,
 * this waits until the rider returns.
 */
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
