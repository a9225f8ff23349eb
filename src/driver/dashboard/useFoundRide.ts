import { type NavigationProp, useNavigation, useNavigationState } from '@react-navigation/native';
import { useEffect } from 'react';
import type { DriverRoutes } from '@/core/screen/routes';
import { showRideNotice, useRideNoticeStore } from '@/rides/live/rideNoticeStore';
import { useDriverStore } from '../dispatch/driverStore';

const FOUND = 'Bạn có chuyến đang chạy. Về trang chủ để xem.';
/** The page of a ride that has just ended leads home by itself. */
const STAYING_MS = 1_000;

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
    const key = `${rideId}:FOUND`;
    const { activeRide, consumeFoundRide } = useDriverStore.getState();
    const isShown =
      page.name === 'DriverRideRequest' && (page.params as DriverRoutes['DriverRideRequest']).rideId === rideId;
    const isAtHome = page.name === 'DriverDashboard';
    if (isShown || isAtHome) {
      consumeFoundRide();
      useRideNoticeStore.getState().hide(key);
    }
    if (isShown || activeRide?.id !== rideId) return;
    if (isAtHome) {
      navigation.navigate('DriverRideRequest', { rideId });
      return;
    }
    const notice = { key, variant: 'info', message: FOUND, duration: 30_000 } as const;
    const timer = setTimeout(showRideNotice, STAYING_MS, notice);
    return () => clearTimeout(timer);
  }, [navigation, page, rideId]);
}
