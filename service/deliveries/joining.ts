// Adding a second parcel to a driver's open run.
import { tripThrough } from '../rides/trips.ts';
import { findOrder, isOpen, type Order } from './order.ts';
import { newStop, openStopsOf, ordersOn, planStops, type Run, type Stop } from './run.ts';

const MOST_ORDERS = 2;

/** Two parcels can share a run if both are of the slow level and both senders allow it. */
export function canJoin(run: Run, order: Order) {
  const orders = ordersOn(run);
  return orders.length < MOST_ORDERS && [...orders, order].every((one) => canShare(one) && isOpen(one));
}

const canShare = ({ serviceLevel, allowBatch, status }: Order) =>
  serviceLevel === 'FOUR_HOUR' && allowBatch && status !== 'RETURNING';

/** The extra distance for the driver, and the delay for the first parcel. */
export function previewOf(run: Run, order: Order) {
  const before = openStopsOf(run);
  const after = stopsWith(run, order);
  const lastOfBefore = after.findIndex(({ id }) => id === before.at(-1)?.id);
  const extraDistanceKm = tripOf(after).distanceKm - tripOf(before).distanceKm;
  return {
    extraDistanceKm: Math.max(0, Math.round(extraDistanceKm * 10) / 10),
    addedDelayMin: tripOf(after.slice(0, lastOfBefore + 1)).durationMin - tripOf(before).durationMin,
  };
}

export function joinRun(run: Run, order: Order) {
  const handled = run.stops.filter((stop) => !openStopsOf(run).includes(stop));
  planStops(run, [...handled, ...stopsWith(run, order)]);
}

/** All stops in the order with the shortest way. The current stop stays first. */
function stopsWith(run: Run, order: Order): Stop[] {
  const [current, ...others] = openStopsOf(run);
  const [pickup, dropoff] = [newStop(order, 'PICKUP'), newStop(order, 'DROPOFF')];
  const ways: Stop[][] = [];
  for (let pickupAt = 0; pickupAt <= others.length; pickupAt++) {
    for (let dropoffAt = pickupAt; dropoffAt <= others.length; dropoffAt++) {
      const between = others.slice(pickupAt, dropoffAt);
      ways.push([current, ...others.slice(0, pickupAt), pickup, ...between, dropoff, ...others.slice(dropoffAt)]);
    }
  }
  return ways.reduce((a, b) => (tripOf(b).distanceKm < tripOf(a).distanceKm ? b : a));
}

const tripOf = (stops: Stop[]) => tripThrough(stops.map(placeOf), 'BIKE');

function placeOf({ orderId, kind }: Stop) {
  const order = findOrder(orderId);
  if (!order) throw new Error(`There is no order ${orderId}.`);
  return kind === 'DROPOFF' ? order.dropoff : order.pickup;
}
