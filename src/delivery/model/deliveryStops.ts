import type { DeliveryOrder, DeliveryRun, DeliveryStopKind } from './deliveryRecords';
import { deliveryIsOpen } from './deliveryStatus';

const STOP_LABELS: Readonly<Record<DeliveryStopKind, string>> = {
  PICKUP: 'Lấy hàng',
  DROPOFF: 'Giao hàng',
  RETURN: 'Hoàn hàng',
};

/** A newer server may send other kinds. */
export const deliveryStopLabel = (kind: DeliveryStopKind): string => STOP_LABELS[kind] ?? 'Điểm giao nhận';

/** What the driver needs to know at a stop. */
export interface DeliveryStopInfo {
  title: string;
  address: string;
  name: string;
  phone: string;
  lat: number;
  lng: number;
  callLabel: string;
  code: string;
  parcel: string;
}

/** The short code by which users name a parcel ("1A2B3C4D"). */
export const deliveryCode = (orderId: string): string => orderId.slice(0, 8).toUpperCase();

export function deliveryStopInfo(order: DeliveryOrder, kind: DeliveryStopKind): DeliveryStopInfo {
  const parcel = { code: deliveryCode(order.id), parcel: `${order.description} · ${order.weightKg} kg` };
  if (kind === 'DROPOFF') {
    return {
      title: 'Điểm giao hàng',
      address: order.dropoffAddress,
      name: order.recipientName,
      phone: order.recipientPhone,
      lat: order.dropoffLat,
      lng: order.dropoffLng,
      callLabel: 'Gọi người nhận',
      ...parcel,
    };
  }
  return {
    title: kind === 'RETURN' ? 'Hoàn về người gửi' : 'Điểm lấy hàng',
    address: order.pickupAddress,
    name: order.senderName,
    phone: order.senderPhone,
    lat: order.pickupLat,
    lng: order.pickupLng,
    callLabel: 'Gọi người gửi',
    ...parcel,
  };
}

/** The order of the run's current stop. Null if that order is closed. */
export function currentDeliveryRunOrder(run: DeliveryRun | null): DeliveryOrder | null {
  const order = run?.orders.find(({ id }) => id === run.currentStop?.orderId);
  return order && deliveryIsOpen(order.status) ? order : null;
}

/** The parcels of the run that are under way. */
export const openRunOrders = (run: DeliveryRun | null): DeliveryOrder[] =>
  run?.orders.filter(({ status }) => deliveryIsOpen(status)) ?? [];

/** Whether a parcel is under way: the active order, or one of the run. */
const hasOpenDelivery = (active: DeliveryOrder | null, run: DeliveryRun | null): boolean =>
  [active, ...(run?.orders ?? [])].some((order) => order !== null && deliveryIsOpen(order.status));

/** What a driver's positions are reported for: their run, or the only parcel of a driver without a run. */
export interface CarriedDelivery {
  deliveryRunId?: string;
  deliveryId?: string;
}

export function carriedDelivery(active: DeliveryOrder | null, run: DeliveryRun | null): CarriedDelivery | null {
  if (!hasOpenDelivery(active, run)) return null;
  if (run) return { deliveryRunId: run.id };
  return active && active.status !== 'SEARCHING' ? { deliveryId: active.id } : null;
}
