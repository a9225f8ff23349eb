/*
 * Keeps the unread messages and missed calls of each ride up to date from two sources: answers of
 * the server and single messages passed to `receive`. Both write to the same entries, so an answer
 * is merged with what changed while it was on its way. During a refresh, `receive` also notes
 * messages in the session's `arrivals`, from which the refresh picks up those of its conversation.
 */
import { useAuthStore } from '@/core/session/authStore';
import { appState } from '@/platform/appState';
import type { ChatMessage, ContactCursor, ContactUnreadReply } from './chatRecords';
import { chatService } from './chatService';
import { contactUnreadKind, laterCursor, mergeContactUnread } from './contactUnreadRules';
import {
  EMPTY_ENTRY,
  setForConversation,
  type TripContactUnreadEntry,
  type UnreadItem,
  type UnreadSession,
  type UnreadStoreAccess,
  withEntry,
} from './contactUnreadState';

const FRESH_MS = 10_000;
const MOST_ARRIVALS = 200;

/** Reads the unread items of a ride from the server, unless that was done a moment ago. Never fails. */
export const refresh =
  (store: UnreadStoreAccess) =>
  async (rideId: string, force = false): Promise<void> => {
    // An entry can exist without ever having been fetched, for instance through `receive`. It then
    // counts as not fresh.
    const fetchedAt = store.entries()[rideId]?.fetchedAt ?? null;
    const isFresh = fetchedAt !== null && performance.now() - fetchedAt < FRESH_MS;
    // `force` skips only the age check; an inactive app still asks nothing.
    if (appState() !== 'active' || (isFresh && !force)) return;

    const session = store.session();
    const running = session.refreshes.get(rideId);
    // A second caller waits for the running request, even with `force`. An aborted one is not
    // joined but replaced.
    if (running && !running.controller.signal.aborted) return running.done;
    const controller = new AbortController();
    const done = readUnread(store, session, rideId, controller.signal);
    session.refreshes.set(rideId, { controller, done });
    await done;
    // An aborted refresh may end after its replacement has started, and must not remove that one.
    if (session.refreshes.get(rideId)?.done === done) session.refreshes.delete(rideId);
    // Arrivals of a conversation whose ride is still unknown are kept until the last refresh ends,
    // as any of them may name it.
    if (session.refreshes.size === 0) session.arrivals.clear();
  };

async function readUnread(store: UnreadStoreAccess, session: UnreadSession, rideId: string, signal: AbortSignal) {
  // Taken before the request is sent, to tell later which items are older than it.
  const before = store.entries()[rideId] ?? EMPTY_ENTRY;
  const reply = await chatService.contactUnread(rideId, signal).catch(() => null); // The next occasion reads again.
  // `fetchedAt` stays as it was, so a failed read does not make the entry look fresh.
  if (!reply || signal.aborted || session !== store.session()) return;

  const { conversationId } = reply;
  const missedCalls = reply.missedCalls.filter(({ id }) => !session.declinedCalls.has(id));
  const arrivals = (conversationId && session.arrivals.get(conversationId)) || [];
  // Reads the entry again instead of using `before`, because messages and read positions may have
  // changed during the request.
  store.change((entries) => {
    const entry = withReply(entries[rideId] ?? EMPTY_ENTRY, before, { ...reply, missedCalls }, arrivals);
    return withEntry(entries, rideId, entry, session);
  });
  if (conversationId) session.arrivals.delete(conversationId);
}

/** The answer, and what came after the request was sent. Other items that it lacks were read on another phone. */
function withReply(
  entry: TripContactUnreadEntry,
  before: TripContactUnreadEntry,
  reply: ContactUnreadReply,
  arrivals: UnreadItem[],
): TripContactUnreadEntry {
  // What the user has read here during the request stays read, even if the answer does not know it
  // yet.
  const readThrough = laterCursor(reply.readThrough, entry.readThrough);
  const known = new Set([...before.messages, ...before.calls].map(({ id }) => id));
  // The request was sent before the first message came.
  const isOutdated = reply.conversationId === null && entry.conversationId !== null;
  // Example: m1 and m2 were known, m3 came during the request, and the answer holds only m2. m3 is
  // kept because it was not known before, and m1 is dropped. An item that is in both the entry and
  // the arrivals is counted once, since the merge goes by id.
  const local = (items: ContactCursor[], kind: UnreadItem['kind']) => [
    ...items.filter(({ id }) => isOutdated || !known.has(id)),
    ...arrivals.filter((item) => item.kind === kind),
  ];
  return {
    conversationId: reply.conversationId ?? entry.conversationId,
    messages: mergeContactUnread(reply.unreadMessages, local(entry.messages, 'message'), readThrough),
    calls: mergeContactUnread(reply.missedCalls, local(entry.calls, 'missedCall'), readThrough),
    readThrough,
    fetchedAt: performance.now(),
  };
}

/** Counts a new message, if this phone knows its ride. */
export const receive =
  (store: UnreadStoreAccess) =>
  (message: ChatMessage, rideId?: string | null): void => {
    const { id, conversationId, createdAt } = message;
    const kind = contactUnreadKind(message, useAuthStore.getState().role);
    // Without a readable time, a message cannot be placed before or after the read position.
    if (!kind || !id || !conversationId || Number.isNaN(Date.parse(createdAt))) return;
    const session = store.session();
    if (session.declinedCalls.has(id)) return;
    // Noted before the ride is looked up, because the running refresh may be what links this
    // conversation to its ride.
    if (session.refreshes.size > 0) noteArrival(session, conversationId, { id, createdAt, kind });

    const entries = store.entries();
    // A link already stored in the entries wins over the ride named by the caller.
    const target = rideOfConversation(store, conversationId) ?? rideId;
    const isKnown = target && (entries[target] || session.watchers.has(target));
    const entry = (target && entries[target]) || EMPTY_ENTRY;
    // An entry that belongs to another conversation is left alone, so that the counts of two
    // conversations do not mix.
    if (!isKnown || (entry.conversationId !== null && entry.conversationId !== conversationId)) return;

    const list = kind === 'missedCall' ? 'calls' : 'messages';
    // A message at or before the read position is filtered out here, and a repeated one does not
    // raise the count.
    const counted = { ...entry, conversationId, [list]: mergeContactUnread(entry[list], [message], entry.readThrough) };
    store.change((current) => withEntry(current, target, counted, session));
  };

const rideOfConversation = (store: UnreadStoreAccess, conversationId: string) =>
  Object.entries(store.entries()).find(([, entry]) => entry.conversationId === conversationId)?.[0];

function noteArrival({ arrivals }: UnreadSession, conversationId: string, item: UnreadItem) {
  const others = (arrivals.get(conversationId) ?? []).filter(({ id }) => id !== item.id);
  // A repeated message moves to the end, and beyond 200 the earliest noted ones are dropped.
  setForConversation(arrivals, conversationId, [...others, item].slice(-MOST_ARRIVALS));
}
