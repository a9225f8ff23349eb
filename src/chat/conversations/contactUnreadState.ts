import type { ContactCursor } from './chatRecords';
import { type ContactUnreadKind, laterCursor, mergeContactUnread } from './contactUnreadRules';

/** The other party's messages and missed calls that the user has not seen yet. */
export interface TripContactUnreadEntry {
  conversationId: string | null;
  /** Newest first, like `calls`. */
  messages: ContactCursor[];
  calls: ContactCursor[];
  /** Everything up to this message is read. */
  readThrough: ContactCursor | null;
  /** When the server was last asked (`performance.now()`); null if never. */
  fetchedAt: number | null;
}

export type UnreadEntries = Readonly<Record<string, TripContactUnreadEntry>>; // by ride

export const EMPTY_ENTRY: TripContactUnreadEntry = {
  conversationId: null,
  messages: [],
  calls: [],
  readThrough: null,
  fetchedAt: null,
};

/** What is kept beside the entries. `clear` replaces it, and results of requests from before that are dropped. */
export interface UnreadSession {
  watchers: Map<string, number>; // by ride
  refreshes: Map<string, { controller: AbortController; done: Promise<void> }>; // by ride
  /**
   * Messages that arrived during a refresh, by conversation. The refresh may have been answered before they came, or it
   * may be the first to tell which ride the conversation belongs to.
   */
  arrivals: Map<string, UnreadItem[]>;
  reads: Map<string, { upTo: ContactCursor; done: Promise<void> }>; // by conversation
  acknowledged: Map<string, ContactCursor>; // By conversation: up to here the server counts it as read.
  declinedCalls: Set<string>; // The ids of the lines about these calls.
}

export interface UnreadItem extends ContactCursor {
  kind: ContactUnreadKind;
}

export const newUnreadSession = (): UnreadSession => ({
  watchers: new Map(),
  refreshes: new Map(),
  arrivals: new Map(),
  reads: new Map(),
  acknowledged: new Map(),
  declinedCalls: new Set(),
});

/** How the operations of `useTripContactUnreadStore` reach its state. */
export interface UnreadStoreAccess {
  entries(): UnreadEntries;
  change(change: (entries: UnreadEntries) => UnreadEntries): void;
  session(): UnreadSession;
}

const MOST_ENTRIES = 20;

/**
 * Sets the entry of a ride. If there are too many, those read longest ago are removed, unless a screen watches them.
 */
export function withEntry(
  entries: UnreadEntries,
  rideId: string,
  entry: TripContactUnreadEntry,
  { watchers }: UnreadSession,
): UnreadEntries {
  const kept = { ...entries, [rideId]: entry };
  const surplus = Math.max(0, Object.keys(kept).length - MOST_ENTRIES);
  const age = (id: string) => kept[id].fetchedAt ?? -1;
  const idle = Object.keys(kept).filter((id) => id !== rideId && !watchers.has(id));
  for (const id of idle.sort((a, b) => age(a) - age(b)).slice(0, surplus)) delete kept[id];
  return kept;
}

/** Marks everything up to the cursor as read. */
export function readUpTo(entry: TripContactUnreadEntry, cursor: ContactCursor): TripContactUnreadEntry {
  const readThrough = laterCursor(cursor, entry.readThrough);
  return {
    ...entry,
    readThrough,
    messages: mergeContactUnread(entry.messages, [], readThrough),
    calls: mergeContactUnread(entry.calls, [], readThrough),
  };
}

const MOST_CONVERSATIONS = 20;

/** Sets the value of a conversation. If there are too many, the oldest is removed. */
export function setForConversation<Value>(map: Map<string, Value>, conversationId: string, value: Value): void {
  map.set(conversationId, value);
  const [oldest] = map.keys();
  if (map.size > MOST_CONVERSATIONS) map.delete(oldest);
}
