import { useEffect } from 'react';
import { create } from 'zustand';
import { afterStartup } from '@/core/popups/queuedAlert';
import { logWarning } from '@/platform/log';

interface UnreadCounts {
  notifications: number;
  news: number;
  /** Unread changes of the rider's rides. */
  activity: number;
}

/** A copy of the counters, because badges are shown before the inbox and the news are loaded. */
const useCounts = create<UnreadCounts>()(() => ({ notifications: 0, news: 0, activity: 0 }));

let stores: ReturnType<typeof loadStores> | undefined;

/** The number on a badge. It is 0 until the first screen is shown, because the inbox is loaded only after that. */
export function useUnreadCount(kind: keyof UnreadCounts): number {
  useEffect(() => void followStores(), []);
  return useCounts((counts) => counts[kind]);
}

/**
 * Reads the counters from the server, unless they are fresh. Each home calls it whenever the user returns to it. Never
 * throws.
 */
export async function refreshUnreadCounts(): Promise<void> {
  const followed = await followStores();
  await Promise.all(followed?.map((store) => store.getState().fetchUnreadCount()) ?? []);
}

async function followStores() {
  await afterStartup();
  stores ??= loadStores();
  return stores.catch((error) => {
    stores = undefined; // the next call tries again
    logWarning('notifications', 'Không tải được mã hộp thư', error);
    return null;
  });
}

async function loadStores() {
  const [{ useNotificationStore }, { useNewsStore }] = await Promise.all([
    import('./store/notificationStore'),
    import('./news/newsStore'),
  ]);
  const copy = () => {
    const { unreadCount, activityUnreadCount } = useNotificationStore.getState();
    useCounts.setState({
      notifications: unreadCount,
      news: useNewsStore.getState().unreadCount,
      activity: activityUnreadCount,
    });
  };
  useNotificationStore.subscribe(copy);
  useNewsStore.subscribe(copy);
  copy();
  return [useNotificationStore, useNewsStore] as const;
}
