import type { AppHooks } from '@/core/hooks';
import { logWarning } from '@/platform/log';
import { selectPreferenceAccount } from './preferences/selectPreferenceAccount';

const inbox = async () => (await import('./store/notificationStore')).useNotificationStore.getState();
const preferences = () => import('./preferences/accountPreferencesSync');
const news = async () => (await import('./news/newsStore')).useNewsStore.getState();
const push = () => import('./push/pushRegistration');

let openPending = () => {}; // before push messages are registered, there is no tap to open
let followsInbox = false;

/** The hooks that notifications fill. Their code is loaded when it is first needed. */
export const notificationHooks = {
  followInbox() {
    followsInbox = true;
    withInbox(({ subscribeRealtime }) => subscribeRealtime());
  },
  leaveInbox: () => withInbox(({ unsubscribeRealtime }) => unsubscribeRealtime()),
  dismissNotifications: async () => (await import('./store/presentedNotifications')).dismissAccountNotifications(),
  clearInbox: () => withInbox(({ clear }) => clear()),
  clearNews() {
    const clear = async () => (await news()).clear();
    clear().catch(() => {}); // a store that was never loaded holds nothing
  },
  conversationRead: (conversationId) =>
    withInbox(({ markChatConversationRead }) => void markChatConversationRead(conversationId)),
  playNotifySound: async (...sound) => (await import('./store/notifySound')).playNotifySound(...sound),

  selectPreferenceAccount,
  flushPreferences: async (token) => (await preferences()).flushPendingAccountPreferences(token),

  async registerPush() {
    openPending = (await import('./push/notificationNavigation')).flushPendingNotificationDestination;
    await (await push()).registerRelayPushNotifications();
  },
  unregisterPush: async () => (await push()).unregisterRelayPushToken(),
  finishPushRemoval: async () => (await import('./push/pushTokenRelease')).finishPushTokenRelease(),
  openPendingNotification: () => openPending(),
} satisfies Partial<AppHooks>;

/** Keeps the order of the calls. An inbox that was never followed is empty, so nothing is loaded for it. */
function withInbox(change: (store: Awaited<ReturnType<typeof inbox>>) => void): void {
  if (!followsInbox) return;
  inbox().then(change, (error) => logWarning('notifications', 'Không tải được mã hộp thư', error));
}
