import type { DeliveryOrder } from '../model/deliveryRecords';

/** The props of an order's page, for riders and drivers. */
export interface OrderPageProps {
  order: DeliveryOrder;
  /** Why the order could not be read again. Empty if it could. */
  error: string;
  /** Gives the screen another copy of the order. An older one is ignored. */
  setOrder(order: DeliveryOrder): void;
  refresh(): Promise<void>;
}
