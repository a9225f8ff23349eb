import { MarkAllReadButton } from '@/ui/controls/MarkAllReadButton';
import { FeedList } from '../feed/FeedList';
import { NewsArticleCard } from './NewsArticleCard';
import type { NewsArticle } from './newsService';
import { useNewsStore } from './newsStore';
import { RiderNewsCard } from './RiderNewsCard';
import { useNewsArticles } from './useNewsArticles';

interface Props {
  isRider: boolean;
  onOpen: (article: NewsArticle) => void;
}

/** The news tab of the inbox. */
export function InboxNewsFeed({ isRider, onOpen }: Props) {
  const feed = useNewsArticles({ notifyErrors: true });
  const hasUnread = useNewsStore((state) => state.unreadCount > 0);
  const { markRead, markAllRead } = useNewsStore.getState();
  const Card = isRider ? RiderNewsCard : NewsArticleCard;

  const open = (article: NewsArticle) => {
    void markRead(article);
    onOpen(article);
  };
  const markAll = async (signal: AbortSignal) => {
    try {
      await markAllRead(feed.items, signal);
    } catch (error) {
      void feed.refresh(); // perhaps only the answer was lost, and the articles are marked
      throw error;
    }
  };
  return (
    <>
      <FeedList
        feed={feed}
        renderCard={(article) => <Card article={article} onPress={() => open(article)} />}
        emptyText="Chưa có tin tức"
        isRider={isRider}
        gap={18}
      />
      <MarkAllReadButton visible={hasUnread} presentation={isRider ? 'rider-floating' : undefined} onPress={markAll} />
    </>
  );
}
