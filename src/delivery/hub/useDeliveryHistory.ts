/*
 * Joins the paged history with the delivery store, which decides when the list is read: at first
 * once the service is ready, and again when a parcel is finished. While the store itself is
 * starting, the list reports that it is being read, so the page does not look empty too early.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect } from 'react';
import type { UserRole } from '@/core/config/appVariant';
import { usePagedList } from '@/core/screen/usePagedList';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { openRunOrders } from '../model/deliveryStops';
import { deliveryService } from '../store/deliveryService';
import type { DeliveryState } from '../store/deliveryState';
import { useDeliveryStore } from '../store/deliveryStore';
import type { HubAction } from './useHubAction';

/**
 * The closed orders of the account. They are not read until the store knows that the service is ready. The store is
 * refreshed each time the screen opens or is returned to.
 */
export function useDeliveryHistory(role: UserRole, { setError }: HubAction) {
  const isReady = useDeliveryStore((state) => state.ready);
  const isStarting = useDeliveryStore((state) => !state.loaded && state.refreshing);
  const list = usePagedList<DeliveryOrder>({
    subject: isReady ? `${role}-deliveries` : null,
    readPage: (cursor, { signal }) => deliveryService.history(cursor, signal),
    failureText: 'Chưa tải được lịch sử giao hàng.',
  });

  // Has to keep its identity between renders, because useFocusEffect runs again whenever its
  // callback changes.
  const refreshStore = useCallback(() => {
    setError('');
    void useDeliveryStore.getState().refresh(role);
  }, [role, setError]);
  useFocusEffect(refreshStore);

  const { readAgain } = list;
  useEffect(
    () =>
      useDeliveryStore.subscribe((state, before) => {
        // Only a fall matters: from 2 parcels to 1, one has closed and belongs in the history. A
        // newly accepted parcel changes nothing there.
        if (countUnderWay(state) < countUnderWay(before)) void readAgain();
      }),
    [readAgain],
  );
  return {
    ...list,
    reading: list.reading ?? (isStarting ? 'start' : null),
    refresh() {
      refreshStore();
      void list.refresh();
    },
  };
}

/**
 * A run counts by its open orders and hides `active`, so a parcel present in both is not counted
 * twice.
 */
const countUnderWay = ({ run, active }: DeliveryState): number => (run ? openRunOrders(run).length : active ? 1 : 0);
