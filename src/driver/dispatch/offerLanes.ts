import { serverNow } from '@/core/api/serverClock';
import { steadyNow } from '@/core/clock/steadyNow';
import type { DispatchOffer } from '@/rides/record/ride';
import { isScheduledInvitation } from '@/rides/schedule/rideStatusTexts';
import { type DispatchAccess, type DispatchState, skipKey, without } from './dispatchState';
import { decideOfferIngest, shouldAbortSyncOffers } from './offerRules';
import { offerSecondsLeft, pickNextQueuedOffer } from './offerTiming';

const REMEMBERED_INVITATIONS = 100;

/** When offers came, for those whose end the server did not name. */
let arrivals = new WeakMap<DispatchOffer, number>();
/** An invitation lives for hours, and opens by itself once. By offer id. */
const openedInvitations = new Set<string>();

export function forgetOffers(): void {
  arrivals = new WeakMap();
  openedInvitations.clear();
}

/** Takes an offer in, from an event or the answer to going online. */
export const ingestOffer =
  ({ get, set }: DispatchAccess) =>
  (offer: DispatchOffer): void =>
    set(placeOffer(get(), offer));

/** Takes in what a sync has found. Without a ride, the offer on screen comes first: its page stays. */
export function takeInOffers({ get, set }: DispatchAccess, offers: readonly DispatchOffer[]): void {
  const before = get();
  const isOnScreen = ({ id }: DispatchOffer) => id === before.presentedOfferId;
  const showsAnew = !before.activeRide && !before.acceptingRideId;
  const ordered = showsAnew ? [...offers].sort((a, b) => Number(isOnScreen(b)) - Number(isOnScreen(a))) : offers;

  let state: DispatchState = { ...before, ...liveOffers(before), ...(showsAnew && { presentedOfferId: null }) };
  for (const offer of ordered) state = { ...state, ...placeOffer(state, offer, isOnScreen(offer)) };
  const { presentedOfferId, offerCache, incomingRequest, pendingRelayOffer } = state;
  set({ presentedOfferId, offerCache, incomingRequest, pendingRelayOffer });
}

function placeOffer(before: DispatchState, offer: DispatchOffer, isOnScreen = false): Partial<DispatchState> {
  const isSkipped = before.skippedOfferUntil[skipKey(offer.id, offer.offerId)] > steadyNow();
  if (isSkipped || offerSecondsLeft(offer) === 0) return {};
  const live = liveOffers(before);
  const state = { ...before, ...live };
  const { action } = decideOfferIngest(state, offer);
  if (action === 'ignore') return {};

  noteArrival(offer);
  const change = { ...live, offerCache: { ...live.offerCache, [offer.id]: offer } };
  const mayFollow = !state.heldRelayRide && !state.skippingOfferKey; // one next ride at most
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

/** The offers without those that have run out while they waited: their end may never be told. */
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
export function nextQueuedOffer(state: DispatchState): DispatchOffer | null {
  const queued = Object.entries(liveOffers(state).offerCache).filter(([, offer]) => !wasOpened(offer));
  return pickNextQueuedOffer(Object.fromEntries(queued));
}

/** Lets the next queued offer wait to be opened, unless one waits or is on screen. */
export const promoteNextIncomingIfIdle =
  ({ get, set }: DispatchAccess) =>
  (): void => {
    const state = get();
    if (shouldAbortSyncOffers(state.activeRide) || state.presentedOfferId) return;
    if (liveOffers(state).incomingRequest) return;
    const next = nextQueuedOffer(state);
    if (next || state.incomingRequest) set({ incomingRequest: next });
  };

export const dismissRequest =
  ({ set }: DispatchAccess) =>
  (): void =>
    set({ incomingRequest: null });

/** The offer is on screen. Told again for one that is there already, it changes nothing. */
export const markOfferPresented =
  ({ get, set }: DispatchAccess) =>
  (rideId: string): void => {
    const { incomingRequest, offerCache, selfSkippedRideUntil } = get();
    const offer = incomingRequest?.id === rideId ? incomingRequest : offerCache[rideId];
    if (isScheduledInvitation(offer) && offer.offerId) rememberOpened(offer.offerId);
    set({
      presentedOfferId: rideId,
      incomingRequest: null,
      selfSkippedRideUntil: without(selfSkippedRideUntil, rideId), // it is back after another offer took its place
    });
  };

/** Another offer takes the screen from this one: an invitation that the driver could not answer opens again. */
export const noteOfferReplaced =
  ({ get }: DispatchAccess) =>
  (rideId: string): void => {
    const offerId = get().offerCache[rideId]?.offerId;
    if (offerId) openedInvitations.delete(offerId);
  };

function rememberOpened(offerId: string): void {
  openedInvitations.delete(offerId);
  openedInvitations.add(offerId);
  const [oldest] = openedInvitations;
  if (openedInvitations.size > REMEMBERED_INVITATIONS) openedInvitations.delete(oldest);
}

/** The offer has left the screen: the next one may open. Another ride that is on screen by now stays. */
export function leavePresentedOffer({ get, set }: DispatchAccess, rideId?: string): void {
  const state = get();
  const { presentedOfferId, incomingRequest, offerCache } = state;
  if (rideId && presentedOfferId && presentedOfferId !== rideId) return;
  const waiting = incomingRequest && incomingRequest.id in offerCache ? incomingRequest : null;
  set({ presentedOfferId: null, incomingRequest: nextQueuedOffer(state) ?? waiting });
}

/** The newest record of an offer that waits or is on screen. */
export const peekOffer =
  ({ get }: Pick<DispatchAccess, 'get'>) =>
  (rideId: string): DispatchOffer | null => {
    const { incomingRequest, pendingRelayOffer, presentedOfferId, offerCache } = get();
    if (incomingRequest?.id === rideId) return incomingRequest;
    if (pendingRelayOffer?.id === rideId) return pendingRelayOffer;
    return presentedOfferId === rideId ? (offerCache[rideId] ?? null) : null;
  };
