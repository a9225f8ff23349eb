/*
 * Draws the driver's rides as one flat list of cards that grows page by page. `usePagedList` holds
 * the state: `wasRead` and `failed` choose between the loading text and the list, `reading` drives
 * the refresh spinner and the footer, and `failed` tells a failed start from a failed next page. A
 * press on a card hands its ride to `onRidePress`.
 */
import { FlatList, StyleSheet, Text, View } from 'react-native';
import { usePagedList } from '@/core/screen/usePagedList';
import { PullToRefresh } from '@/platform/PullToRefresh';
import type { Ride } from '@/rides/record/ride';
import { rideService } from '@/rides/service/rideService';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { DRIVER_CONTENT_STYLE, EMPTY_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { HISTORY_LIST_PACE, HISTORY_PAGE_SIZE, listPageOf } from './historyPages';
import { NextPageFailed } from './NextPageFailed';
import { RideHistoryCard } from './RideHistoryCard';

/**
 * The driver's history. A failure shows an alert, and a button to try again: above the list, or below it if only the
 * next page failed.
 */
export function RideHistoryList({ onRidePress }: { onRidePress: (ride: Ride) => void }) {
  const {
    items: rides,
    wasRead,
    reading,
    failed,
    refresh,
    loadMore,
    onEndReached,
  } = usePagedList({
    subject: 'driver-history',
    // The first page is asked for without a cursor. `listPageOf` turns the `rides` of the answer
    // into the `items` that the paged list works with.
    readPage: async (cursor) => listPageOf(await rideService.driverHistory({ take: HISTORY_PAGE_SIZE, cursor })),
    failureText: 'Không tải được lịch sử chuyến. Vui lòng thử lại.',
    nextPageFailureText: 'Không tải thêm được lịch sử chuyến.',
    alertTitle: 'Chưa tải được lịch sử',
  });
  // Only for the time before the first answer. If that first read fails, the list is drawn all the
  // same, because it holds the button to try again.
  if (!wasRead && !failed) {
    return (
      <View style={styles.middle}>
        <Text style={APP_TEXT.muted}>Đang tải…</Text>
      </View>
    );
  }
  const isEmpty = rides.length === 0;
  // `false` unless the start of the list failed. With rides on the screen the button goes into the
  // banner above them; without rides it takes the place of the empty text, so it is never shown
  // twice.
  const retry = failed === 'start' && <Button variant="outline" title="Thử lại" onPress={refresh} />;
  return (
    <FlatList
      data={rides}
      {...HISTORY_LIST_PACE}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <RideHistoryCard role="driver" ride={item} onPress={onRidePress} />}
      refreshControl={<PullToRefresh refreshing={reading === 'refresh'} onRefresh={refresh} />}
      ListHeaderComponent={retry && !isEmpty ? <View style={styles.banner}>{retry}</View> : undefined}
      ListEmptyComponent={retry || <EmptyState compact textOnly title="Không có chuyến hiển thị" />}
      ListFooterComponent={
        <>
          {reading === 'more' && <Text style={styles.more}>Đang tải thêm…</Text>}
          {failed === 'more' && <NextPageFailed onRetry={loadMore} />}
        </>
      }
      onEndReached={onEndReached}
      onEndReachedThreshold={0.35}
      contentContainerStyle={[DRIVER_CONTENT_STYLE, isEmpty && EMPTY_CONTENT_STYLE]}
    />
  );
}

const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  banner: { ...APP_SURFACE.card, marginBottom: SPACING.md, padding: SPACING.md },
  more: { ...APP_TEXT.muted, paddingVertical: SPACING.md, textAlign: 'center' },
});
