import { useEffect } from 'react';
import type { UserRole } from '@/core/config/appVariant';
import { usePagedList } from '@/core/screen/usePagedList';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { openRunOrders } from '../model/deliveryStops';
import { deliveryService } from '../store/deliveryService';
import type { DeliveryState } from '../store/deliveryState';
import { useDeliveryStore } from '../store/deliveryStore';

/**
 * The parcels of the account that are over. The first page comes with a refresh of the store, which also tells whether there
 * are any. It comes again whenever a parcel has ended, and once the service turns out to be ready after all.
 */
export function useDeliveryHistory(role: UserRole, onReading: () => void) {
  const list = usePagedList<DeliveryOrder>({
    subject: `${role}-deliveries`,
    async readPage(cursor, { signal, isCurrent }) {
      onReading();
      if (!cursor) await useDeliveryStore.getState().refresh(role);
      if (!isCurrent() || !useDeliveryStore.getState().ready) return null;
      return deliveryService.history(cursor, signal);
    },
    failureText: 'Chưa tải được lịch sử giao hàng.',
  });
  const { readAgain, refresh } = list;
  useEffect(
    () =>
      useDeliveryStore.subscribe((state, before) => {
        if (countUnderWay(state) < countUnderWay(before)) void readAgain();
        else if (state.ready && !before.ready) void refresh(); // unless the list has just found that out itself
      }),
    [readAgain, refresh],
  );
  return list;
}

const countUnderWay = ({ run, active }: DeliveryState): number => (run ? openRunOrders(run).length : active ? 1 : 0);
