import { type AppNotification, isInboxExcludedNotification } from './appNotification';
import type { InboxState } from './inboxState';

/** The list and its counter after a notification has arrived, for the first time or again. */
export function withNotification(
  { items, unreadCount }: Pick<InboxState, 'items' | 'unreadCount'>,
  notification: AppNotification,
): Pick<InboxState, 'items' | 'unreadCount'> {
  if (isInboxExcludedNotification(notification)) return { items, unreadCount };
  const known = items.find(({ id }) => id === notification.id);
  const wasUnread = known !== undefined && !known.readAt;
  const isUnread = !notification.readAt;
  return {
    items: [notification, ...items.filter((item) => item !== known)],
    unreadCount: Math.max(0, unreadCount + Number(isUnread) - Number(wasUnread)),
  };
}
