import { type NavigationProp, useIsFocused, useNavigation } from '@react-navigation/native';
import { useEffect } from 'react';
import type { DriverRoutes } from '@/core/screen/routes';
import { useDriverStore } from '../dispatch/driverStore';

/**
 * Opens a ride that the service has given to the driver unseen, once the home is in front: a rider waits for them.
 */
export function useFoundRide(): void {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const isFocused = useIsFocused();
  const rideId = useDriverStore(({ foundRideId }) => foundRideId);

  useEffect(() => {
    if (!rideId) return;
    const { activeRide, consumeFoundRide } = useDriverStore.getState();
    const { routes, index } = navigation.getState();
    const { name, params } = routes[index];
    const isShown = name === 'DriverRideRequest' && (params as DriverRoutes['DriverRideRequest']).rideId === rideId;
    if (!isFocused && !isShown) return;
    consumeFoundRide();
    if (!isShown && activeRide?.id === rideId) navigation.navigate('DriverRideRequest', { rideId });
  }, [navigation, isFocused, rideId]);
}
