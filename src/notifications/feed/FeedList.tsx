/*
 * Draws a paged feed as a list of cards, together with its loading, failed and empty states. The
 * feed owns the rows and the reading; this component turns `reading` and `failed` into what stands
 * above, below or in place of the cards, and hands pulls, retries and the end of the list back to
 * the feed.
 */
import type { ReactElement } from 'react';
import { ActivityIndicator, FlatList, StyleSheet } from 'react-native';
import type { PagedList } from '@/core/screen/usePagedList';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { useRiderTabScrollReset } from '@/ui/rider/useRiderTabScrollReset';
import { DRIVER_CONTENT_STYLE, EMPTY_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';

/** The part of a `PagedList` that `FeedList` needs. */
export type Feed<Row extends { id: string }> = Pick<
  PagedList<Row>,
  'items' | 'reading' | 'failed' | 'refresh' | 'loadMore' | 'onEndReached'
>;

interface Props<Row extends { id: string }> {
  feed: Feed<Row>;
  /**
   * The list takes its keys from the row's id, so ids must be unique within a feed.
   */
  renderCard: (row: Row) => ReactElement;
  /**
   * Shown when there are no rows, nothing is being read and nothing has failed.
   */
  emptyText: string;
  isRider: boolean;
  /** Between the cards. */
  gap?: number;
}

/**
 * A list of the inbox. After a failure, the button to try again stands above the cards, or below them if only the next
 * page failed.
 */
export function FeedList<Row extends { id: string }>({
  feed,
  renderCard,
  emptyText,
  isRider,
  gap = SPACING.md,
}: Props<Row>) {
  const { items, reading, failed, refresh, loadMore, onEndReached } = feed;
  const list = useRiderTabScrollReset(isRider);
  const isEmpty = items.length === 0;
  // Used in two places: in place of the cards when there are none, and above them when reading the
  // start has failed. The two conditions exclude each other, so it never appears twice.
  const start = <LoadingOrFailed failed={failed !== null} retrying={reading !== null} onRetry={refresh} />;

  // The pull spinner needs cards, since an empty list already shows its own state while reading.
  // In the footer, reading comes before failure, so a retry of the next page replaces its button
  // with the spinner.
  return (
    <FlatList
      ref={list}
      data={items}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => renderCard(item)}
      refreshControl={<PullToRefresh refreshing={reading === 'refresh' && !isEmpty} onRefresh={refresh} />}
      ListHeaderComponent={!isEmpty && failed === 'start' ? start : undefined}
      ListEmptyComponent={reading || failed ? start : <EmptyState textOnly title={emptyText} />}
      ListFooterComponent={
        reading === 'more' || (reading === 'start' && !isEmpty) ? (
          <ActivityIndicator color={COLORS.primary} />
        ) : failed === 'more' ? (
          <Button variant="outline" title="Tải thêm" onPress={loadMore} />
        ) : undefined
      }
      onEndReached={onEndReached}
      contentContainerStyle={[styles.content, { gap }, isRider && styles.riderContent, isEmpty && EMPTY_CONTENT_STYLE]}
    />
  );
}

const ROOM_FOR_BUTTON = 112;

/**
 * Later styles win: a rider's list takes its own side and top padding but keeps the room at the
 * bottom, and an empty list's style is applied last.
 */
const styles = StyleSheet.create({
  content: { ...DRIVER_CONTENT_STYLE, paddingBottom: ROOM_FOR_BUTTON },
  riderContent: { paddingHorizontal: SPACING.xl, paddingTop: SPACING.sm },
});
