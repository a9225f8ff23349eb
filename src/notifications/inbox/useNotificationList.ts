import { useCallback, useEffect, useState } from 'react';
import { extractFormError } from '@/core/api/apiErrors';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import type { FeedLoad } from '../feed/pages';
import { useNotificationStore } from '../store/notificationStore';

/** The notifications on a screen: read at each return to it, unless they are fresh, and page by page. */
export function useNotificationList() {
  const begin = useFocusedRequestScope('notification-list');
  const items = useNotificationStore((state) => state.items);
  const isLoading = useNotificationStore((state) => state.loading);
  const hasFailed = useNotificationStore((state) => state.listFailed);
  const [latestLoad, setLatestLoad] = useState<FeedLoad | null>(null);

  const load = useCallback(
    async (kind: FeedLoad) => {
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

  return {
    items,
    running: isLoading || !latestLoad ? (latestLoad ?? 'start') : null,
    failed: hasFailed ? (latestLoad ?? 'start') : null,
    refresh: () => load('refresh'),
    async loadMore({ retry = false } = {}) {
      const { nextCursor, listFailed } = useNotificationStore.getState();
      if (nextCursor && (retry || !listFailed)) await load('more');
    },
  };
}
