import { memo, useCallback, useState } from 'react';
import { ActivityIndicator, FlatList, Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { useLatest } from '@/platform/useLatest';
import { Button } from '@/ui/controls/Button';
import { RiderGlyph, RiderIconTile } from '@/ui/rider/RiderGlyph';
import { RiderSectionHeading } from '@/ui/rider/RiderSectionHeading';
import { RIDER_PAGE } from '@/ui/rider/riderPage';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { SCREEN_GUTTER } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { FeedImage } from '../feed/FeedImage';
import { newsLabel } from './NewsArticleCard';
import type { NewsArticle } from './newsService';
import { useIsUnread, useNewsStore } from './newsStore';
import { useNewsArticles } from './useNewsArticles';

const GAP = 12;
const NEXT_CARD = 68; // the width that is left for the gaps and for a part of the next card

interface Props {
  onOpenArticle: (article: NewsArticle) => void;
}

/** The news on the rider's home, side by side; nothing at all when there are none. */
export function RiderHomeNewsSection({ onOpenArticle }: Props) {
  const { items, reading, failed, refresh, loadMore, onEndReached } = useNewsArticles();
  const window = useWindowDimensions();
  const [width, setWidth] = useState(window.width);
  const latestOnOpen = useLatest(onOpenArticle);
  const open = useCallback(
    (article: NewsArticle) => {
      void useNewsStore.getState().markRead(article);
      latestOnOpen.current(article);
    },
    [latestOnOpen],
  );
  const cardWidth = Math.max(180, Math.min(330, width - NEXT_CARD));
  if (items.length === 0 && !reading && !failed) return null;

  return (
    <View style={styles.section} onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
      <RiderSectionHeading title="Thông tin zuvo" />
      <FlatList
        horizontal
        data={items}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => <HomeNewsCard article={item} width={cardWidth} onOpen={open} />}
        ListEmptyComponent={
          reading ? (
            <View style={[styles.card, styles.placeholder, { width: cardWidth }]}>
              <ActivityIndicator size="small" color={COLORS.primary} />
            </View>
          ) : undefined
        }
        initialNumToRender={2}
        windowSize={5}
        showsHorizontalScrollIndicator={false}
        snapToInterval={cardWidth + GAP}
        decelerationRate="fast"
        disableIntervalMomentum
        onEndReached={onEndReached}
        onEndReachedThreshold={0.3}
        style={styles.list}
        contentContainerStyle={styles.cards}
      />
      {failed === 'more' && <Button variant="text" title="Tải thêm tin" onPress={loadMore} />}
      {failed && items.length === 0 && <Button variant="text" title="Thử lại" onPress={refresh} />}
    </View>
  );
}

interface CardProps {
  article: NewsArticle;
  width: number;
  onOpen: (article: NewsArticle) => void;
}

/** With `memo`, because the list is drawn several times while the home opens. */
const HomeNewsCard = memo(function HomeNewsCard({ article, width, onOpen }: CardProps) {
  const isUnread = useIsUnread(article);
  const side = Math.min(88, Math.round(width * 0.28));
  const square = { width: side, height: side, borderRadius: side * 0.38 };
  return (
    <Pressable
      role="button"
      aria-label={newsLabel(article, isUnread)}
      onPress={() => onOpen(article)}
      style={({ pressed }) => [styles.card, { width }, pressed && styles.pressed]}
    >
      <View>
        <RiderIconTile icon="shield-checkmark" size={side} />
        <FeedImage imageUrl={article.imageUrl} style={[styles.picture, square]} />
      </View>
      <View style={styles.texts}>
        <Text numberOfLines={2} style={APP_TEXT.heading}>
          {article.title}
        </Text>
        {article.summary?.trim() ? (
          <Text numberOfLines={2} style={APP_TEXT.muted}>
            {article.summary}
          </Text>
        ) : null}
      </View>
      <View style={styles.signs}>
        <View style={isUnread && styles.dot} />
        <RiderGlyph name="arrow-forward" size={16} color={RIDER_PAGE.blue} />
      </View>
    </Pressable>
  );
});

const styles = StyleSheet.create({
  section: { gap: SPACING.sm },
  list: { marginHorizontal: -SCREEN_GUTTER }, // cards scroll to the edge of the screen, beyond the padding of the page
  cards: { gap: GAP, paddingHorizontal: SCREEN_GUTTER },
  card: { ...APP_SURFACE.card, flexDirection: 'row', alignItems: 'center', gap: SPACING.md, padding: SPACING.md },
  placeholder: { minHeight: 112, justifyContent: 'center' },
  pressed: { opacity: 0.7 },
  picture: { position: 'absolute' },
  texts: { flex: 1, gap: 2 },
  signs: { alignSelf: 'stretch', alignItems: 'center', justifyContent: 'space-between', paddingVertical: 2 },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: RIDER_PAGE.blue },
});
