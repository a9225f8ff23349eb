import type { DeliveryOrder, DeliveryRun } from '@/delivery/model/deliveryRecords';
import { currentDeliveryRunOrder } from '@/delivery/model/deliveryStops';
import { useDeliveryStore } from '@/delivery/store/deliveryStore';

/** The parcel whose turn it is, and the driver's run that it belongs to. */
export interface ParcelWork {
  order: DeliveryOrder | null;
  run: DeliveryRun | null;
}

/** None while something else comes first. */
export function useParcelWork(comesFirst: boolean): ParcelWork {
  const active = useDeliveryStore((state) => (comesFirst ? state.active : null));
  const run = useDeliveryStore((state) => (comesFirst ? state.run : null));
  return { order: currentDeliveryRunOrder(run) ?? active, run };
}
