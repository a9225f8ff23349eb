import { usePagedList } from '@/core/screen/usePagedList';
import { getNewsPage } from './newsService';
import { useNewsStore } from './newsStore';

/** The news for a screen. With `notifyErrors`, failures show an alert. */
export function useNewsArticles({ notifyErrors = false } = {}) {
  const feed = usePagedList({
    subject: 'news-articles',
    readPage: (cursor, { signal }) => getNewsPage(cursor, signal),
    failureText: 'Không tải được tin tức.',
    nextPageFailureText: 'Không tải thêm được tin tức.',
    alertTitle: notifyErrors ? 'Chưa tải được tin tức' : undefined,
  });
  return {
    ...feed,
    refresh() {
      void useNewsStore.getState().fetchUnreadCount({ force: true }); // an old count would contradict the new list
      return feed.refresh();
    },
  };
}
