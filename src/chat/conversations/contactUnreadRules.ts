import type { UserRole } from '@/core/config/appVariant';
import { chatCallHistory, isCallLine } from './callLines';
import type { ChatMessage, ContactCursor } from './chatRecords';

/** Counting stops here: the badge shows "99+". */
export const CONTACT_BADGE_LIMIT = 100;

export type ContactUnreadKind = 'message' | 'missedCall';

/** What a message counts as for the reader; null for their own messages and for answered calls. */
export function contactUnreadKind(
  message: Pick<ChatMessage, 'id' | 'senderRole' | 'body'>,
  role: UserRole,
): ContactUnreadKind | null {
  const ownSide = role === 'driver' ? 'DRIVER' : 'RIDER';
  if (!isCallLine(message)) return message.senderRole === ownSide ? null : 'message';
  const call = chatCallHistory(message, role);
  return call?.missed && call.senderRole !== ownSide ? 'missedCall' : null;
}

export const isAfterContactCursor = (item: ContactCursor, cursor: ContactCursor | null | undefined): boolean =>
  !cursor || item.createdAt > cursor.createdAt || (item.createdAt === cursor.createdAt && item.id > cursor.id);

export const laterCursor = (a: ContactCursor | null, b: ContactCursor | null): ContactCursor | null =>
  a && (!b || isAfterContactCursor(a, b)) ? a : b;

/** The items of both lists that are newer than the cursor, newest first and without duplicates. */
export function mergeContactUnread(
  current: readonly ContactCursor[],
  incoming: readonly ContactCursor[],
  cursor: ContactCursor | null,
): ContactCursor[] {
  const unread = [...current, ...incoming].filter((item) => isAfterContactCursor(item, cursor));
  return [...new Map(unread.map(({ id, createdAt }) => [id, { id, createdAt }])).values()]
    .sort((a, b) => (isAfterContactCursor(a, b) ? -1 : 1))
    .slice(0, CONTACT_BADGE_LIMIT);
}
