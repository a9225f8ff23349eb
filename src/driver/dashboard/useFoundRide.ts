import { type NavigationProp, useNavigation, useNavigationState } from '@react-navigation/native';
import { useEffect } from 'react';
import type { DriverRoutes } from '@/core/screen/routes';
import { showRideNotice } from '@/rides/live/rideNoticeStore';
import { useDriverStore } from '../dispatch/driverStore';

const FOUND = 'Bạn có chuyến đang chạy. Về trang chủ để xem.';

/**
 * Opens a ride that the service has given to the driver unseen, once the home is in front: a rider waits for them. On
 * another page the driver reads that there is one.
 */
export function useFoundRide(): void {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const page = useNavigationState(({ routes, index }) => routes[index]);
  const rideId = useDriverStore(({ foundRideId }) => foundRideId);

  useEffect(() => {
    if (!rideId) return;
    const { activeRide, consumeFoundRide } = useDriverStore.getState();
    const isShown =
      page.name === 'DriverRideRequest' && (page.params as DriverRoutes['DriverRideRequest']).rideId === rideId;
    const isAtHome = page.name === 'DriverDashboard';
    if (isShown || isAtHome) consumeFoundRide();
    if (isShown || activeRide?.id !== rideId) return;
    if (isAtHome) navigation.navigate('DriverRideRequest', { rideId });
    else showRideNotice({ key: `${rideId}:FOUND`, variant: 'info', message: FOUND });
  }, [navigation, page, rideId]);
}
