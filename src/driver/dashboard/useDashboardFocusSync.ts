import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useAuthStore } from '@/core/session/authStore';
import { refreshUnreadCounts } from '@/notifications/unreadCounts';
import { useDriverStore } from '../dispatch/driverStore';
import type { HomeRecord } from './useDriverRecord';

/**
 * Brings the home up to date each time that the driver comes to it. `onSynced` is told of each end, whichever screen is
 * in front by then.
 */
export function useDashboardFocusSync(record: HomeRecord, onSynced: () => void): void {
  const token = useAuthStore((state) => state.token);
  const hasFailed = useRef(false);
  const [connections, setConnections] = useState(0);
  const { refreshDriverProfile, onRead } = record;

  useFocusEffect(
    // biome-ignore lint/correctness/useExhaustiveDependencies: what failed without a connection is done again with one
    useCallback(() => {
      const isSameSession = () => useAuthStore.getState().token === token;

      const syncRides = async () => {
        const { restoreOpenRide, syncOffers } = useDriverStore.getState();
        await restoreOpenRide();
        hasFailed.current = !useDriverStore.getState().isActiveRideRead;
        if (hasFailed.current && isSameSession()) await syncOffers(); // else it has read the offers, too
      };
      const sync = async () => {
        void refreshUnreadCounts();
        await Promise.all([refreshDriverProfile(), syncRides()]);
        if (isSameSession()) onSynced();
      };

      void sync();
    }, [token, connections, refreshDriverProfile, onSynced]),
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
