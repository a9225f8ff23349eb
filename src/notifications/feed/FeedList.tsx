import type { ReactElement } from 'react';
import { ActivityIndicator, FlatList, StyleSheet } from 'react-native';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { useRiderTabScrollReset } from '@/ui/rider/useRiderTabScrollReset';
import { DRIVER_CONTENT_STYLE, EMPTY_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { FeedLoad } from './pages';

interface Feed<Row> {
  items: Row[];
  /** What is being read. */
  running: FeedLoad | null;
  /** What could not be read. */
  failed: FeedLoad | null;
  refresh(): void;
  /** Reads the next page, if there is one. After a failure only `retry` does. */
  loadMore(options?: { retry?: boolean }): void;
}

interface Props<Row> {
  feed: Feed<Row>;
  renderCard: (row: Row) => ReactElement;
  emptyText: string;
  isRider: boolean;
  /** Between the cards. */
  gap?: number;
}

/** A list of the inbox. A failure offers a new try where the user is looking: above the cards, or below the last one. */
export function FeedList<Row extends { id: string }>({
  feed,
  renderCard,
  emptyText,
  isRider,
  gap = SPACING.md,
}: Props<Row>) {
  const { items, running, failed, refresh, loadMore } = feed;
  const list = useRiderTabScrollReset(isRider);
  const isEmpty = items.length === 0;
  const spinner = <ActivityIndicator color={COLORS.primary} />;
  const retry = <Button variant="outline" title="Thử lại" onPress={refresh} />;

  return (
    <FlatList
      ref={list}
      data={items}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => renderCard(item)}
      refreshControl={<PullToRefresh refreshing={running === 'refresh' && !isEmpty} onRefresh={refresh} />}
      ListHeaderComponent={!isEmpty && failed && failed !== 'more' ? retry : undefined}
      ListEmptyComponent={running ? spinner : failed ? retry : <EmptyState textOnly title={emptyText} />}
      ListFooterComponent={
        running === 'more' || (running === 'start' && !isEmpty) ? (
          spinner
        ) : failed === 'more' ? (
          <Button variant="outline" title="Tải thêm" onPress={() => loadMore({ retry: true })} />
        ) : undefined
      }
      onEndReached={() => loadMore()}
      contentContainerStyle={[styles.content, { gap }, isRider && styles.riderContent, isEmpty && EMPTY_CONTENT_STYLE]}
    />
  );
}

const ROOM_FOR_BUTTON = 112;

const styles = StyleSheet.create({
  content: { ...DRIVER_CONTENT_STYLE, paddingBottom: ROOM_FOR_BUTTON },
  riderContent: { paddingHorizontal: SPACING.xl, paddingTop: SPACING.sm },
});
