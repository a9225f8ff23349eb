import { isSignOutInProgress } from '@/core/session/sessionRevision';
import { dismissNotification, shownNotifications } from '@/platform/notifications';
import { type NotificationData, readNotificationData } from './notificationData';

type ChatCriteria = Pick<NotificationData, 'notificationId' | 'conversationId' | 'rideId'>;

/** Takes chat notifications off the phone that match one of the criteria; without any, all of them. Never fails. */
export async function dismissPresentedChatNotifications(criteria: ChatCriteria): Promise<void> {
  const wanted = Object.entries(criteria).filter(([, value]) => value) as [keyof ChatCriteria, string][];
  const isMeant = (data: NotificationData) =>
    data.notificationType === 'CHAT_MESSAGE' &&
    (wanted.length === 0 || wanted.some(([criterion, value]) => data[criterion] === value));

  const shown = await shownNotifications().catch(() => []);
  const meant = shown.filter(({ data }) => isMeant(readNotificationData(data)));
  await Promise.allSettled(meant.map(({ id }) => dismissNotification(id)));
}

/** At sign-out: they tell of the account, and a tap on one would lead whoever signs in next to what is not theirs. */
export async function dismissAccountNotifications(): Promise<void> {
  const shown = await shownNotifications();
  if (!isSignOutInProgress()) return; // a slow phone has listed those of the next account
  await Promise.allSettled(shown.map(({ id }) => dismissNotification(id)));
}
