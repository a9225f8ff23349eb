// The search for a driver: offers the ride to one driver after the other, until one accepts or the time is up.
import type { Account } from '../base/accounts.ts';
import { after, now } from '../base/clock.ts';
import { keep } from '../base/state.ts';
import type { Driver } from '../drivers.ts';
import { cancelRide, SCHEDULE_FAILED, SEARCH_FAILED } from './endings.ts';
import { candidateFor, candidatesFor, hasRoomForOffer } from './matching.ts';
import { closeOffer, type Offer, offerRide, openOffersOf } from './offers.ts';
import type { Ride } from './ride.ts';

const SEARCH_LASTS_MS = 5 * 60_000;
const OFFER_LASTS_MS = { NEARBY: 15_000, RELAY: 20_000 };
const NEXT_ROUND_MS = 10_000;

interface Search {
  ride: Ride;
  /** Drivers who declined the offer or gave the ride back. They are not asked again. */
  declinedBy: Set<string>;
  /** Drivers who did not answer. The next round asks them again. */
  missedBy: Set<string>;
  stopClock: () => void;
  stopWaiting: () => void;
}

const state = keep('searches', () => ({ searches: new Map<string, Search>() })); // by ride

/** `declinedBy`: drivers who gave the ride back. */
export function startSearch(ride: Ride, declinedBy: string[] = []) {
  const untilPickupMs = ride.scheduledAt === null ? 0 : Math.max(0, Date.parse(ride.scheduledAt) - now());
  const search: Search = {
    ride,
    declinedBy: new Set(declinedBy),
    missedBy: new Set(),
    stopClock: after(untilPickupMs + SEARCH_LASTS_MS, () => giveUp(ride)),
    stopWaiting: () => {},
  };
  state.searches.set(ride.id, search);
  offerToNext(search);
}

export function stopSearch(ride: Ride) {
  const search = state.searches.get(ride.id);
  search?.stopClock();
  search?.stopWaiting();
  state.searches.delete(ride.id);
}

export function giveUp(ride: Ride) {
  stopSearch(ride);
  cancelRide(ride, { by: 'SERVICE', reason: ride.scheduledAt === null ? SEARCH_FAILED : SCHEDULE_FAILED });
}

/** Offers the rides that nobody is being asked about to a driver who has come online or finished a ride. */
export function offerWaitingRides(driver: Driver) {
  for (const search of state.searches.values()) {
    if (!hasRoomForOffer(driver.accountId)) return;
    if (openOffersOf(search.ride).length > 0 || wasAsked(search, driver.accountId)) continue;
    const candidate = candidateFor(search.ride, driver);
    if (candidate) offerTo(search.ride, candidate.account, candidate.isRelay);
  }
}

/** Rides that are offered to no driver at the moment. */
export const unansweredSearches = () =>
  [...state.searches.values()].map((search) => search.ride).filter((ride) => openOffersOf(ride).length === 0);

export function declineOffer(offer: Offer) {
  closeOffer(offer, 'DECLINED');
  const search = state.searches.get(offer.ride.id);
  search?.declinedBy.add(offer.driverId);
  if (search) offerToNext(search);
}

/** Offers a ride to a driver. Returns null if the search for the ride's driver is over. */
export function offerTo(ride: Ride, driver: Account, isRelay = false): Offer | null {
  const search = state.searches.get(ride.id);
  if (!search) return null;
  const source = isRelay ? 'RELAY' : 'NEARBY';
  const onLapse = () => {
    search.missedBy.add(driver.id);
    offerToNext(search);
  };
  return offerRide(ride, driver, { source, lastsMs: OFFER_LASTS_MS[source], onLapse });
}

function offerToNext(search: Search) {
  if (openOffersOf(search.ride).length > 0) return;
  const [next] = candidatesFor(search.ride, (driverId) => wasAsked(search, driverId));
  search.stopWaiting();
  if (next) offerTo(search.ride, next.account, next.isRelay);
  else search.stopWaiting = after(NEXT_ROUND_MS, () => startNextRound(search));
}

function startNextRound(search: Search) {
  search.missedBy.clear();
  offerToNext(search);
}

const wasAsked = ({ declinedBy, missedBy }: Search, driverId: string) =>
  declinedBy.has(driverId) || missedBy.has(driverId);
