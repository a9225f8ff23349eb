import { create } from 'zustand';
import { callLineId } from './callLines';
import { newUnreadSession, type UnreadEntries, type UnreadStoreAccess } from './contactUnreadState';
import { applyReadReceipts, read } from './markContactRead';
import { receive, refresh } from './refreshContactUnread';

export type { TripContactUnreadEntry } from './contactUnreadState';

let session = newUnreadSession();

const operationsOf = (store: UnreadStoreAccess) => {
  const refreshRide = refresh(store);
  const stopRefreshing = () => {
    for (const { controller } of store.session().refreshes.values()) controller.abort();
  };
  return {
    /** Keeps the ride's numbers current until the answered function is called. */
    watch(rideId: string): () => void {
      const { watchers, refreshes } = store.session();
      watchers.set(rideId, (watchers.get(rideId) ?? 0) + 1);
      refreshRide(rideId);
      return () => {
        const left = (watchers.get(rideId) ?? 1) - 1;
        if (left > 0) {
          watchers.set(rideId, left);
        } else {
          watchers.delete(rideId);
          refreshes.get(rideId)?.controller.abort();
        }
      };
    },
    refresh: refreshRide,
    receive: receive(store),
    /** A declined call does not count as missed. */
    decline(callId: string): void {
      store.session().declinedCalls.add(callLineId(callId));
    },
    read: read(store),
    applyReadReceipts: applyReadReceipts(store),
    /** The app is back, or connected again. */
    refreshWatched(): void {
      for (const rideId of store.session().watchers.keys()) refreshRide(rideId, true);
    },
    stopRefreshing,
    /** At sign-out: what still runs changes nothing any more. */
    clear(): void {
      stopRefreshing();
      session = newUnreadSession();
      store.change(() => ({}));
    },
  };
};

/** Of each ride at hand: how many messages of the other party are unread, and how many of their calls were missed. */
export const useTripContactUnreadStore = create<{ entries: UnreadEntries } & ReturnType<typeof operationsOf>>()(
  (set, get) => ({
    entries: {},
    ...operationsOf({
      entries: () => get().entries,
      change: (change) => set({ entries: change(get().entries) }),
      session: () => session,
    }),
  }),
);
