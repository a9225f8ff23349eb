import { steadyNow } from '@/core/clock/steadyNow';
import type { AppNotification } from './appNotification';

/** What `useNotificationStore` holds beside its operations. */
export interface InboxState {
  /** Newest first, without chats, ride activity and what has expired. */
  items: AppNotification[];
  /** Where the next page begins; null at the end of the list. */
  nextCursor: string | null;
  unreadCount: number;
  /** Unread steps of rides: the badge of the rider's history. */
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
export interface InboxAccess {
  set: (change: Partial<InboxState>) => void;
  get: () => InboxState;
  subscribe: (listener: (now: InboxState, before: InboxState) => void) => () => void;
}

const FRESH_MS = 15_000;
const LONG_AGO = Number.NEGATIVE_INFINITY;

const freshMemory = () => ({
  /** Somebody has opened the list: it is kept current from then on. */
  listWanted: false,
  // Times of `steadyNow()`.
  listReadAt: LONG_AGO,
  countsReadAt: LONG_AGO,
  /** Raised whenever a counter changes: one that was being read meanwhile may not know of it. */
  countChanges: 0,
  countsReading: null as Promise<void> | null,
  /** What the user has read here, with the time. The server may not know it yet. */
  readHere: new Map<string, string>(),
  /** What has come by event, so that nothing sounds twice. */
  arrived: new Set<string>(),
});

/** Beside the state, since nothing is drawn from it. Another account gets another object: compare it after waiting. */
export let inboxMemory = freshMemory();

export function forgetInbox(): void {
  inboxMemory = freshMemory();
}

export const isFresh = (readAt: number): boolean => steadyNow() - readAt < FRESH_MS;

/** A counter was changed here in the way in which the server changes its own. */
export function noteCountChange(): void {
  inboxMemory.countChanges += 1;
  inboxMemory.countsReadAt = steadyNow();
}

/** List and counters may be old: the next caller reads them from the server. */
export function outdateInbox(): void {
  inboxMemory.countChanges += 1;
  inboxMemory.countsReadAt = LONG_AGO;
  inboxMemory.listReadAt = LONG_AGO;
}

/** The server may not know yet that the user has read it. */
export const asReadHere = (notification: AppNotification): AppNotification => ({
  ...notification,
  readAt: notification.readAt ?? inboxMemory.readHere.get(notification.id) ?? null,
});
