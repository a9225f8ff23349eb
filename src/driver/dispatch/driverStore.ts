// `docs/structure.md` tells how an offer gets from the server to the screen, and how a shift goes on.

import { create } from 'zustand';
import { useRideNoticeStore } from '@/rides/live/rideNoticeStore';
import type { DispatchOffer, Ride } from '@/rides/record/ride';
import { stopLegacyActiveRideTracking } from '../position/legacyRideTracking';
import { endRide, keepReservation, promoteNextRide, setActiveRide } from './activeRide';
import { subscribe, unsubscribe } from './dispatchEvents';
import { type DispatchAccess, type DispatchState, NOTHING_DISPATCHED } from './dispatchState';
import { reconcileActiveRide } from './reconcileActiveRide';
import { endRestores, restoreOpenRide } from './restoreOpenRide';
import { dismissOffer, isSelfSkipped, markSelfSkipped, skipOffer } from './skipOffer';
import { endSyncs, noteOfferEnd, scheduleOfferSyncBurst, syncOffers } from './syncOffers';
import {
  forgetOffers,
  leavePresentedOffer,
  noteOfferReplaced,
  peekOffer,
  presentOffer,
  promoteNextOffer,
  takeOffer,
} from './takeOffer';

const operationsOf = (store: DispatchAccess) => {
  const { get, set } = store;
  return {
    subscribe: () => subscribe(store),
    unsubscribe: () => unsubscribe(store),

    ingestOffer: (offer: DispatchOffer) => set(takeOffer(get(), offer)),
    syncOffers: () => syncOffers(store),
    scheduleOfferSyncBurst: () => scheduleOfferSyncBurst(store),
    promoteNextIncomingIfIdle: () => set(promoteNextOffer(get())),
    dismissRequest: () => set({ incomingRequest: null }),
    markOfferPresented: (rideId: string) => set(presentOffer(get(), rideId)),
    noteOfferReplaced: (rideId: string) => noteOfferReplaced(get(), rideId),
    clearPresentedOffer(rideId?: string) {
      set(leavePresentedOffer(get(), rideId));
      void syncOffers(store);
    },
    peekOffer: (rideId: string) => peekOffer(get(), rideId),

    skipOffer: (rideId: string, offerId?: string | null) => skipOffer(store, rideId, offerId),
    dismissOfferLocally: (rideId: string, offerId?: string | null) => set(dismissOffer(get(), rideId, offerId)),
    markSelfSkipped: (rideId: string) => set(markSelfSkipped(get(), rideId)),
    isSelfSkipped: (rideId: string) => isSelfSkipped(get(), rideId),

    /** The driver accepts: until `endAcceptance`, no other offer opens and no sync takes this one off the screen. */
    beginAcceptance: (rideId: string) => set({ acceptingRideId: rideId }),
    endAcceptance(rideId: string) {
      if (get().acceptingRideId === rideId) set({ acceptingRideId: null });
      if (!(rideId in get().offerCache)) noteOfferEnd(rideId); // after a failed acceptance, it is still there
    },

    setActiveRide: (ride: Ride | null) => set(setActiveRide(get(), ride)),
    /** Takes the next ride out of the store. */
    releaseHeldRelayRide(): Ride | null {
      const { heldRelayRide } = get();
      if (heldRelayRide) set({ heldRelayRide: null });
      return heldRelayRide;
    },
    /** The active ride has ended: the next one takes its place. Returns the active ride after that. */
    promoteHeldRelayAfterComplete(endedId: string): Ride | null {
      const { change, underWay } = promoteNextRide(get(), endedId);
      set(change);
      return underWay;
    },
    releaseCancelledRide: (rideId: string) => set(endRide(get(), rideId)),
    keepReservation: (ride: Ride) => set(keepReservation(get(), ride)),
    /** The home has opened the found ride. */
    consumeFoundRide: () => set({ foundRideId: null }),
    reconcileActiveRide: () => reconcileActiveRide(store),
    restoreOpenRide: () => restoreOpenRide(store),

    /** For the next account: forgets offers and rides, and stops listening for them. */
    reset() {
      unsubscribe(store);
      endSyncs();
      endRestores();
      forgetOffers();
      set(NOTHING_DISPATCHED);
    },
  };
};

/** The driver's offers and rides, from the first offer until a ride is paid. Lives in memory only. */
export const useDriverStore = create<DispatchState & ReturnType<typeof operationsOf>>()((set, get) => ({
  ...NOTHING_DISPATCHED,
  ...operationsOf({ set, get }),
}));

useDriverStore.subscribe(({ activeRide }, before) => {
  if (activeRide && activeRide.id !== before.activeRide?.id) useRideNoticeStore.getState().onNextRide();
});

/** An update of the app may leave the recording of an earlier version running. The first change of the store ends it. */
const stopWaiting = useDriverStore.subscribe(() => {
  stopWaiting();
  void stopLegacyActiveRideTracking();
});
