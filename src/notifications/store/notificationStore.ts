import { create } from 'zustand';
import { useTripContactUnreadStore } from '@/chat/conversations/tripContactUnreadStore';
import { EMPTY_INBOX, forgetInbox, type InboxAccess, type InboxState } from './inboxState';
import { markActivityRead, markAllRead, markChatConversationRead, markRead } from './markNotifications';
import { subscribeRealtime, unsubscribeRealtime } from './notificationEvents';
import { fetchList, fetchUnreadCount } from './readInbox';

const operationsOf = (store: InboxAccess) => ({
  fetchList: fetchList(store),
  fetchUnreadCount: fetchUnreadCount(store),
  markRead: markRead(store),
  markAllRead: markAllRead(store),
  markActivityRead: markActivityRead(store),
  markChatConversationRead: markChatConversationRead(store),
  subscribeRealtime: subscribeRealtime(store),
  unsubscribeRealtime: unsubscribeRealtime(store),

  /** Empties the store for the next account. Answers that still come for this account are dropped. */
  clear() {
    unsubscribeRealtime(store)();
    forgetInbox();
    useTripContactUnreadStore.getState().clear();
    store.set(EMPTY_INBOX);
  },
});

/** The account's notifications and how many of them are unread. */
export const useNotificationStore = create<InboxState & ReturnType<typeof operationsOf>>()((set, get, api) => ({
  ...EMPTY_INBOX,
  ...operationsOf({ set, get, subscribe: api.subscribe }),
}));
