import { useCallback, useEffect, useState } from 'react';
import { extractFormError } from '@/core/api/apiErrors';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import type { Feed } from '../feed/FeedList';
import type { AppNotification } from '../store/appNotification';
import { useNotificationStore } from '../store/notificationStore';

/** The notifications for a screen. They are read page by page, and again at each return unless they are fresh. */
export function useNotificationList(): Feed<AppNotification> {
  const begin = useFocusedRequestScope('notification-list');
  const items = useNotificationStore((state) => state.items);
  const isLoading = useNotificationStore((state) => state.loading);
  const hasFailed = useNotificationStore((state) => state.listFailed);
  const [latestLoad, setLatestLoad] = useState<Feed<AppNotification>['reading']>(null);

  const load = useCallback(
    async (kind: 'start' | 'refresh' | 'more') => {
      const isCurrent = begin();
      const { loading, fetchList } = useNotificationStore.getState();
      if (!isCurrent) return;
      if (loading) return setLatestLoad((running) => running ?? kind);
      setLatestLoad(kind);
      await fetchList({
        reset: kind !== 'more',
        force: kind === 'refresh',
        onError(error) {
          const text = extractFormError(error, 'Không tải được hộp thư.');
          if (text && isCurrent()) void showQueuedAlert('Chưa tải được thông báo', text, { isCurrent });
        },
      });
    },
    [begin],
  );
  useEffect(() => void load('start'), [load]);

  const loadMore = async () => {
    if (useNotificationStore.getState().nextCursor) await load('more');
  };
  return {
    items,
    reading: isLoading || !latestLoad ? (latestLoad ?? 'start') : null,
    failed: hasFailed ? (latestLoad === 'more' ? 'more' : 'start') : null,
    refresh: () => load('refresh'),
    loadMore,
    onEndReached() {
      if (!useNotificationStore.getState().listFailed) void loadMore();
    },
  };
}
