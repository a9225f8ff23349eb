import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useCallback } from 'react';
import type { DriverRoutes } from '@/core/screen/routes';
import type { Ride } from '@/rides/record/ride';
import { driverHistoryTarget } from './driverHistoryTarget';
import { RideHistoryList } from './RideHistoryList';

/** The driver's history: their rides, and the offers that they got. */
export function DriverHistoryScreen() {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const open = useCallback(
    (ride: Ride) => {
      const target = driverHistoryTarget(ride);
      if (target.name === 'DriverRideRequest') navigation.navigate(target.name, target.params);
      else navigation.navigate(target.name, target.params);
    },
    [navigation],
  );
  return <RideHistoryList onRidePress={open} />;
}
