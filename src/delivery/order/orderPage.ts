import type { DeliveryOrder } from '../model/deliveryRecords';

/** What the pages of both roles take of the order that their screen holds. */
export interface OrderPageProps {
  order: DeliveryOrder;
  /** Why it could not be read again; empty when it could. */
  error: string;
  /** Offers a newer copy. */
  setOrder(order: DeliveryOrder): void;
  refresh(): Promise<void>;
}
