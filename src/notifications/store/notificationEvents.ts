/*
 * Connects the inbox store to the socket and the app state for as long as a session is followed.
 * An arriving notification is read, checked for repetition and expiry, put into the store, and
 * then either marked as seen or announced with a sound. Counters are read again from the server
 * when the app becomes active and after unread ride activity. The function that ends all this is
 * held at module level, so there is one subscription at a time and `unsubscribeRealtime` needs
 * only `set`.
 */
import { isViewingConversation } from '@/chat/conversations/activeChatFocus';
import { bindTripContactUnread } from '@/chat/conversations/bindTripContactUnread';
import { followKnownThreads } from '@/chat/conversations/followKnownThreads';
import { fieldsOf, textIn } from '@/core/api/answerFields';
import { followSocket } from '@/core/api/followSocket';
import { getSocket } from '@/core/api/socket';
import { appState, onAppState } from '@/platform/appState';
import { useNotificationPrefsStore } from '../preferences/notificationPrefsStore';
import {
  type AppNotification,
  isNotificationExpired,
  isRideActivityNotification,
  readNotification,
  shouldPlayInboxSound,
} from './appNotification';
import { withNotification } from './arrivingNotification';
import { asReadHere, type InboxAccess, inboxMemory, noteCountChange } from './inboxState';
import { startNotificationExpiryCleanup } from './notificationExpiry';
import { notificationService } from './notificationService';
import { playNotifySound } from './notifySound';
import { dismissPresentedChatNotifications } from './presentedNotifications';
import { catchUp, fetchUnreadCount } from './readInbox';

/**
 * Limit for the remembered ids, so that the set does not grow throughout a long session.
 */
const REMEMBERED_ARRIVALS = 200;

let stopListening: (() => void) | null = null;

/** Follows the notifications on the session's socket, until `unsubscribeRealtime`. */
export const subscribeRealtime = (store: InboxAccess) => (): void => {
  const socket = getSocket();
  // The flag keeps a second call from adding another set of listeners, which would handle each
  // event twice. Without a socket nothing is marked, so a later call can still subscribe.
  if (store.get().subscribed || !socket) return;
  store.set({ subscribed: true });

  const stopFollowing = [
    followSocket(
      {
        'notification:new': (payload) => takeNotification(store, payload),
        'notification:chat-cleared': dismissChatOfRide,
      },
      () => void catchUp(store),
    ),
    onAppState((state) => {
      if (state === 'active') void fetchUnreadCount(store)({ force: true });
    }),
    startNotificationExpiryCleanup(store),
    bindTripContactUnread(socket),
    followKnownThreads(),
  ];
  stopListening = () => {
    for (const stop of stopFollowing) stop();
  };
  if (socket.connected) void fetchUnreadCount(store)({ force: true }); // otherwise `catchUp` does so once it connects
};

export const unsubscribeRealtime =
  ({ set }: Pick<InboxAccess, 'set'>) =>
  (): void => {
    // May be called without a subscription: there is nothing to stop then, and the flag is simply
    // false again.
    stopListening?.();
    stopListening = null;
    set({ subscribed: false });
  };

function takeNotification(store: InboxAccess, payload: unknown): void {
  const received = readNotification(payload);
  if (!received) return;
  // Has to run before the store is changed: it also looks for the id in the list, where the
  // notification itself would then be found and never count as new.
  const isNew = isFirstArrival(store, received);
  // A repeated notification may still be unread for the server. With the time of reading on this
  // phone filled in, it neither sounds nor is marked again.
  const notification = asReadHere(received);
  if (isNotificationExpired(notification)) return;
  const isUnread = !notification.readAt;

  store.set(withNotification(store.get(), notification));
  noteCountChange();
  // The line above has just stamped the counters as fresh, hence the forced reading.
  if (isUnread && isRideActivityNotification(notification)) void fetchUnreadCount(store)({ force: true });

  if (isUnwantedChat(notification)) {
    if (isUnread) markSeen(notification);
  } else if (isNew && isUnread && shouldPlayInboxSound(notification)) {
    // In the background, the push makes the sound, as loud as the phone is set.
    void playNotifySound(notification.recipientRole === 'DRIVER' ? 'driver' : 'rider', () => appState() === 'active');
  }
}

/** Whether the notification comes for the first time. The server may send it again. */
function isFirstArrival({ get }: InboxAccess, { id }: AppNotification): boolean {
  const { arrived } = inboxMemory;
  const isKnown = arrived.has(id) || get().items.some((item) => item.id === id);
  arrived.add(id);
  // A set keeps the order of insertion, so its first element is the oldest id. When the 201st id
  // is added, that one is dropped; an id that comes again keeps its old position.
  const [oldest] = arrived;
  if (arrived.size > REMEMBERED_ARRIVALS) arrived.delete(oldest);
  return !isKnown;
}

/** Whether the user is reading this conversation, or has turned chat notifications off. */
function isUnwantedChat({ type, data }: AppNotification): boolean {
  if (type !== 'CHAT_MESSAGE') return false;
  // An open conversation counts as seen only while the app is active. In the background, the
  // message stays unread unless chat notifications are off.
  const isSeen = isViewingConversation(data.conversationId) && appState() === 'active';
  return isSeen || !useNotificationPrefsStore.getState().chatNotifyEnabled;
}

/** Marks the message as read on the server, and removes it from the phone's own list. */
function markSeen({ id, rideId, data: { conversationId } }: AppNotification): void {
  // The whole conversation is marked where its id is known, otherwise just this notification.
  const marking = conversationId
    ? notificationService.markChatConversationRead(conversationId)
    : notificationService.markRead(id);
  // Nobody waits for the result, so a failure is dropped here instead of becoming an unhandled
  // rejection.
  marking.catch(() => {});
  void dismissPresentedChatNotifications({ notificationId: id, conversationId, rideId: rideId ?? undefined });
}

function dismissChatOfRide(payload: unknown): void {
  const rideId = textIn(fieldsOf(payload).rideId);
  if (rideId) void dismissPresentedChatNotifications({ rideId });
}
