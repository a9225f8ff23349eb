/*
 * Moves the read position of a conversation in the local entries first, then reports it to the
 * server. At most one reporting loop runs per conversation and session: a later call only raises
 * the loop's `upTo` and shares its promise. The server's answer is stored in `acknowledged`, which
 * spares requests for positions that it already covers. After each wait the session is compared,
 * because a replaced one must not write to the store.
 */
import { appState } from '@/platform/appState';
import type { ChatReadReceipt, ContactCursor } from './chatRecords';
import { chatService } from './chatService';
import { isAfterContactCursor, laterCursor } from './contactUnreadRules';
import { EMPTY_ENTRY, readUpTo, setForConversation, type UnreadStoreAccess, withEntry } from './contactUnreadState';

const SEND_AGAIN_AFTER_MS = 2_000;

/** Marks everything up to this message as read, on this phone at once and then on the server. Never fails. */
export const read =
  (store: UnreadStoreAccess) =>
  async (conversationId: string, { id, createdAt }: ContactCursor, rideId?: string | null): Promise<void> => {
    if (appState() !== 'active' || id.startsWith('local-')) return;
    const cursor = { id, createdAt };
    const session = store.session();
    store.change((entries) => {
      const moved = withCursor(entries, conversationId, cursor);
      // A ride without an entry gets one here, which also links it to the conversation for later
      // lookups.
      const entry = rideId && { ...readUpTo(entries[rideId] ?? EMPTY_ENTRY, cursor), conversationId };
      return entry ? withEntry(moved, rideId, entry, session) : moved;
    });
    // With m7 acknowledged, marking the older m5 needs no request.
    if (!isAfterContactCursor(cursor, session.acknowledged.get(conversationId))) return;

    const running = session.reads.get(conversationId);
    if (running) {
      running.upTo = laterCursor(cursor, running.upTo) ?? cursor;
      return running.done;
    }
    const reading = { upTo: cursor, done: Promise.resolve() };
    // Registered before the loop starts, so that later calls find this object and can raise its
    // `upTo`.
    session.reads.set(conversationId, reading);
    reading.done = tellServer(store, conversationId, reading)
      .catch(() => {}) // The request for the next message includes this one.
      .finally(() => session.reads.delete(conversationId));
    return reading.done;
  };

async function tellServer(store: UnreadStoreAccess, conversationId: string, reading: { upTo: ContactCursor }) {
  const session = store.session();
  let leftBehind: ContactCursor | null = null;
  while (session === store.session() && appState() === 'active') {
    const sent = reading.upTo;
    const { readThrough } = await chatService.markMessagesRead(conversationId, sent.id);
    if (session !== store.session()) return;
    setForConversation(session.acknowledged, conversationId, readThrough);
    store.change((entries) => withCursor(entries, conversationId, readThrough));

    if (!isAfterContactCursor(reading.upTo, readThrough)) return;
    // Compared by identity: `laterCursor` returns the same object unless a later position came in.
    // A raised position is sent without a pause.
    if (reading.upTo !== sent) continue;
    if (leftBehind === sent) return; // The server has refused this position twice, so its own one counts.
    // If m5 is sent and the server answers m3, m5 is sent once more after 2 seconds. If the answer
    // is still m3, the loop ends. A newer m6 gets two tries of its own.
    leftBehind = sent;
    await new Promise((resolve) => setTimeout(resolve, SEND_AGAIN_AFTER_MS));
  }
}

/** Applies an answer by which the server has marked whole conversations as read. */
export const applyReadReceipts =
  (store: UnreadStoreAccess) =>
  (receipts: ChatReadReceipt[]): void =>
    store.change((entries) =>
      receipts
        .filter(({ rideId, conversationId }) => entries[rideId]?.conversationId === conversationId)
        .reduce((moved, { conversationId, readThrough }) => withCursor(moved, conversationId, readThrough), entries),
    );

/**
 * Cannot move a position back, since `readUpTo` keeps the later one. An older answer from the
 * server therefore does no harm.
 */
const withCursor = (entries: ReturnType<UnreadStoreAccess['entries']>, conversationId: string, cursor: ContactCursor) =>
  Object.fromEntries(
    Object.entries(entries).map(([rideId, entry]) => [
      rideId,
      entry.conversationId === conversationId ? readUpTo(entry, cursor) : entry,
    ]),
  );
