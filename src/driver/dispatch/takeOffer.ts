import { serverNow } from '@/core/api/serverClock';
import { steadyNow } from '@/core/clock/steadyNow';
import type { DispatchOffer } from '@/rides/record/ride';
import { isScheduledInvitation } from '@/rides/schedule/rideStatusTexts';
import { type Change, type DispatchState, skipKey, without } from './dispatchState';
import { shouldPollDriverOffers } from './offerPollRules';
import { decideOfferIngest } from './offerRules';
import { offerSecondsLeft, pickNextQueuedOffer } from './offerTiming';

const REMEMBERED_INVITATIONS = 100;

/** When each offer arrived. If the server names no end, its time is counted from then. */
let arrivals = new WeakMap<DispatchOffer, number>();
/** Ids of the invitations that have opened by themselves. Each does so once, although it lasts for hours. */
const openedInvitations = new Set<string>();

export function forgetOffers(): void {
  arrivals = new WeakMap();
  openedInvitations.clear();
}

/** Takes in the offers of a sync. Without a ride, the offer on screen is taken first, so that its page stays. */
export function takeOffers(before: DispatchState, offers: readonly DispatchOffer[]): Change {
  const isOnScreen = ({ id }: DispatchOffer) => id === before.presentedOfferId;
  const showsAnew = !before.activeRide && !before.acceptingRideId;
  const ordered = showsAnew ? [...offers].sort((a, b) => Number(isOnScreen(b)) - Number(isOnScreen(a))) : offers;

  let state: DispatchState = { ...before, ...liveOffers(before), ...(showsAnew && { presentedOfferId: null }) };
  for (const offer of ordered) state = { ...state, ...takeOffer(state, offer, isOnScreen(offer)) };
  const { presentedOfferId, offerCache, incomingRequest, pendingRelayOffer } = state;
  return { presentedOfferId, offerCache, incomingRequest, pendingRelayOffer };
}

/** Every offer comes in here. If it has lapsed or the driver has refused it, nothing changes. */
export function takeOffer(before: DispatchState, offer: DispatchOffer, isOnScreen = false): Change {
  const isSkipped = before.skippedOfferUntil[skipKey(offer.id, offer.offerId)] > steadyNow();
  if (isSkipped || offerSecondsLeft(offer) === 0) return {};
  const live = liveOffers(before);
  const state = { ...before, ...live };
  const { action } = decideOfferIngest(state, offer);
  if (action === 'ignore') return {};

  noteArrival(offer);
  const change = { ...live, offerCache: { ...live.offerCache, [offer.id]: offer } };
  const mayFollow = !state.heldRelayRide && !state.skippingOfferKey; // a driver can have only one next ride
  if (action === 'set_pending_relay' && mayFollow) change.pendingRelayOffer = offer;
  if (action === 'set_incoming' && (isOnScreen || !wasOpened(offer))) change.incomingRequest = offer;
  if (action === 'update_incoming') change.incomingRequest = noteArrival({ ...state.incomingRequest, ...offer });
  return change;
}

function noteArrival(offer: DispatchOffer): DispatchOffer {
  arrivals.set(offer, serverNow());
  return offer;
}

const wasOpened = ({ offerId }: DispatchOffer) => Boolean(offerId && openedInvitations.has(offerId));

/** Drops offers that lapsed while they waited, because the event of their end may be lost. */
function liveOffers(state: DispatchState) {
  const { offerCache, incomingRequest, pendingRelayOffer, presentedOfferId } = state;
  const isLive = (offer: DispatchOffer) => offerSecondsLeft(offer, arrivals.get(offer)) > 0;
  const stays = (offer: DispatchOffer) => offer.driverId || offer.id === presentedOfferId || isLive(offer);
  return {
    offerCache: Object.fromEntries(Object.entries(offerCache).filter(([, offer]) => stays(offer))),
    incomingRequest: incomingRequest && isLive(incomingRequest) ? incomingRequest : null,
    pendingRelayOffer: pendingRelayOffer && isLive(pendingRelayOffer) ? pendingRelayOffer : null,
  };
}

/** The queued offer that opens next. */
function nextQueuedOffer(state: DispatchState): DispatchOffer | null {
  const queued = Object.entries(liveOffers(state).offerCache).filter(([, offer]) => !wasOpened(offer));
  return pickNextQueuedOffer(Object.fromEntries(queued));
}

/** Makes the next queued offer the incoming one, unless another offer waits or is on screen. */
export function promoteNextOffer(state: DispatchState): Change {
  if (!shouldPollDriverOffers(state.activeRide) || state.presentedOfferId) return {};
  return liveOffers(state).incomingRequest ? {} : { incomingRequest: nextQueuedOffer(state) };
}

/** The offer is on screen. A second call for the same offer changes nothing. */
export function presentOffer(state: DispatchState, rideId: string): Change {
  const { incomingRequest, offerCache, selfSkippedRideUntil } = state;
  const offer = incomingRequest?.id === rideId ? incomingRequest : offerCache[rideId];
  if (isScheduledInvitation(offer) && offer.offerId) rememberOpened(offer.offerId);
  return {
    presentedOfferId: rideId,
    incomingRequest: null,
    // The offer may be on screen again after another had replaced it.
    selfSkippedRideUntil: without(selfSkippedRideUntil, rideId),
  };
}

/** Another offer replaces this one on screen. If it is an invitation, it may open by itself again. */
export function noteOfferReplaced({ offerCache }: DispatchState, rideId: string): void {
  const offerId = offerCache[rideId]?.offerId;
  if (offerId) openedInvitations.delete(offerId);
}

function rememberOpened(offerId: string): void {
  openedInvitations.delete(offerId);
  openedInvitations.add(offerId);
  const [oldest] = openedInvitations;
  if (openedInvitations.size > REMEMBERED_INVITATIONS) openedInvitations.delete(oldest);
}

/** The offer has left the screen, so the next one may open. If another ride is on screen by now, nothing changes. */
export function leavePresentedOffer(state: DispatchState, rideId?: string): Change {
  const { presentedOfferId, incomingRequest, offerCache } = state;
  if (rideId && presentedOfferId && presentedOfferId !== rideId) return {};
  const waiting = incomingRequest && incomingRequest.id in offerCache ? incomingRequest : null;
  return { presentedOfferId: null, incomingRequest: nextQueuedOffer(state) ?? waiting };
}

/** The newest record of an offer that waits or is on screen. */
export function peekOffer(state: DispatchState, rideId: string): DispatchOffer | null {
  const { incomingRequest, pendingRelayOffer, presentedOfferId, offerCache } = state;
  if (incomingRequest?.id === rideId) return incomingRequest;
  if (pendingRelayOffer?.id === rideId) return pendingRelayOffer;
  return presentedOfferId === rideId ? (offerCache[rideId] ?? null) : null;
}
