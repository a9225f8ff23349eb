import type { ContactCursor } from './chatRecords';
import { type ContactUnreadKind, laterCursor, mergeContactUnread } from './contactUnreadRules';

/** What one party of a ride has not read yet of the other. */
export interface TripContactUnreadEntry {
  conversationId: string | null;
  /** Newest first, as are the calls. */
  messages: ContactCursor[];
  calls: ContactCursor[];
  /** Everything up to here is read. */
  readThrough: ContactCursor | null;
  /** When the server was last asked, on the clock of `performance.now()`; null: never. */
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

/** What is kept beside the entries from one `clear` to the next; what began under an earlier one is dropped. */
export interface UnreadSession {
  watchers: Map<string, number>; // by ride
  refreshes: Map<string, { controller: AbortController; done: Promise<void> }>; // by ride
  /** What came while a refresh runs, by conversation: its answer may be older, or name the ride's conversation first. */
  arrivals: Map<string, UnreadItem[]>;
  reads: Map<string, { upTo: ContactCursor; done: Promise<void> }>; // by conversation
  acknowledged: Map<string, ContactCursor>; // by conversation, as the server last said
  declinedCalls: Set<string>; // the ids of their lines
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

/** What the operations of `useTripContactUnreadStore` work on. */
export interface UnreadStoreAccess {
  entries(): UnreadEntries;
  change(change: (entries: UnreadEntries) => UnreadEntries): void;
  session(): UnreadSession;
}

const MOST_ENTRIES = 20;

/** Sets the entry of a ride. The rides read longest ago make room, unless somebody watches them. */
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

/** Everything up to the cursor is read. */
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

/** Sets what is kept of a conversation. The one that was set first makes room. */
export function setForConversation<Value>(map: Map<string, Value>, conversationId: string, value: Value): void {
  map.set(conversationId, value);
  const [oldest] = map.keys();
  if (map.size > MOST_CONVERSATIONS) map.delete(oldest);
}
