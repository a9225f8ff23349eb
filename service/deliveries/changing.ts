// The one way to change an order.
import { accountById } from '../base/accounts.ts';
import { sendEvent } from '../base/sockets.ts';
import { owesCustomers } from './codLedger.ts';
import { isOpen, noteEvent, type Order } from './order.ts';
import { findRun, followOrder, ordersOn } from './run.ts';
import { settle } from './settling.ts';

const followers: (() => void)[] = [];

/** `follow` hears of each change of an order. */
export function followOrders(follow: () => void) {
  followers.push(follow);
}

/**
 * Changes an order: its version rises, the timeline has a new entry, its run goes on to the next stop, and both sides
 * hear of it. The note says in the timeline what happened while the status stays.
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

/** Operations look after the order's money, until an operator closes the case. */
export function openMoneyCase(order: Order) {
  order.issueOpen = true;
  if (order.cod && !order.cod.issueOpen) Object.assign(order.cod, { issueOpen: true, version: order.cod.version + 1 });
}

/** Tells both sides, and whoever follows the orders, that there is something new about this one. */
export function tellOrder({ id, riderId, driverId }: Order) {
  for (const accountId of [riderId, driverId]) {
    const account = accountId === null ? null : accountById(accountId);
    if (account) sendEvent(account, 'delivery:updated', { deliveryId: id });
  }
  for (const follow of followers) follow();
}

/** Whoever shares the way with this order does so from now on, or no longer. */
function tellCompanions(order: Order) {
  const run = findRun(order.runId);
  for (const other of run ? ordersOn(run) : []) if (other !== order) tellOrder(other);
}
