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
    /** Keeps the ride's counts up to date until the returned function is called. */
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
    /** To be called after the return to the app and after a reconnection. */
    refreshWatched(): void {
      for (const rideId of store.session().watchers.keys()) refreshRide(rideId, true);
    },
    stopRefreshing,
    /** To be called at the sign-out. Requests that are still running change nothing after that. */
    clear(): void {
      stopRefreshing();
      session = newUnreadSession();
      store.change(() => ({}));
    },
  };
};

/** The unread messages and missed calls of the rides that this phone knows. */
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
