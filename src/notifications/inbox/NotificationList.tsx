import { MarkAllReadButton } from '@/ui/controls/MarkAllReadButton';
import { FeedList } from '../feed/FeedList';
import type { AppNotification } from '../store/appNotification';
import { useNotificationStore } from '../store/notificationStore';
import { NotificationCard } from './NotificationCard';
import { RiderNotificationCard } from './RiderNotificationCard';
import { useNotificationList } from './useNotificationList';

interface Props {
  isRider: boolean;
  onOpen: (notification: AppNotification) => void;
}

/** The notifications tab of the inbox. */
export function NotificationList({ isRider, onOpen }: Props) {
  const feed = useNotificationList();
  const hasUnread = useNotificationStore((state) => state.unreadCount > 0);
  const { markRead, markAllRead } = useNotificationStore.getState();
  const Card = isRider ? RiderNotificationCard : NotificationCard;

  const open = (notification: AppNotification) => {
    if (!notification.readAt) void markRead(notification.id);
    onOpen(notification);
  };
  return (
    <>
      <FeedList
        feed={feed}
        renderCard={(item) => <Card item={item} onPress={() => open(item)} />}
        emptyText="Chưa có thông báo"
        isRider={isRider}
      />
      <MarkAllReadButton
        visible={hasUnread}
        presentation={isRider ? 'rider-floating' : undefined}
        onPress={markAllRead}
      />
    </>
  );
}
