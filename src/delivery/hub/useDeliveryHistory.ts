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
 * are any, and again whenever a parcel has ended.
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
  const { readAgain } = list;
  useEffect(
    () =>
      useDeliveryStore.subscribe((state, before) => {
        if (countUnderWay(state) < countUnderWay(before)) void readAgain();
      }),
    [readAgain],
  );
  return list;
}

const countUnderWay = ({ run, active }: DeliveryState): number => (run ? openRunOrders(run).length : active ? 1 : 0);
