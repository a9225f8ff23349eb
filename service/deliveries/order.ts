// The records of all orders, and the accounts that they belong to.
import { randomUUID } from 'node:crypto';
import type {
  DeliveryDriverLocation,
  DeliveryEvent,
  DeliveryFeePayer,
  DeliveryLevel,
  DeliveryStatus,
} from '@/delivery/model/deliveryRecords';
import type { DeliveryContact } from '@/delivery/model/deliveryRequests';
import { deliveryIsOpen } from '../../src/delivery/model/deliveryStatus.ts';
import type { Account } from '../base/accounts.ts';
import { timeText } from '../base/clock.ts';
import { refuse } from '../base/refusal.ts';
import { keep } from '../base/state.ts';
import type { Place } from '../rides/ride.ts';
import type { Trip } from '../rides/trips.ts';
import type { Ledger } from './codLedger.ts';

/** What the rider booked. It never changes. */
export interface OrderBooking {
  riderId: string;
  serviceLevel: DeliveryLevel;
  description: string;
  weightKg: number;
  note: string;
  pickup: Place;
  dropoff: Place;
  sender: DeliveryContact;
  recipient: DeliveryContact;
  trip: Trip;
  /** The order may share its way with another one. */
  allowBatch: boolean;
  feeVnd: number;
  feePayer: DeliveryFeePayer;
}

export interface Order extends OrderBooking {
  id: string;
  /** Rises with every change, except new positions and photos. Only `changeOrder` raises it. */
  version: number;
  status: DeliveryStatus;
  driverId: string | null;
  /** Stays when the order is closed. */
  runId: string | null;
  driverLocation: DeliveryDriverLocation | null;
  /** When the fee was paid in cash, given back, or waived. */
  cashCollectedAt: string | null;
  cashRefundedAt: string | null;
  feeWaivedAt: string | null;
  /** When the driver's share of the fee was booked, and when that was reversed. */
  settledAt: string | null;
  settlementReversedAt: string | null;
  /** An operator's decision on a parcel that never arrived. */
  custodyResolution: { kind: string; reason: string } | null;
  issueOpen: boolean;
  /** The goods' value, which the driver advances; null without cash on delivery. */
  cod: Ledger | null;
  events: DeliveryEvent[];
  createdAt: string;
  pickupDueAt: string | null;
  deliveryDueAt: string | null;
}

const state = keep('deliveries', () => ({ orders: new Map<string, Order>() }));

export function addOrder(booking: OrderBooking, more: Partial<Order> = {}): Order {
  const order: Order = {
    ...booking,
    id: randomUUID(),
    version: 1,
    status: 'SEARCHING',
    driverId: null,
    runId: null,
    driverLocation: null,
    cashCollectedAt: null,
    cashRefundedAt: null,
    feeWaivedAt: null,
    settledAt: null,
    settlementReversedAt: null,
    custodyResolution: null,
    issueOpen: false,
    cod: null,
    events: [],
    createdAt: timeText(),
    pickupDueAt: null,
    deliveryDueAt: null,
    ...more,
  };
  if (order.events.length === 0) noteEvent(order);
  state.orders.set(order.id, order);
  return order;
}

/** Adds the present status to the timeline. */
export function noteEvent(order: Order, note = '') {
  order.events.push({ id: randomUUID(), toStatus: order.status, createdAt: timeText(), note: note || null });
}

export const allOrders = () => [...state.orders.values()];
export const findOrder = (id: string) => state.orders.get(id) ?? null;
export const isOpen = ({ status }: Order) => deliveryIsOpen(status);

/** All orders that the account booked or carries, latest first. */
export const ordersOf = (accountId: string) =>
  allOrders()
    .filter((order) => order.riderId === accountId || order.driverId === accountId)
    .reverse();

/** The account's open orders, latest first. */
export const openOrdersOf = (accountId: string) => ordersOf(accountId).filter(isOpen);

/** The order, if the caller booked or carries it. Refuses others. */
export function orderOf(account: Account, id: string): Order {
  const order = findOrder(id);
  const isParty = order && (order.riderId === account.id || order.driverId === account.id);
  return isParty ? order : refuse(404, 'Không tìm thấy đơn giao hàng.');
}

/** Whether the fee has been neither paid nor given back nor waived. */
export const owesFee = ({ cashCollectedAt, cashRefundedAt, feeWaivedAt }: Order) =>
  cashCollectedAt === null && cashRefundedAt === null && feeWaivedAt === null;
