// Orders and runs as the apps get them.
import type { DeliveryOrder, DeliveryRun } from '@/delivery/model/deliveryRecords';
import { accountById } from '../base/accounts.ts';
import { codFor } from './codView.ts';
import type { Order } from './order.ts';
import { currentStopOf, findRun, ordersOn, type Run } from './run.ts';
import { settlementOf } from './settling.ts';

/**
 * Turns the server's records into the objects that the apps receive, without changing the records.
 * An order is joined with its run, its driver's account, its settlement and its cash on delivery
 * at the moment of the call; a run is its stops plus each of its orders in that same form.
 */
export function orderFor(order: Order): DeliveryOrder {
  const { pickup, dropoff, sender, recipient } = order;
  const run = findRun(order.runId);
  // `isShared` ignores cancelled companions but counts delivered ones: a run of this order and a
  // cancelled one gives false, with a delivered one true.
  return {
    id: order.id,
    version: order.version,
    runId: order.runId,
    runVersion: run?.version ?? null,
    status: order.status,
    serviceLevel: order.serviceLevel,
    description: order.description,
    weightKg: order.weightKg,
    note: order.note,
    pickupAddress: pickup.address,
    pickupLat: pickup.lat,
    pickupLng: pickup.lng,
    dropoffAddress: dropoff.address,
    dropoffLat: dropoff.lat,
    dropoffLng: dropoff.lng,
    senderName: sender.name,
    senderPhone: sender.phone,
    recipientName: recipient.name,
    recipientPhone: recipient.phone,
    driverId: order.driverId,
    driver: driverOf(order),
    driverLocation: order.driverLocation,
    feeVnd: order.feeVnd,
    feePayer: order.feePayer,
    cashCollectedAt: order.cashCollectedAt,
    cashRefundedAt: order.cashRefundedAt,
    business: businessOf(order),
    settlement: settlementOf(order),
    isShared: run !== null && ordersOn(run).some((other) => other !== order && other.status !== 'CANCELLED'),
    issueOpen: order.issueOpen,
    cod: codFor(order),
    events: order.events,
    pickupDueAt: order.pickupDueAt,
    deliveryDueAt: order.deliveryDueAt,
    createdAt: order.createdAt,
  };
}

/**
 * The status is not stored but follows from the stops: once no current stop is left, the run is
 * COMPLETED.
 */
export function runFor(run: Run): DeliveryRun {
  const { id, version, stops } = run;
  const currentStop = currentStopOf(run);
  const status = currentStop ? 'ACTIVE' : 'COMPLETED';
  return { id, version, status, orders: ordersOn(run).map(orderFor), stops, currentStop };
}

/**
 * Null until a driver has the order. A missing name becomes an empty string.
 */
function driverOf({ driverId }: Order) {
  const driver = driverId === null ? null : accountById(driverId);
  return driver && { name: driver.name ?? '', phone: driver.phone };
}

/**
 * Null unless an operator has waived the fee or closed the parcel. If only one of these happened,
 * the other field is null.
 */
function businessOf({ feeWaivedAt, custodyResolution }: Order) {
  if (feeWaivedAt === null && custodyResolution === null) return null;
  return { freightWaiver: feeWaivedAt && { waivedAt: feeWaivedAt }, custodyResolution };
}
