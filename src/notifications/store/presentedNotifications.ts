import { isSignOutInProgress } from '@/core/session/sessionRevision';
import { dismissNotification, shownNotifications } from '@/platform/notifications';
import { type NotificationData, readNotificationData } from './notificationData';

type ChatCriteria = Pick<NotificationData, 'notificationId' | 'conversationId' | 'rideId'>;

/**
 * Removes the chat notifications that match one of the criteria from the phone; without criteria, all of them. Never
 * throws.
 */
export async function dismissPresentedChatNotifications(criteria: ChatCriteria): Promise<void> {
  const wanted = Object.entries(criteria).filter(([, value]) => value) as [keyof ChatCriteria, string][];
  const isMeant = (data: NotificationData) =>
    data.notificationType === 'CHAT_MESSAGE' &&
    (wanted.length === 0 || wanted.some(([criterion, value]) => data[criterion] === value));

  const shown = await shownNotifications().catch(() => []);
  const meant = shown.filter(({ data }) => isMeant(readNotificationData(data)));
  await Promise.allSettled(meant.map(({ id }) => dismissNotification(id)));
}

/**
 * Called at sign-out: the notifications speak of the account, and a tap on one would lead the next account to something
 * that is not theirs.
 */
export async function dismissAccountNotifications(): Promise<void> {
  const shown = await shownNotifications();
  if (!isSignOutInProgress()) return; // the sign-out is over, and the list may hold notifications of the next account
  await Promise.allSettled(shown.map(({ id }) => dismissNotification(id)));
}
