// Every change of an order goes through `changeOrder`.
import { accountById } from '../base/accounts.ts';
import { sendEvent } from '../base/sockets.ts';
import { owesCustomers } from './codLedger.ts';
import { isOpen, noteEvent, type Order } from './order.ts';
import { findRun, followOrder, ordersOn } from './run.ts';
import { settle } from './settling.ts';

const followers: (() => void)[] = [];

/** Calls `follow` at each change of an order. */
export function followOrders(follow: () => void) {
  followers.push(follow);
}

/**
 * Changes an order. Also raises its version, adds an entry to its timeline, updates the stops of its run, and tells
 * both apps. The note stands in the timeline.
 */
export function changeOrder(order: Order, changes: Partial<Omit<Order, 'id' | 'version' | 'events'>>, note?: string) {
  Object.assign(order, changes);
  if (order.cod && !isOpen(order) && owesCustomers(order.cod, order)) openMoneyCase(order);
  order.version += 1;
  noteEvent(order, note);
  settle(order);
  followOrder(order);
  tellOrder(order);
  if (changes.status === 'ACCEPTED' || changes.status === 'CANCELLED') tellCompanions(order);
}

/** Marks the order's money as unclear, until an operator closes the case. */
export function openMoneyCase(order: Order) {
  order.issueOpen = true;
  if (order.cod && !order.cod.issueOpen) Object.assign(order.cod, { issueOpen: true, version: order.cod.version + 1 });
}

/** Tells both apps and the followers that the order has changed. */
export function tellOrder({ id, riderId, driverId }: Order) {
  for (const accountId of [riderId, driverId]) {
    const account = accountId === null ? null : accountById(accountId);
    if (account) sendEvent(account, 'delivery:updated', { deliveryId: id });
  }
  for (const follow of followers) follow();
}

/** Tells the apps of the orders on the same run: they show whether their parcel shares its way. */
function tellCompanions(order: Order) {
  const run = findRun(order.runId);
  for (const other of run ? ordersOn(run) : []) if (other !== order) tellOrder(other);
}
