import { currentCall } from '@/chat/calls/voiceCallStore';
import { isViewingConversation } from '@/chat/conversations/activeChatFocus';
import type { DeviceNotification } from '@/platform/notifications';
import { useNotificationPrefsStore } from '../preferences/notificationPrefsStore';
import { readNotificationData } from '../store/notificationData';

/**
 * Whether the phone shows a notification that arrives while the app is open. It does not if a screen already says the
 * same.
 */
export function handleNotification({ data }: DeviceNotification): boolean {
  const { type, notificationType, callId, conversationId } = readNotificationData(data);
  if (type === 'NEARBY_OFFER' || type === 'RIDE_PROXIMITY') return false;
  if (callId && callId === currentCall()?.id) return false;
  if (notificationType === 'RIDE_STATUS_UPDATED') return false;
  if (notificationType !== 'CHAT_MESSAGE') return true;
  return !isViewingConversation(conversationId) && useNotificationPrefsStore.getState().chatNotifyEnabled;
}
