import { serverNow } from '@/core/api/serverClock';
import { steadyNow } from '@/core/clock/steadyNow';
import type { DispatchOffer } from '@/rides/record/ride';
import { isScheduledInvitation } from '@/rides/schedule/rideStatusTexts';
import type { DispatchAccess, DispatchState } from './dispatchState';
import { decideOfferIngest, shouldAbortSyncOffers } from './offerRules';
import { skipKey } from './offerSkips';
import { syncOffers } from './offerSync';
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

/** Takes an offer in, from an event, a sync or the answer to going online. */
export const ingestOffer =
  ({ get, set }: DispatchAccess) =>
  (offer: DispatchOffer): void => {
    if (get().skippedOfferUntil[skipKey(offer.id, offer.offerId)] > steadyNow()) return;
    if (offerSecondsLeft(offer) === 0) return;
    const state = { ...get(), ...liveOffers(get()) };
    const { action } = decideOfferIngest(state, offer);
    if (action === 'ignore') return;

    arrivals.set(offer, serverNow());
    const change = { ...liveOffers(state), offerCache: { ...state.offerCache, [offer.id]: offer } };
    if (action === 'set_pending_relay' && !state.skippingOfferKey) change.pendingRelayOffer = offer;
    if (action === 'set_incoming' && !wasOpened(offer)) change.incomingRequest = offer;
    if (action === 'update_incoming') change.incomingRequest = { ...state.incomingRequest, ...offer };
    set(change);
  };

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
    const { incomingRequest, offerCache } = get();
    const offer = incomingRequest?.id === rideId ? incomingRequest : offerCache[rideId];
    if (isScheduledInvitation(offer) && offer.offerId) rememberOpened(offer.offerId);
    set({ presentedOfferId: rideId, incomingRequest: null });
  };

function rememberOpened(offerId: string): void {
  openedInvitations.delete(offerId);
  openedInvitations.add(offerId);
  const [oldest] = openedInvitations;
  if (openedInvitations.size > REMEMBERED_INVITATIONS) openedInvitations.delete(oldest);
}

/** The offer has left the screen: the next one may open. Another ride that is on screen by now stays. */
export const clearPresentedOffer =
  (store: DispatchAccess) =>
  (rideId?: string): void => {
    const state = store.get();
    const { presentedOfferId, incomingRequest } = state;
    if (!rideId || !presentedOfferId || presentedOfferId === rideId) {
      const waiting = incomingRequest && incomingRequest.id in state.offerCache ? incomingRequest : null;
      store.set({ presentedOfferId: null, incomingRequest: nextQueuedOffer(state) ?? waiting });
    }
    void syncOffers(store)();
  };

/** The newest record of an offer that waits or is on screen. */
export const peekOffer =
  ({ get }: Pick<DispatchAccess, 'get'>) =>
  (rideId: string): DispatchOffer | null => {
    const { incomingRequest, pendingRelayOffer, presentedOfferId, offerCache } = get();
    if (incomingRequest?.id === rideId) return incomingRequest;
    if (pendingRelayOffer?.id === rideId) return pendingRelayOffer;
    return presentedOfferId === rideId ? (offerCache[rideId] ?? null) : null;
  };
