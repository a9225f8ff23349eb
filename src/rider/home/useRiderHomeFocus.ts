import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback, useRef, useState } from 'react';
import type { RiderRoutes } from '@/core/screen/routes';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { refreshUnreadCounts } from '@/notifications/unreadCounts';
import { isOpenRideStatus } from '@/rides/record/rideStatus';
import { useRideStore } from '@/rides/store/rideStore';

/**
 * Each time the rider comes to the home, refreshes the unread counts and looks for their ride. The first ride that is
 * found opens by itself, unless the app knew it already. Later ones do not, so that the rider can go back to the home.
 * Answers whether a ride has been looked for since the sign-in.
 */
export function useRiderHomeFocus(): boolean {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  const account = useAuthStore(signedInAccount);
  const [lookedFor, setLookedFor] = useState<string | null>(null);
  const hasFoundRide = useRef(false);

  useFocusEffect(
    useCallback(() => {
      let isOver = false;

      const lookForRide = async () => {
        const { activeRide, restoreOpenRide } = useRideStore.getState();
        const ride = await restoreOpenRide({ isOffScreen: true });
        if (isOver) return;
        if (ride && !hasFoundRide.current) {
          hasFoundRide.current = true;
          if (!isOpenRideStatus(activeRide?.status)) navigation.navigate('RiderBooking');
        }
        setLookedFor(account);
      };

      void refreshUnreadCounts();
      void lookForRide();
      return () => {
        isOver = true;
      };
    }, [navigation, account]),
  );
  return lookedFor === account;
}

/** Removes a completed ride from the store when the rider returns to the home. */
export function useCompletedRideCleanUp(): void {
  const completedId = useRideStore(({ activeRide }) => (activeRide?.status === 'COMPLETED' ? activeRide.id : null));
  useFocusEffect(
    useCallback(() => {
      if (completedId) useRideStore.getState().releaseCompletedRide(completedId);
    }, [completedId]),
  );
}
