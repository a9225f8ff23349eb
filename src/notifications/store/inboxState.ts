import { steadyNow } from '@/core/clock/steadyNow';
import type { StoreAccess } from '@/core/storeAccess';
import type { AppNotification } from './appNotification';

/** The state of `useNotificationStore`, without its operations. */
export interface InboxState {
  /** Newest first, without chats, ride activity and what has expired. */
  items: AppNotification[];
  /** Where the next page begins; null at the end of the list. */
  nextCursor: string | null;
  unreadCount: number;
  /** Unread changes of rides, for the badge of the rider's history. */
  activityUnreadCount: number;
  /** A page is being read. */
  loading: boolean;
  /** Text of the last failure. */
  error: string | null;
  /** The last page could not be read. */
  listFailed: boolean;
  /** The inbox follows the session's socket. */
  subscribed: boolean;
}

export const EMPTY_INBOX: InboxState = {
  items: [],
  nextCursor: null,
  unreadCount: 0,
  activityUnreadCount: 0,
  loading: false,
  error: null,
  listFailed: false,
  subscribed: false,
};

/** What the operations of `useNotificationStore` work on. */
export interface InboxAccess extends StoreAccess<InboxState> {
  subscribe: (listener: (now: InboxState, before: InboxState) => void) => () => void;
}

const FRESH_MS = 15_000;
const LONG_AGO = Number.NEGATIVE_INFINITY;

const freshMemory = () => ({
  /** Set once the list has been opened. From then on it is kept up to date. */
  listWanted: false,
  // Times of `steadyNow()`.
  listReadAt: LONG_AGO,
  countsReadAt: LONG_AGO,
  /** Raised whenever a counter changes here, because a count that was requested before may not include the change. */
  countChanges: 0,
  countsReading: null as Promise<void> | null,
  /** When the user has read a notification on this phone, by id. The server may not know it yet. */
  readHere: new Map<string, string>(),
  /** Ids of the notifications that came by event, so that none makes a sound twice. */
  arrived: new Set<string>(),
});

/**
 * Not in the state, because nothing is drawn from it. Another account gets another object: compare it after each
 * `await`.
 */
export let inboxMemory = freshMemory();

export function forgetInbox(): void {
  inboxMemory = freshMemory();
}

export const isFresh = (readAt: number): boolean => steadyNow() - readAt < FRESH_MS;

/** To be called when a counter was changed here in the same way as on the server: it stays fresh. */
export function noteCountChange(): void {
  inboxMemory.countChanges += 1;
  inboxMemory.countsReadAt = steadyNow();
}

/** Makes the next caller read the list and the counters from the server. */
export function markInboxStale(): void {
  inboxMemory.countChanges += 1;
  inboxMemory.countsReadAt = LONG_AGO;
  inboxMemory.listReadAt = LONG_AGO;
}

/** Sets `readAt` if the user has read the notification on this phone, because the server may not know it yet. */
export const asReadHere = (notification: AppNotification): AppNotification => ({
  ...notification,
  readAt: notification.readAt ?? inboxMemory.readHere.get(notification.id) ?? null,
});
