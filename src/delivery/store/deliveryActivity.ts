/*
 * Turns an open parcel into the snapshot that the phone shows outside the app. The order supplies
 * the title, detail and progress, while a driver's run changes only the id and the subtitle. It
 * keeps no state, so the caller passes the present order and run each time.
 */
import type { UserRole } from '@/core/config/appVariant';
import type { ActiveRideActivitySnapshot } from '@/rides/live/rideActivitySnapshot';
import { deliveryDeadlineSummary } from '../model/deliveryDeadlines';
import type { DeliveryOrder, DeliveryRun } from '../model/deliveryRecords';
import { DELIVERY_STATUS, deliveryIsOpen, deliveryLevelLabel } from '../model/deliveryStatus';
import { openRunOrders } from '../model/deliveryStops';

/** What the phone shows of a parcel, or of a driver's run, outside the app. Null if none is under way. */
export function buildDeliveryActivity(
  order: DeliveryOrder | null,
  role: UserRole,
  run: DeliveryRun | null,
): ActiveRideActivitySnapshot | null {
  const status = order && DELIVERY_STATUS[order.status];
  // Covers a missing order and a status that the table lacks, since both leave `status` falsy. For
  // a driver, an order still being searched for counts as nothing under way.
  if (!status || !deliveryIsOpen(order.status) || (role === 'driver' && order.status === 'SEARCHING')) return null;

  // A rider's snapshot ignores any run passed in, so its id stays `delivery:` plus the order's id.
  const ownRun = role === 'driver' ? run : null;
  const level = deliveryLevelLabel(order.serviceLevel);
  return {
    activityId: ownRun ? `delivery-run:${ownRun.id}` : `delivery:${order.id}`,
    role,
    status: `PARCEL_${order.status}`,
    title: status.label,
    subtitle: ownRun ? `${level} · ${openRunOrders(ownRun).length} đơn đang giao` : level,
    detail: deliveryDeadlineSummary(order),
    progress: status.progress,
    progressMax: 5,
    vehicleKind: 'bike',
  };
}
