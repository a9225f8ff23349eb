/*
 * Wraps the notification endpoints of the server in typed calls. The reads check the untyped
 * answer before handing it on, and both counters share one function for that. `markRead` returns a
 * time from its answer, while the other marking calls ignore theirs. No state is kept here, and
 * failed requests reach the caller.
 */
import { fieldsOf, requireRows, textIn } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { pathId } from '@/core/api/pathId';
import { type AppNotification, readNotification } from './appNotification';

export interface NotificationPage {
  items: AppNotification[];
  nextCursor: string | null;
}

/** The notifications that the server keeps for the account. */
export const notificationService = {
  async list(take: number, cursor: string | null): Promise<NotificationPage> {
    // A null cursor adds no parameter, which asks for the first page.
    const params = { take, ...(cursor && { cursor }) };
    const { items, nextCursor } = fieldsOf((await apiClient.get<unknown>('/notifications/', { params })).data);
    return { items: requireRows(items, readNotification), nextCursor: textIn(nextCursor) };
  },

  unreadCount: (): Promise<number> => readCount('/notifications/unread-count'),
  activityUnreadCount: (): Promise<number> => readCount('/notifications/activity-unread-count'),

  /** Returns when it was first read, if the server says so. */
  async markRead(id: string): Promise<string | null> {
    const path = `/notifications/${pathId(id)}/read`;
    return textIn(fieldsOf((await apiClient.post<unknown>(path, undefined, { skipNetworkNotice: true })).data).readAt);
  },

  async markAllRead(signal?: AbortSignal): Promise<void> {
    await apiClient.post('/notifications/read-all', undefined, { signal });
  },

  async markActivityRead(): Promise<void> {
    await apiClient.post('/notifications/activity-read');
  },

  async markChatConversationRead(conversationId: string): Promise<void> {
    await apiClient.post('/notifications/chat-read', { conversationId });
  },
};

async function readCount(path: string): Promise<number> {
  const { count } = fieldsOf((await apiClient.get<unknown>(path)).data);
  // A missing count, 2.5 or the text "3" throws, so `readCounts` leaves the old counters standing.
  // A count of -1 passes and becomes 0 below.
  if (!Number.isInteger(count)) throw new Error('The answer holds no count.');
  return Math.max(0, count as number);
}
