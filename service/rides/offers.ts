// The offers of rides to drivers.
import { randomUUID } from 'node:crypto';
import type { DispatchOffer } from '@/rides/record/ride';
import { type Account, accountById } from '../base/accounts.ts';
import { after, now, timeText } from '../base/clock.ts';
import { sendEvent } from '../base/sockets.ts';
import { keep } from '../base/state.ts';
import { involve, type Ride } from './ride.ts';
import { rideFor } from './rideView.ts';

/**
 * Holds the ride itself, not a copy, so a later change of the ride shows in its offers too.
 */
export interface Offer {
  id: string;
  ride: Ride;
  driverId: string;
  source: 'NEARBY' | 'RELAY' | 'OWNER';
  expiresAt: number;
  outcome: 'OPEN' | 'ACCEPTED' | 'DECLINED' | 'TAKEN' | 'CANCELLED' | 'EXPIRED';
  /** The driver has opened its page. */
  isSeen: boolean;
  /** Ends the offer without an answer of the driver. */
  lapse: () => void;
  stopClock: () => void;
  toJSON(): unknown;
}

/**
 * `offers` and `latest` also keep closed offers. The two open lists hold the same offers under
 * different keys, and `offerRide` and `closeOffer` must change them together.
 */
const state = keep('offers', () => ({
  offers: new Map<string, Offer>(),
  openByDriver: new Map<string, Set<Offer>>(),
  openByRide: new Map<string, Set<Offer>>(),
  /** The last offer of each ride to each driver. */
  latest: new Map<string, Offer>(),
}));

export const findOffer = (id: string) => state.offers.get(id) ?? null;
/**
 * Returns a copy, so a caller can close offers while it goes through the list. A driver without
 * offers gets an empty one.
 */
export const openOffersTo = (driverId: string) => [...(state.openByDriver.get(driverId) ?? [])];
export const openOffersOf = (ride: Ride) => [...(state.openByRide.get(ride.id) ?? [])];
export const latestOffer = (driverId: string, ride: Ride) => state.latest.get(`${driverId} ${ride.id}`) ?? null;

const listeners: ((offer: Offer) => void)[] = [];

/** Calls `listener` for each new offer. */
export const onOffer = (listener: (offer: Offer) => void) => void listeners.push(listener);

/** Offers the ride. `onLapse` is called if the driver does not answer in time. */
export function offerRide(
  ride: Ride,
  driver: Account,
  { source, lastsMs, onLapse }: { source: Offer['source']; lastsMs: number; onLapse: () => void },
): Offer {
  // Also called by hand before the time is up; closing stops the clock, so it does not run a
  // second time. Call it only for an open offer, because it overwrites the outcome. The offer is
  // closed before `onLapse`, which can thus count the driver's open offers without it.
  const lapse = () => {
    closeOffer(offer, 'EXPIRED');
    tell(offer, 'ride:offerExpired');
    onLapse();
  };
  const offer: Offer = {
    id: randomUUID(),
    ride,
    driverId: driver.id,
    source,
    expiresAt: now() + lastsMs,
    outcome: 'OPEN',
    isSeen: false,
    lapse,
    stopClock: after(lastsMs, lapse),
    // Gives a short text instead of the whole ride and the functions. The outcome is read when the
    // text is made.
    toJSON: () => `${offer.source} ${offer.outcome}: ride ${ride.id}, driver ${driver.id}`,
  };
  // The offer is in all lists before the driver and the listeners hear of it, so a listener that
  // answers at once finds it. A second offer of the same ride to the same driver replaces the
  // first in `latest`, but not in `offers`.
  state.offers.set(offer.id, offer);
  state.latest.set(`${driver.id} ${ride.id}`, offer);
  openList(state.openByDriver, driver.id).add(offer);
  openList(state.openByRide, ride.id).add(offer);
  involve(driver.id, ride);
  sendEvent(driver, 'ride:new', offerFor(driver, offer));
  for (const tell of listeners) tell(offer);
  return offer;
}

/**
 * Tells nobody; that is up to the caller, since the event depends on the reason.
 */
export function closeOffer(offer: Offer, outcome: Offer['outcome']) {
  offer.stopClock();
  offer.outcome = outcome;
  state.openByDriver.get(offer.driverId)?.delete(offer);
  state.openByRide.get(offer.ride.id)?.delete(offer);
}

/** Closes the open offers of a ride that `winnerId` has got, and tells the other drivers. */
export function closeOtherOffers(ride: Ride, winnerId: string) {
  for (const offer of openOffersOf(ride)) {
    // The winner's offer is closed here too, but without an event.
    closeOffer(offer, offer.driverId === winnerId ? 'ACCEPTED' : 'TAKEN');
    if (offer.driverId !== winnerId) tell(offer, 'ride:taken');
  }
}

/** Ends all open offers of a cancelled ride, and tells the drivers. */
export function withdrawOffers(ride: Ride) {
  for (const offer of openOffersOf(ride)) {
    closeOffer(offer, 'CANCELLED');
    tell(offer, 'ride:offerExpired', ride.cancelledByAdmin ? { reason: 'ADMIN_CANCELLED' } : {});
  }
}

/**
 * The offer's own fields come last, so they win over fields of the same name in the ride.
 */
export const offerFor = (driver: Account, offer: Offer): DispatchOffer => ({
  ...rideFor(driver, offer.ride),
  offerId: offer.id,
  offerExpiresAt: timeText(offer.expiresAt),
  source: offer.source,
  activityStatus: activityOf(offer),
});

function activityOf({ outcome, source, ride, driverId }: Offer): DispatchOffer['activityStatus'] {
  // An accepted offer counts as cancelled once the ride has another driver or none.
  if (outcome === 'ACCEPTED') return ride.driverId === driverId ? null : 'CANCELLED';
  if (outcome !== 'OPEN') return outcome;
  if (source === 'RELAY') return 'RELAY';
  return ride.scheduledAt === null ? null : 'SCHEDULED';
}

function tell({ driverId, ride, id }: Offer, event: string, more: object = {}) {
  const driver = accountById(driverId);
  if (driver) sendEvent(driver, event, { rideId: ride.id, offerId: id, ...more });
}

/**
 * Stores a new set under the key if there is none, so that what the caller adds is kept.
 */
function openList(lists: Map<string, Set<Offer>>, key: string) {
  const offers = lists.get(key) ?? new Set();
  lists.set(key, offers);
  return offers;
}
