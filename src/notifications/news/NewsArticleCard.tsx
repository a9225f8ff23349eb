import { Pressable, StyleSheet, Text, View } from 'react-native';
import { formatDate } from '@/core/text/format';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { FeedImage } from '../feed/FeedImage';
import type { NewsArticle } from './newsService';
import { useIsUnread } from './newsStore';
import { newsSummary } from './newsSummary';

interface Props {
  article: NewsArticle;
  onPress: () => void;
}

/** An article in the driver's inbox. */
export function NewsArticleCard({ article, onPress }: Props) {
  const isUnread = useIsUnread(article);
  const summary = newsSummary(article);
  const date = formatDate(article.publishedAt);
  return (
    <Pressable
      role="button"
      aria-label={newsLabel(article, isUnread)}
      onPress={onPress}
      style={({ pressed }) => [styles.card, pressed && styles.pressed]}
    >
      <View style={styles.texts}>
        <View style={styles.heading}>
          <Text numberOfLines={2} style={styles.title}>
            {article.title}
          </Text>
          {isUnread && <View style={styles.dot} />}
        </View>
        {summary ? (
          <Text numberOfLines={2} style={APP_TEXT.body}>
            {summary}
          </Text>
        ) : null}
        {date ? <Text style={APP_TEXT.muted}>{date}</Text> : null}
      </View>
      <FeedImage imageUrl={article.imageUrl} style={styles.picture} />
    </Pressable>
  );
}

/** The text of a card for screen readers. They read nothing else of it. */
export const newsLabel = ({ title }: NewsArticle, isUnread: boolean): string =>
  isUnread ? `Tin tức: ${title}. Tin chưa đọc` : `Tin tức: ${title}`;

const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, flexDirection: 'row', alignItems: 'center', gap: SPACING.md, padding: SPACING.lg },
  pressed: { opacity: 0.8 },
  texts: { flex: 1, gap: SPACING.xs },
  heading: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  title: { ...APP_TEXT.heading, flexShrink: 1 },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: COLORS.primary },
  picture: { width: '28%', maxWidth: 104, aspectRatio: 1, borderRadius: 6 },
});
