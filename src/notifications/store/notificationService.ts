import { apiClient } from '@/core/api/apiClient';
import { pathId } from '@/core/api/pathId';
import { type AppNotification, readNotification } from './appNotification';

export interface NotificationPage {
  items: AppNotification[];
  nextCursor: string | null;
}

/** The notifications that the server keeps for the account. Failures pass on as the REST client raised them. */
export const notificationService = {
  async list(take: number, cursor: string | null): Promise<NotificationPage> {
    const { data } = await apiClient.get('/notifications/', { params: { take, ...(cursor && { cursor }) } });
    const { items, nextCursor } = (data ?? {}) as { items?: unknown; nextCursor?: unknown };
    return {
      items: (Array.isArray(items) ? items : []).map(readNotification).filter((item) => item !== null),
      nextCursor: typeof nextCursor === 'string' && nextCursor ? nextCursor : null,
    };
  },

  unreadCount: (): Promise<number> => readCount('/notifications/unread-count'),
  activityUnreadCount: (): Promise<number> => readCount('/notifications/activity-unread-count'),

  /** Answers the notification as it is now, if the server sends it. */
  async markRead(id: string): Promise<AppNotification | null> {
    const path = `/notifications/${pathId(id)}/read`;
    return readNotification((await apiClient.post(path, undefined, { skipNetworkNotice: true })).data);
  },

  async markAllRead(): Promise<void> {
    await apiClient.post('/notifications/read-all');
  },

  async markActivityRead(): Promise<void> {
    await apiClient.post('/notifications/activity-read');
  },

  async markChatConversationRead(conversationId: string): Promise<void> {
    await apiClient.post('/notifications/chat-read', { conversationId });
  },
};

async function readCount(path: string): Promise<number> {
  const { data } = await apiClient.get<{ count?: unknown } | null>(path);
  if (!Number.isInteger(data?.count)) throw new Error('The answer holds no count.');
  return Math.max(0, data?.count as number);
}
