import { useEffect } from 'react';
import { create } from 'zustand';
import { afterStartup } from '@/core/popups/queuedAlert';
import { logWarning } from '@/platform/log';

interface UnreadCounts {
  notifications: number;
  news: number;
  /** What has become of the rider's rides. */
  activity: number;
}

/** A copy of the counters for what stands before the inbox and the news are loaded. */
const useCounts = create<UnreadCounts>()(() => ({ notifications: 0, news: 0, activity: 0 }));

let stores: ReturnType<typeof loadStores> | undefined;

/** The number of a badge. It is 0 until the first screen stands: nothing of the inbox is loaded for it earlier. */
export function useUnreadCount(kind: keyof UnreadCounts): number {
  useEffect(() => void followStores(), []);
  return useCounts((counts) => counts[kind]);
}

/** Asks the server for the counters, unless they are fresh. For a home, at each return to it. Never fails. */
export async function refreshUnreadCounts(): Promise<void> {
  const followed = await followStores();
  await Promise.all(followed?.map((store) => store.getState().fetchUnreadCount()) ?? []);
}

async function followStores() {
  await afterStartup();
  stores ??= loadStores();
  return stores.catch((error) => {
    stores = undefined; // the next one who asks tries again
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
