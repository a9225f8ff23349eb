/*
 * Draws one news article as a pressable card whose layout depends on whether the article has a
 * picture. The unread state combines the server's `readAt` with the ids read on this phone, so the
 * dot goes as soon as the store marks the article, before the server answers. The card marks
 * nothing itself; a press goes to `onPress`.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { formatDate } from '@/core/text/format';
import { RiderGlyph } from '@/ui/rider/RiderGlyph';
import { RIDER_PAGE } from '@/ui/rider/riderPage';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import { FeedImage } from '../feed/FeedImage';
import { InboxCardFooter } from '../feed/InboxCardFooter';
import { newsLabel } from './NewsArticleCard';
import type { NewsArticle } from './newsService';
import { useIsUnread } from './newsStore';
import { newsSummary } from './newsSummary';

interface Props {
  article: NewsArticle;
  onPress: () => void;
}

/** An article in the rider's inbox: with its picture, or with an icon if it has none. */
export function RiderNewsCard({ article, onPress }: Props) {
  // The hook selects a boolean, so a change to `readHere` redraws this card only if its own
  // article changes state.
  const isUnread = useIsUnread(article);
  const summary = newsSummary(article);
  // This one flag decides both the icon tile and the place of the dot, so the two dots can't
  // appear together.
  const hasPicture = Boolean(article.imageUrl);
  return (
    <Pressable
      role="button"
      aria-label={newsLabel(article, isUnread)}
      onPress={onPress}
      style={({ pressed }) => [styles.card, pressed && styles.pressed]}
    >
      <View style={styles.row}>
        <View style={styles.texts}>
          <Text style={[APP_TEXT.heading, hasPicture && styles.titleBesideDot]}>{article.title}</Text>
          <FeedImage imageUrl={article.imageUrl} style={styles.picture} />
          {summary ? <Text style={APP_TEXT.body}>{summary}</Text> : null}
        </View>
        {!hasPicture && (
          <View style={styles.tile}>
            <View style={styles.circle}>
              <RiderGlyph name="newspaper-outline" size={29} color={RIDER_PAGE.blue} />
            </View>
            {isUnread && <View style={[styles.dot, styles.dotOnTile]} />}
          </View>
        )}
      </View>
      <InboxCardFooter date={formatDate(article.publishedAt)} />
      {hasPicture && isUnread && <View style={[styles.dot, styles.dotInCorner]} />}
    </Pressable>
  );
}

/**
 * The dots are absolute and take no room in the layout. The corner dot covers 15 to 23 from the
 * card's right edge, while the padding ends at 18, so the title needs more than 5 of extra padding
 * to stay clear of it. `titleBesideDot` gives that, also when the article is read, so the title
 * doesn't wrap differently once the dot goes.
 */
const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, gap: SPACING.md, padding: 18, borderRadius: 20 },
  pressed: { opacity: 0.7 },
  row: { flexDirection: 'row', gap: SPACING.md },
  texts: { flex: 1, gap: SPACING.sm },
  titleBesideDot: { paddingRight: SPACING.lg },
  picture: { width: '100%', aspectRatio: 2.3, borderRadius: 17 },
  tile: {
    width: 80,
    height: 80,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: RIDER_PAGE.lavender,
  },
  circle: {
    width: 54,
    height: 54,
    borderRadius: 27,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#FFFFFF',
  },
  dot: { position: 'absolute', borderRadius: 7, backgroundColor: RIDER_PAGE.blue },
  dotInCorner: { top: 15, right: 15, width: 8, height: 8 },
  dotOnTile: { top: -3, right: -3, width: 14, height: 14, borderWidth: 2, borderColor: '#FFFFFF' },
});
