/*
 * Takes expired notifications out of the store with a single timer, set by the server's clock to
 * the earliest expiry in the list. Each pruning and each change of the list sets it anew; while
 * the app is not active, no timer runs.
 */
import { serverNow } from '@/core/api/serverClock';
import { appState, onAppState } from '@/platform/appState';
import { isNotificationExpired, notificationExpiryAt } from './appNotification';
import { type InboxAccess, inboxMemory } from './inboxState';

export function pruneExpiredNotifications({ get, set }: InboxAccess): void {
  const { items, unreadCount } = get();
  const expired = items.filter((item) => isNotificationExpired(item));
  if (expired.length === 0) return;
  // A count requested before this may still include the expired ones.
  inboxMemory.countChanges += 1;
  set({
    items: items.filter((item) => !expired.includes(item)),
    unreadCount: Math.max(0, unreadCount - expired.filter(({ readAt }) => !readAt).length),
  });
}

/** Removes each notification when it expires, or on the return to the app if it has expired in the background. */
export function startNotificationExpiryCleanup(store: InboxAccess): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;

  const schedule = () => {
    clearTimeout(timer);
    if (appState() !== 'active') return;
    const expiries = store
      .get()
      .items.map(notificationExpiryAt)
      .filter((expiry) => expiry !== null);
    // With expiries in 5 and 20 seconds it waits 5; one already past gives 0 instead of a negative
    // delay.
    if (expiries.length > 0) timer = setTimeout(prune, Math.max(0, Math.min(...expiries) - serverNow()));
  };
  const prune = () => {
    pruneExpiredNotifications(store);
    schedule();
  };

  const stopFollowing = [
    store.subscribe((now, before) => {
      // Compares the arrays by identity, so changes of counters or flags alone leave the timer as
      // it is.
      if (now.items !== before.items) schedule();
    }),
    onAppState(prune),
  ];
  prune();
  return () => {
    clearTimeout(timer);
    for (const stop of stopFollowing) stop();
  };
}
