import { fieldsOf, textIn } from '@/core/api/answerFields';
import { followSocket } from '@/core/api/followSocket';
import { useAuthStore } from '@/core/session/authStore';
import { showRideNotice } from '@/rides/live/rideNoticeStore';
import { readRide } from '@/rides/record/readRide';
import type { Ride } from '@/rides/record/ride';
import { isOlderRecord } from '@/rides/store/recordOrder';
import { reconcileActiveRide } from './activeRide';
import { tellOfCancellation } from './cancellationNotice';
import { type DispatchAccess, leaving, without } from './dispatchState';
import { ingestOffer, promoteNextIncomingIfIdle } from './offerLanes';
import { shouldIgnoreOfferRemoval } from './offerRules';
import { dismissOfferLocally, isSelfSkipped } from './offerSkips';
import { endSyncs, noteOfferEnd, syncOffers } from './offerSync';
import { noteRideUpdate, restoreOpenRide } from './openRides';
import { afterRideUpdate } from './rideUpdate';

let stopFollowing: (() => void) | null = null;

/** Hears of offers and rides until `unsubscribe`, across reconnections and new sockets. */
export const subscribe = (store: DispatchAccess) => (): void => {
  if (store.get().subscribed) return;
  store.set({ subscribed: true });
  stopFollowing = followSocket(
    {
      'ride:new': (event) => takeOffer(store, event),
      'ride:taken': (event) => removeOffer(store, readRemoval(event)),
      'ride:offerExpired': (event) => endOffer(store, readRemoval(event)),
      'ride:updated': (event) => updateRide(store, event),
    },
    () => void catchUp(store),
  );
  void syncOffers(store)();
};

/** An offer that is still on its way opens nothing any more. */
export const unsubscribe =
  ({ get, set }: DispatchAccess) =>
  (): void => {
    if (!get().subscribed) return; // the home says so of each driver who is offline, while it reads their rides
    noteRideUpdate();
    endSyncs();
    stopFollowing?.();
    stopFollowing = null;
    set({ subscribed: false, skippedOfferUntil: {}, skippingOfferKey: null });
  };

/** While the line was lost, rides may have ended, and others may have become the driver's. */
async function catchUp(store: DispatchAccess): Promise<void> {
  if (store.get().activeRide) await syncOffers(store)(); // an offer does not wait for the list of all rides
  if (store.get().subscribed) await restoreOpenRide(store)();
}

function takeOffer(store: DispatchAccess, event: unknown): void {
  const offer = readRide(event);
  if (offer) ingestOffer(store)(offer);
}

interface Removal {
  rideId: string;
  offerId: string | null;
  isWithdrawn: boolean;
}

function readRemoval(event: unknown): Removal {
  const { rideId, offerId, reason } = fieldsOf(event);
  return { rideId: textIn(rideId) ?? '', offerId: textIn(offerId), isWithdrawn: reason === 'ADMIN_CANCELLED' };
}

/** Answers whether the offer was this driver's to lose. */
function removeOffer(store: DispatchAccess, removal: Removal): boolean {
  const { rideId, offerId } = removal;
  const state = store.get();
  const { activeRide, heldRelayRide, offerCache, incomingRequest, pendingRelayOffer } = state;
  const lanes = [offerCache[rideId], incomingRequest, pendingRelayOffer];
  const currentOffer = lanes.find((offer) => offer?.id === rideId) ?? null;
  if (!rideId || shouldIgnoreOfferRemoval({ activeRide, heldRelayRide, currentOffer }, removal)) return false;

  noteOfferEnd(rideId, offerId);
  store.set({
    offerCache: without(offerCache, rideId),
    ...leaving(state, rideId, ['incomingRequest', 'presentedOfferId', 'pendingRelayOffer', 'heldRelayRide']),
  });
  promoteNextIncomingIfIdle(store)();
  void syncOffers(store)();
  return true;
}

function endOffer(store: DispatchAccess, removal: Removal): void {
  const { rideId, offerId, isWithdrawn } = removal;
  const { presentedOfferId, incomingRequest } = store.get();
  const wasSeen = presentedOfferId === rideId || incomingRequest?.id === rideId;
  if (!removeOffer(store, removal)) return;
  if (isWithdrawn) dismissOfferLocally(store)(rideId, offerId);
  if (!wasSeen || isSelfSkipped(store)(rideId)) return;
  showRideNotice(
    isWithdrawn
      ? { key: `${rideId}:ADMIN_CANCELLED`, variant: 'info', message: 'Chuyến đã được huỷ.' }
      : { key: `${rideId}:OFFER_EXPIRED`, variant: 'info', message: 'Yêu cầu chuyến đã hết hạn.' },
  );
}

function updateRide(store: DispatchAccess, event: unknown): void {
  const ride = readRide(event);
  if (!ride) {
    void reconcileActiveRide(store)(); // something has changed, and the event does not tell what
    return;
  }
  takeRideUpdate(store, ride);
}

function takeRideUpdate(store: DispatchAccess, ride: Ride): void {
  const before = store.get();
  const known = [before.activeRide, before.heldRelayRide].find((own) => own?.id === ride.id);
  if (known && isOlderRecord(ride, known)) return;

  noteRideUpdate();
  if (ride.status === 'CANCELLED') noteOfferEnd(ride.id);
  const { state, then } = afterRideUpdate(before, ride, useAuthStore.getState().profile?.id);
  tellOfCancellation(before, ride);
  store.set(state);
  if (then === 'sync') void syncOffers(store)();
  if (then === 'reconcile') void reconcileActiveRide(store)();
  if (then === 'restore') void restoreOpenRide(store)();
}
