import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { refreshUnreadCounts } from '@/notifications/unreadCounts';
import { useDriverStore } from '../dispatch/driverStore';
import type { HomeRecord } from './useDriverRecord';

/**
 * Brings the home up to date each time that the driver comes to it. `onSynced` is told of each end, whichever screen is
 * in front by then.
 */
export function useDashboardFocusSync({ refreshDriverProfile }: HomeRecord, onSynced: () => void): void {
  useFocusEffect(
    useCallback(() => {
      const isSameSession = captureApiAuthSession();

      const syncRides = async () => {
        const { restoreOpenRide, syncOffers } = useDriverStore.getState();
        await restoreOpenRide(); // what fails is tried again until the rides are known
        const hasReadOffers = useDriverStore.getState().isActiveRideRead;
        if (!hasReadOffers && isSameSession()) await syncOffers();
      };
      const sync = async () => {
        void refreshUnreadCounts();
        await Promise.all([refreshDriverProfile(), syncRides()]);
        if (isSameSession()) onSynced();
      };

      void sync();
    }, [refreshDriverProfile, onSynced]),
  );
}
