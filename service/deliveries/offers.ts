// Parcels as they are offered to drivers: to all who can take one, until the first of them does.
import { randomUUID } from 'node:crypto';
import { type Account, accountById } from '../base/accounts.ts';
import { after, now, timeText } from '../base/clock.ts';
import { sendEvent } from '../base/sockets.ts';
import { keep } from '../base/state.ts';
import { allDrivers } from '../drivers.ts';
import { followOrders } from './changing.ts';
import { canAdvance } from './codBudget.ts';
import { sharesOf } from './fees.ts';
import { canJoin, previewOf } from './joining.ts';
import { allOrders, findOrder, type Order } from './order.ts';
import { followDriverStates, mayCarry, takesDeliveries } from './rights.ts';
import { openRunOf } from './run.ts';

export interface Offer {
  id: string;
  orderId: string;
  driverId: string;
  /** The driver's run that the parcel would join. */
  runId: string | null;
  preview: ReturnType<typeof previewOf> | null;
  expiresAt: number;
  outcome: 'OPEN' | 'ACCEPTED' | 'SKIPPED' | 'EXPIRED' | 'GONE';
  stopClock: () => void;
}

const LASTS_MS = 90_000;
const ASKED_AGAIN_AFTER_MS = 15_000;

const state = keep('deliveryOffers', () => ({
  offers: new Map<string, Offer>(),
  open: new Set<Offer>(),
  /** Drivers who are not asked about an order for now, each as "driver order". */
  spared: new Set<string>(),
}));

export const findOffer = (id: string) => state.offers.get(id) ?? null;
export const openOffersTo = (driverId: string) => [...state.open].filter((offer) => offer.driverId === driverId);

/** Takes back what a driver cannot take any more, and offers what they can. */
export function matchOrders() {
  for (const offer of state.open) {
    const order = findOrder(offer.orderId);
    const driver = accountById(offer.driverId);
    const way = order && driver && wayFor(driver, order);
    if (!way || way.runId !== offer.runId) closeOffer(offer, 'GONE');
  }
  for (const order of allOrders().filter(({ status }) => status === 'SEARCHING')) {
    for (const { accountId } of allDrivers()) {
      const driver = accountById(accountId);
      if (driver && !isAsked(driver, order)) offerTo(driver, order);
    }
  }
}

followOrders(matchOrders);
followDriverStates(matchOrders);

function offerTo(driver: Account, order: Order) {
  const way = wayFor(driver, order);
  if (!way) return;
  const run = openRunOf(driver.id);
  const offer: Offer = {
    id: randomUUID(),
    orderId: order.id,
    driverId: driver.id,
    ...way,
    preview: run && previewOf(run, order),
    expiresAt: now() + LASTS_MS,
    outcome: 'OPEN',
    stopClock: after(LASTS_MS, () => {
      closeOffer(offer, 'EXPIRED');
      spare(offer);
      after(ASKED_AGAIN_AFTER_MS, () => {
        state.spared.delete(keyOf(offer));
        matchOrders();
      });
    }),
  };
  state.offers.set(offer.id, offer);
  state.open.add(offer);
  sendEvent(driver, 'delivery:offer');
}

/** How the driver could carry the order: in a new run, or in the one under way; null: not at all. */
function wayFor(driver: Account, order: Order): Pick<Offer, 'runId'> | null {
  if (order.status !== 'SEARCHING' || !mayCarry(driver) || !takesDeliveries(driver)) return null;
  if (order.cod && !canAdvance(driver, order.cod.amountVnd)) return null;
  const run = openRunOf(driver.id);
  if (run && !canJoin(run, order)) return null;
  return { runId: run?.id ?? null };
}

export function closeOffer(offer: Offer, outcome: Offer['outcome']) {
  offer.stopClock();
  offer.outcome = outcome;
  state.open.delete(offer);
  const driver = accountById(offer.driverId);
  if (driver) sendEvent(driver, 'delivery:offer');
}

/** The driver does not want this order. */
export function skipOffer(offer: Offer) {
  closeOffer(offer, 'SKIPPED');
  spare(offer);
}

const spare = (offer: Offer) => state.spared.add(keyOf(offer));
const keyOf = ({ driverId, orderId }: Pick<Offer, 'driverId' | 'orderId'>) => `${driverId} ${orderId}`;

const isAsked = ({ id: driverId }: Account, { id: orderId }: Order) =>
  state.spared.has(keyOf({ driverId, orderId })) || openOffersTo(driverId).some((offer) => offer.orderId === orderId);

/** What the driver may know before taking the order. */
export function offerFor({ id, runId, expiresAt, preview, orderId }: Offer) {
  const order = findOrder(orderId);
  if (!order) throw new Error(`There is no order ${orderId}.`);
  return {
    id,
    runId,
    expiresAt: timeText(expiresAt),
    preview,
    order: {
      id: orderId,
      description: order.description,
      weightKg: order.weightKg,
      pickupAddress: order.pickup.address,
      dropoffAddress: order.dropoff.address,
      serviceLevel: order.serviceLevel,
      pickupDueAt: order.pickupDueAt,
      distanceKm: order.trip.distanceKm,
      feeVnd: order.feeVnd,
      feePayer: order.feePayer,
      amounts: sharesOf(order.feeVnd),
      cod: order.cod && { amountVnd: order.cod.amountVnd },
    },
  };
}
