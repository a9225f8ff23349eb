/*
 * Turns an order's status into the place its driver is travelling to. Only the three statuses in
 * which the driver is on the move give a target; pickup and return share one point and differ in
 * kind and default title.
 */
import { coordinatePair, type ProximityTarget, proximityTitle } from '@/rides/record/proximityTarget';
import type { DeliveryOrder } from './deliveryRecords';

/** The point that the driver is heading for, or null. */
export function deliveryProximityTarget(order: DeliveryOrder): ProximityTarget | null {
  switch (order.status) {
    case 'ACCEPTED':
      return atPickup('delivery-pickup', 'Sắp đến điểm lấy hàng', order);
    case 'RETURNING':
      return atPickup('delivery-return', 'Sắp đến điểm hoàn hàng', order);
    case 'PICKED_UP': {
      const dropoff = coordinatePair(order.dropoffLat, order.dropoffLng);
      const title = proximityTitle(order.dropoffAddress, 'Sắp đến điểm giao hàng');
      return dropoff && { kind: 'delivery-dropoff', ...dropoff, title };
    }
    // ARRIVED_PICKUP and ARRIVED_DROPOFF end here too: the driver is already there, so nothing is
    // left to approach.
    default:
      return null;
  }
}

function atPickup(kind: ProximityTarget['kind'], defaultTitle: string, order: DeliveryOrder): ProximityTarget | null {
  const pickup = coordinatePair(order.pickupLat, order.pickupLng);
  return pickup && { kind, ...pickup, title: proximityTitle(order.pickupAddress, defaultTitle) };
}
