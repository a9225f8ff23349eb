import { fieldsOf, textIn } from '@/core/api/answerFields';
import { followSocket } from '@/core/api/followSocket';
import { showRideNotice } from '@/rides/live/rideNoticeStore';
import { readRide } from '@/rides/record/readRide';
import { type DispatchAccess, without, withoutRide } from './dispatchState';
import { shouldIgnoreOfferRemoval } from './offerRules';
import { reconcileActiveRide } from './reconcileActiveRide';
import { nextMoment, restoreOpenRide } from './restoreOpenRide';
import { dismissOffer, isSelfSkipped } from './skipOffer';
import { endSyncs, noteOfferEnd, syncOffers } from './syncOffers';
import { promoteNextOffer, takeOffer } from './takeOffer';
import { takeRide } from './takeRide';

let stopFollowing: (() => void) | null = null;

/** Listens for offers and rides until `unsubscribe`, also after reconnections and on new sockets. */
export function subscribe(store: DispatchAccess): void {
  if (store.get().subscribed) return;
  store.set({ subscribed: true });
  stopFollowing = followSocket(
    {
      'ride:new': (event) => onNewOffer(store, event),
      'ride:taken': (event) => removeOffer(store, readRemoval(event)),
      'ride:offerExpired': (event) => endOffer(store, readRemoval(event)),
      'ride:updated': (event) => onRideUpdated(store, event),
    },
    () => void catchUp(store),
  );
  void syncOffers(store);
}

/** Also drops the answers that are still to come, so that they open no offer. */
export function unsubscribe({ get, set }: DispatchAccess): void {
  // The home calls this for offline drivers, too, and `nextMoment` would outdate the reading of their rides.
  if (!get().subscribed) return;
  nextMoment();
  endSyncs();
  stopFollowing?.();
  stopFollowing = null;
  set({ subscribed: false, skippedOfferUntil: {}, skippingOfferKey: null });
}

/** Events sent while the phone was offline are lost: rides may have ended, and the driver may have been given others. */
async function catchUp(store: DispatchAccess): Promise<void> {
  if (store.get().activeRide) await syncOffers(store); // offers first, because they last only seconds
  if (store.get().subscribed) await restoreOpenRide(store);
}

function onNewOffer(store: DispatchAccess, event: unknown): void {
  const offer = readRide(event);
  if (offer) store.set(takeOffer(store.get(), offer));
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

/** Returns false if the end of the offer does not concern this driver. */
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
    ...withoutRide(state, rideId, ['incomingRequest', 'presentedOfferId', 'pendingRelayOffer', 'heldRelayRide']),
  });
  store.set(promoteNextOffer(store.get()));
  void syncOffers(store);
  return true;
}

function endOffer(store: DispatchAccess, removal: Removal): void {
  const { rideId, offerId, isWithdrawn } = removal;
  const { presentedOfferId, incomingRequest } = store.get();
  const wasSeen = presentedOfferId === rideId || incomingRequest?.id === rideId;
  if (!removeOffer(store, removal)) return;
  if (isWithdrawn) store.set(dismissOffer(store.get(), rideId, offerId));
  if (!wasSeen || isSelfSkipped(store.get(), rideId)) return;
  showRideNotice(
    isWithdrawn
      ? { key: `${rideId}:ADMIN_CANCELLED`, variant: 'info', message: 'Chuyến đã được huỷ.' }
      : { key: `${rideId}:OFFER_EXPIRED`, variant: 'info', message: 'Yêu cầu chuyến đã hết hạn.' },
  );
}

function onRideUpdated(store: DispatchAccess, event: unknown): void {
  const ride = readRide(event);
  nextMoment();
  if (ride?.status === 'CANCELLED') noteOfferEnd(ride.id);
  // Without a record, the event says only that something has changed.
  const outdated = ride ? takeRide(store, ride) : 'activeRide';
  if (outdated === 'offers') void syncOffers(store);
  if (outdated === 'activeRide') void reconcileActiveRide(store);
  if (outdated === 'allRides') void restoreOpenRide(store);
}
