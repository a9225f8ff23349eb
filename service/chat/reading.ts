// How far each party has read.
import type { Account } from '../base/accounts.ts';
import { refuse } from '../base/refusal.ts';
import { type Conversation, type Cursor, type Message, messagesFor, sideOf } from './conversation.ts';

/** Marks everything up to this message as read. The cursor never moves back. */
export function markRead(account: Account, conversation: Conversation, messageId: string): Cursor {
  // The search covers what messagesFor gives this account, so a message outside that list gets the
  // same 404 as an unknown id.
  const message = messagesFor(account, conversation).find(({ id }) => id === messageId);
  if (!message) refuse(404, 'Không tìm thấy tin nhắn.');
  const known = conversation.readThrough.get(account.id);
  // With a cursor at 10:05, marking a message of 10:03 keeps 10:05. The caller gets the cursor
  // that holds, which may be later than the message it named.
  const readThrough = known && !isAfter(message, known) ? known : cursorOf(message);
  conversation.readThrough.set(account.id, readThrough);
  return readThrough;
}

/** Marks everything as read. Returns null if there are no messages. */
export function markAllRead(account: Account, conversation: Conversation): Cursor | null {
  // Relies on messagesFor listing the newest message last.
  const latest = messagesFor(account, conversation).at(-1);
  return latest ? markRead(account, conversation, latest.id) : null;
}

/**
 * Without a cursor everything counts as unread. Call lines and the account's own messages stay out
 * of unreadMessages, and a missed call counts only for the side that did not make it.
 */
export function unreadOf(account: Account, conversation: Conversation) {
  const readThrough = conversation.readThrough.get(account.id);
  const unread = messagesFor(account, conversation).filter((message) => !readThrough || isAfter(message, readThrough));
  const ownSide = sideOf(account);
  return {
    readThrough: readThrough ?? null,
    unreadMessages: unread.filter((message) => !isCallLine(message) && message.senderRole !== ownSide).map(cursorOf),
    missedCalls: unread.filter(({ missedCallFrom }) => missedCallFrom && missedCallFrom !== ownSide).map(cursorOf),
  };
}

const isCallLine = ({ id }: Message) => id.startsWith('call-');
const cursorOf = ({ id, createdAt }: Cursor): Cursor => ({ id, createdAt });
/**
 * Messages of the same moment are ordered by id, so reading the first of two still leaves the
 * second unread.
 */
const isAfter = (a: Cursor, b: Cursor) => a.createdAt > b.createdAt || (a.createdAt === b.createdAt && a.id > b.id);
