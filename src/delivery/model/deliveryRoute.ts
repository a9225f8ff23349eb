import type { LatLng } from '@/core/geo/geoMath';
import type { DeliveryOrder } from './deliveryRecords';
import { deliveryPointForStatus } from './deliveryStatus';

/** The route on the map. When its phase changes, the map brings the whole route into view again. */
interface DeliveryRoute {
  phase: 'to-pickup' | 'to-dropoff' | 'plan' | 'return-plan';
  origin: LatLng;
  destination: LatLng;
}

/** The route from the driver to their next point. Without the driver's position, the route of the parcel. */
export function deliveryRoute(order: DeliveryOrder, driver: LatLng | null): DeliveryRoute {
  const { status } = order;
  const { pickup, dropoff } = deliveryPoints(order);
  const next = deliveryPointForStatus(status);
  if (driver) {
    const isBoundForPickup = next === 'PICKUP' || next === 'RETURN';
    return isBoundForPickup
      ? { phase: 'to-pickup', origin: driver, destination: pickup }
      : { phase: 'to-dropoff', origin: driver, destination: dropoff };
  }
  const isReturn = status === 'RETURNING' || status === 'RETURNED';
  return isReturn
    ? { phase: 'return-plan', origin: dropoff, destination: pickup }
    : { phase: 'plan', origin: pickup, destination: dropoff };
}

export const deliveryPoints = (order: DeliveryOrder) => ({
  pickup: { lat: order.pickupLat, lng: order.pickupLng },
  dropoff: { lat: order.dropoffLat, lng: order.dropoffLng },
});
