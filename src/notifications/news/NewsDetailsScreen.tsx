import { type RouteProp, useRoute } from '@react-navigation/native';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import type { AppRoutes } from '@/core/screen/routes';
import { useServerRecord } from '@/core/screen/useServerRecord';
import { formatLongDate } from '@/core/text/format';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { FeedImage } from '../feed/FeedImage';
import { getNewsArticle, type NewsArticle } from './newsService';
import { useNewsStore } from './newsStore';

/** One article, read from the server at each visit. It counts as read once it is shown. */
export function NewsDetailsScreen() {
  const { id } = useRoute<RouteProp<AppRoutes, 'RiderNewsDetails' | 'DriverNewsDetails'>>().params.article;
  const article = useServerRecord({
    subject: id,
    read: ({ signal }) => readAndMark(id, signal),
    failure: { title: 'Chưa thể hoàn tất', text: 'Tin tức hiện chưa xem được.' },
  });

  if (!article.value)
    return <LoadingOrFailed failed={article.error !== null} retrying={article.loading} onRetry={article.refresh} />;
  return (
    <ScrollView contentContainerStyle={styles.content}>
      <Article {...article.value} />
    </ScrollView>
  );
}

async function readAndMark(id: string, signal: AbortSignal): Promise<NewsArticle> {
  const article = await getNewsArticle(id, signal);
  if (!signal.aborted) void useNewsStore.getState().markRead(article);
  return article;
}

function Article({ title, publishedAt, summary, content, imageUrl }: NewsArticle) {
  return (
    <View style={styles.article}>
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      <Text style={APP_TEXT.muted}>{formatLongDate(publishedAt)}</Text>
      {summary ? <Text style={styles.summary}>{summary}</Text> : null}
      <Text style={styles.text}>{content}</Text>
      <FeedImage imageUrl={imageUrl} style={styles.picture} />
    </View>
  );
}

const styles = StyleSheet.create({
  content: { ...SCREEN_CONTENT_STYLE, paddingHorizontal: SPACING.xl, paddingTop: SPACING.xxl },
  article: { gap: SPACING.md },
  title: { fontSize: 24, lineHeight: 32, fontWeight: '600', color: APP_UI.ink },
  summary: { ...APP_TEXT.body, fontWeight: '500' },
  text: { ...APP_TEXT.body, lineHeight: 24 },
  picture: { width: '100%', aspectRatio: 16 / 9, borderRadius: 18 },
});
