import { useCallback, useEffect, useState } from 'react';
import { extractFormError } from '@/core/api/apiErrors';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useVisit } from '@/core/screen/useVisit';
import { useLatest } from '@/platform/useLatest';
import { type FeedLoad, withNewStart, withNextPage } from '../feed/pages';
import { getNewsPage, type NewsPage } from './newsService';
import { useNewsStore } from './newsStore';

interface Feed extends NewsPage {
  running: FeedLoad | null;
  failed: FeedLoad | null;
}

const UNREAD_FEED: Feed = { items: [], nextCursor: null, running: 'start', failed: null };

interface Options {
  /** Asks the server at each return to the screen; else a page of the last minute will do. */
  refreshOnFocus?: boolean;
  /** Tells each failure in an alert. */
  notifyErrors?: boolean;
}

/** The news on a screen, read at each return to it and page by page. What is shown stays when a reading fails. */
export function useNewsArticles({ refreshOnFocus = false, notifyErrors = false }: Options = {}) {
  const begin = useVisit('news-articles');
  const [feed, setFeed] = useState(UNREAD_FEED);
  const latest = useLatest(feed);

  const load = useCallback(
    async (kind: FeedLoad) => {
      const visit = begin();
      if (!visit) return;
      const { isCurrent } = visit;
      setFeed((now) => ({ ...now, running: kind, failed: null }));
      if (kind === 'refresh') void useNewsStore.getState().fetchUnreadCount({ force: true }); // else it contradicts the list
      try {
        const isMore = kind === 'more';
        const page = await getNewsPage(
          isMore ? { cursor: latest.current.nextCursor } : { force: refreshOnFocus || kind === 'refresh' },
        );
        if (!isCurrent()) return;
        setFeed((now) => ({ ...(isMore ? withNextPage(now.items, page) : withNewStart(now, page)), ...RESTING }));
      } catch (error) {
        if (!isCurrent()) return;
        setFeed((now) => ({ ...now, running: null, failed: kind }));
        const text = extractFormError(error, FAILURES[kind]);
        if (text && notifyErrors) void showQueuedAlert('Chưa tải được tin tức', text, { isCurrent });
      }
    },
    [begin, latest, notifyErrors, refreshOnFocus],
  );
  useEffect(() => void load('start'), [load]);

  const { items, nextCursor, running, failed } = feed;
  return {
    items,
    running,
    failed,
    refresh: () => load('refresh'),
    /** Reads the next page, if there is one. After a failure only `retry` does. */
    async loadMore({ retry = false } = {}) {
      if (nextCursor && !running && (retry || !failed)) await load('more');
    },
  };
}

const RESTING = { running: null, failed: null };
const FAILURES: Record<FeedLoad, string> = {
  start: 'Không tải được tin tức.',
  refresh: 'Không tải được tin tức.',
  more: 'Không tải thêm được tin tức.',
};
