import { create } from 'zustand';
import { useRideNoticeStore } from '@/rides/live/rideNoticeStore';
import { stopLegacyActiveRideTracking } from '../position/legacyRideTracking';
import { reconcileActiveRide } from './activeRide';
import { subscribe, unsubscribe } from './dispatchEvents';
import { type DispatchAccess, type DispatchState, NOTHING_DISPATCHED } from './dispatchState';
import {
  dismissRequest,
  forgetOffers,
  ingestOffer,
  leavePresentedOffer,
  markOfferPresented,
  noteOfferReplaced,
  peekOffer,
  promoteNextIncomingIfIdle,
} from './offerLanes';
import { dismissOfferLocally, isSelfSkipped, markSelfSkipped, skipOffer } from './offerSkips';
import { endSyncs, scheduleOfferSyncBurst, syncOffers } from './offerSync';
import { endRestores, restoreOpenRide } from './openRides';
import {
  keepReservation,
  promoteHeldRelayAfterComplete,
  releaseCancelledRide,
  releaseHeldRelayRide,
  setActiveRide,
} from './rideLanes';

const operationsOf = (store: DispatchAccess) => ({
  subscribe: subscribe(store),
  unsubscribe: unsubscribe(store),

  ingestOffer: ingestOffer(store),
  syncOffers: syncOffers(store),
  scheduleOfferSyncBurst: scheduleOfferSyncBurst(store),
  promoteNextIncomingIfIdle: promoteNextIncomingIfIdle(store),
  dismissRequest: dismissRequest(store),
  markOfferPresented: markOfferPresented(store),
  noteOfferReplaced: noteOfferReplaced(store),
  clearPresentedOffer(rideId?: string) {
    leavePresentedOffer(store, rideId);
    void syncOffers(store)();
  },
  peekOffer: peekOffer(store),

  skipOffer: skipOffer(store),
  dismissOfferLocally: dismissOfferLocally(store),
  markSelfSkipped: markSelfSkipped(store),
  isSelfSkipped: isSelfSkipped(store),

  /** The driver accepts: until `endAcceptance`, no other offer opens and no sync takes this one off the screen. */
  beginAcceptance: (rideId: string) => store.set({ acceptingRideId: rideId }),
  endAcceptance(rideId: string) {
    if (store.get().acceptingRideId === rideId) store.set({ acceptingRideId: null });
  },

  setActiveRide: setActiveRide(store),
  releaseHeldRelayRide: releaseHeldRelayRide(store),
  promoteHeldRelayAfterComplete: promoteHeldRelayAfterComplete(store),
  releaseCancelledRide: releaseCancelledRide(store),
  keepReservation: keepReservation(store),
  /** The found ride has been opened. */
  consumeFoundRide: () => store.set({ foundRideId: null }),
  reconcileActiveRide: reconcileActiveRide(store),
  restoreOpenRide: restoreOpenRide(store),

  /** For the next account: forgets offers and rides, and hears of none. */
  reset() {
    unsubscribe(store)();
    endSyncs();
    endRestores();
    forgetOffers();
    store.set(NOTHING_DISPATCHED);
  },
});

/** The driver's offers and rides, from the first offer until a ride is paid. Lives in memory only. */
export const useDriverStore = create<DispatchState & ReturnType<typeof operationsOf>>()((set, get) => ({
  ...NOTHING_DISPATCHED,
  ...operationsOf({ set, get }),
}));

useDriverStore.subscribe(({ activeRide }, before) => {
  if (activeRide && activeRide.id !== before.activeRide?.id) useRideNoticeStore.getState().noteNextRide();
});

/** An update of the app leaves an old recording running: the first sign of work ends it. */
const stopWaiting = useDriverStore.subscribe(() => {
  stopWaiting();
  void stopLegacyActiveRideTracking();
});
