import { extractFormError, isOutcomeUnknown } from '@/core/api/apiErrors';
import type { AppNotification } from './appNotification';
import { type InboxAccess, inboxMemory, markInboxStale, noteCountChange } from './inboxState';
import { notificationService } from './notificationService';
import { dismissPresentedChatNotifications } from './presentedNotifications';
import { catchUp, fetchUnreadCount } from './readInbox';

/**
 * Marks one notification as read, on this phone at once. Never throws: after a failure, the next reading brings the
 * state of the server.
 */
export const markRead =
  (store: InboxAccess) =>
  async (id: string): Promise<void> => {
    const { get, set } = store;
    const memory = inboxMemory;
    if (get().items.some((item) => item.id === id && !item.readAt)) {
      noteCountChange();
      set({ items: readHere(get().items, [id]), unreadCount: Math.max(0, get().unreadCount - 1) });
    }
    try {
      const readAt = await notificationService.markRead(id);
      if (memory !== inboxMemory) return;
      if (readAt) set({ items: get().items.map((item) => (item.id === id ? { ...item, readAt } : item)) });
      noteCountChange(); // counters that are just being read may still hold this notification
    } catch (error) {
      if (memory !== inboxMemory) return;
      memory.readHere.delete(id);
      markInboxStale();
      set({ error: extractFormError(error, 'Không đánh dấu đã đọc.') });
    }
  };

/**
 * Marks all listed notifications as read. What comes while it runs stays unread. After a failure the server is read
 * again; if only the answer was lost, nothing is thrown.
 */
export const markAllRead =
  (store: InboxAccess) =>
  async (signal?: AbortSignal): Promise<void> => {
    const { get, set } = store;
    const memory = inboxMemory;
    const listed = get().items.map(({ id }) => id);
    try {
      await notificationService.markAllRead(signal);
    } catch (error) {
      if (memory !== inboxMemory) throw error;
      const caughtUp = catchUp(store);
      if (!isOutcomeUnknown(error)) throw error;
      await caughtUp;
      if (memory !== inboxMemory || get().unreadCount > 0) throw error;
      return;
    }
    if (memory !== inboxMemory) return;
    const items = readHere(get().items, listed);
    set({ items, unreadCount: items.filter(({ readAt }) => !readAt).length });
    markInboxStale();
    await fetchUnreadCount(store)({ force: true });
  };

/** Called when the rider has looked at the history. Never throws. */
export const markActivityRead =
  ({ set }: InboxAccess) =>
  async (): Promise<void> => {
    const memory = inboxMemory;
    try {
      await notificationService.markActivityRead();
    } catch {
      return;
    }
    if (memory !== inboxMemory) return;
    noteCountChange();
    set({ activityUnreadCount: 0 });
  };

/** Called when the messages of a conversation have been seen, here or through an accepted call. Never throws. */
export const markChatConversationRead =
  (store: InboxAccess) =>
  async (conversationId: string): Promise<void> => {
    const memory = inboxMemory;
    const isMarked = await notificationService.markChatConversationRead(conversationId).then(
      () => true,
      () => false,
    );
    if (memory !== inboxMemory) return;
    if (isMarked) void dismissPresentedChatNotifications({ conversationId });
    void fetchUnreadCount(store)({ force: true }); // the server may count chats, too
  };

function readHere(items: AppNotification[], ids: string[]): AppNotification[] {
  const readAt = new Date().toISOString();
  const read = new Set(ids);
  return items.map((item) => {
    if (item.readAt || !read.has(item.id)) return item;
    inboxMemory.readHere.set(item.id, readAt);
    return { ...item, readAt };
  });
}
