import type { DeliveryOrder, DeliveryRun } from '@/delivery/model/deliveryRecords';
import { currentDeliveryRunOrder } from '@/delivery/model/deliveryStops';
import { useDeliveryStore } from '@/delivery/store/deliveryStore';

/** The parcel that the user should see now, and the driver's run that it belongs to. */
export interface ParcelWork {
  order: DeliveryOrder | null;
  run: DeliveryRun | null;
}

/** Empty unless it is the parcel's turn: a passenger comes first. */
export function useParcelWork(isParcelNext: boolean): ParcelWork {
  const active = useDeliveryStore((state) => (isParcelNext ? state.active : null));
  const run = useDeliveryStore((state) => (isParcelNext ? state.run : null));
  return { order: currentDeliveryRunOrder(run) ?? active, run };
}
