// The offers of parcels. Each parcel is offered to all drivers who can take it; the first to accept gets it.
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
  /** Pairs "driverId orderId": the order is not offered to the driver at the moment. */
  notAskedNow: new Set<string>(),
}));

export const findOffer = (id: string) => state.offers.get(id) ?? null;
export const openOffersTo = (driverId: string) => [...state.open].filter((offer) => offer.driverId === driverId);

/** Ends offers that their driver can no longer accept, and makes new ones. */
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
      doNotAskNow(offer);
      after(ASKED_AGAIN_AFTER_MS, () => {
        state.notAskedNow.delete(keyOf(offer));
        matchOrders();
      });
    }),
  };
  state.offers.set(offer.id, offer);
  state.open.add(offer);
  sendEvent(driver, 'delivery:offer');
}

/** The run that the order would join (`runId` null: a new one), or null if the driver cannot take the order. */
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

/** Ends an offer that the driver has declined. The order is not offered to them again. */
export function skipOffer(offer: Offer) {
  closeOffer(offer, 'SKIPPED');
  doNotAskNow(offer);
}

const doNotAskNow = (offer: Offer) => state.notAskedNow.add(keyOf(offer));
const keyOf = ({ driverId, orderId }: Pick<Offer, 'driverId' | 'orderId'>) => `${driverId} ${orderId}`;

const isAsked = ({ id: driverId }: Account, { id: orderId }: Order) =>
  state.notAskedNow.has(keyOf({ driverId, orderId })) ||
  openOffersTo(driverId).some((offer) => offer.orderId === orderId);

/** The offer as the driver's app gets it, without names and phone numbers. */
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
