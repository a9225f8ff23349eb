import type { UserRole } from '@/core/config/appVariant';
import { usePagedList } from '@/core/screen/usePagedList';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryService } from '../store/deliveryService';
import { useDeliveryStore } from '../store/deliveryStore';

/** The parcels of the account. Its first page comes with a refresh of the store, which also tells whether there is one. */
export function useDeliveryHistory(role: UserRole, onReading: () => void) {
  return usePagedList<DeliveryOrder>({
    subject: `${role}-deliveries`,
    async readPage(cursor, { signal, isCurrent }) {
      onReading();
      if (!cursor) await useDeliveryStore.getState().refresh(role);
      if (!isCurrent() || !useDeliveryStore.getState().ready) return null;
      return deliveryService.history(cursor, signal);
    },
    failureText: 'Chưa tải được lịch sử giao hàng.',
  });
}
