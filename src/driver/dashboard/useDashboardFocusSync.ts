import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { DriverRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { refreshUnreadCounts } from '@/notifications/unreadCounts';
import { isDriverActiveStatus } from '@/rides/record/rideStatus';
import { useDriverStore } from '../dispatch/driverStore';
import type { HomeRecord } from './useDriverRecord';

/**
 * Brings the home up to date each time that the driver comes to it. An open ride that it finds the first time opens by
 * itself. `onSynced` is told of each end, whichever screen is in front by then.
 */
export function useDashboardFocusSync(record: HomeRecord, onSynced: () => void): void {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const token = useAuthStore((state) => state.token);
  const hasLookedForRide = useRef(false);
  const hasFailed = useRef(false);
  const [connections, setConnections] = useState(0);
  const { refreshDriverProfile, onRead } = record;

  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: what failed without a connection is done again with one
    useCallback(() => {
      let hasLeft = false;
      const isSameSession = () => useAuthStore.getState().token === token;

      const syncRides = async () => {
        const ride = await useDriverStore.getState().restoreOpenRide();
        hasFailed.current = !useDriverStore.getState().isActiveRideRead;
        if (hasLeft || !isSameSession()) return;
        if (!hasLookedForRide.current && !hasFailed.current) {
          hasLookedForRide.current = true;
          const openRide = takeHeldRide() ?? ride;
          if (openRide) return navigation.navigate('DriverRideRequest', { rideId: openRide.id });
        }
        if (hasFailed.current) await useDriverStore.getState().syncOffers(); // else it has read the offers, too
      };
      const sync = async () => {
        void refreshUnreadCounts();
        await Promise.all([refreshDriverProfile(), syncRides()]);
        if (isSameSession()) onSynced();
      };

      void sync();
      return () => {
        hasLeft = true;
      };
    }, [token, connections, navigation, refreshDriverProfile, onSynced]),
  );

  useEffect(
    () =>
      onRead(() => {
        if (hasFailed.current) setConnections((before) => before + 1);
        hasFailed.current = false;
      }),
    [onRead],
  );
}

/** The next ride becomes the running one when the ride before it has ended unseen. */
function takeHeldRide() {
  const { activeRide, heldRelayRide, releaseHeldRelayRide, setActiveRide } = useDriverStore.getState();
  if (activeRide || !isDriverActiveStatus(heldRelayRide?.status)) return null;
  const ride = releaseHeldRelayRide();
  setActiveRide(ride);
  return ride;
}
