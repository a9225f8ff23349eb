// The positions of parcels, for their senders.
import type { LatLng } from '../../src/core/geo/geoMath.ts';
import { accountById } from '../base/accounts.ts';
import { sendEvent } from '../base/sockets.ts';
import { isOpen } from './order.ts';
import { openRunOf, ordersOn } from './run.ts';

/** Passes the driver's position on to the senders of all open parcels on the run. */
export function reportCarrierPosition(driverId: string, position: LatLng & { observedAt: string }) {
  const run = openRunOf(driverId);
  for (const order of run ? ordersOn(run).filter(isOpen) : []) {
    if (order.driverLocation && order.driverLocation.observedAt >= position.observedAt) continue;
    order.driverLocation = position;
    const rider = accountById(order.riderId);
    if (rider) sendEvent(rider, 'delivery:driverLocation', { deliveryId: order.id, ...position });
  }
}
