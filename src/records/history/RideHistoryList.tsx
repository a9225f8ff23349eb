import { FlatList, StyleSheet, Text, View } from 'react-native';
import { extractFormError } from '@/core/api/apiErrors';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { PullToRefresh } from '@/platform/PullToRefresh';
import type { Ride } from '@/rides/record/ride';
import { rideService } from '@/rides/service/rideService';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { DRIVER_CONTENT_STYLE, EMPTY_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { NextPageFailed } from './NextPageFailed';
import { RideHistoryCard } from './RideHistoryCard';
import { HISTORY_LIST_PACE, HISTORY_PAGE_SIZE, useRideHistory } from './useRideHistory';

const FIRST_PAGE_FAILED = 'Không tải được lịch sử chuyến. Vui lòng thử lại.';
const NEXT_PAGE_FAILED = 'Không tải thêm được lịch sử chuyến.';

/** The driver's rides. An alert tells a failure; the list offers a new try where it stopped. */
export function RideHistoryList({ onRidePress }: { onRidePress: (ride: Ride) => void }) {
  const { rides, reading, wasRead, failure, moreFailed, refresh, loadMore } = useRideHistory({
    subject: 'driver-history',
    readPage: (cursor) => rideService.driverHistory({ take: HISTORY_PAGE_SIZE, cursor }),
    onFailure(error, failed, isCurrent) {
      const message = extractFormError(error, failed === 'more' ? NEXT_PAGE_FAILED : FIRST_PAGE_FAILED);
      if (message) void showQueuedAlert('Chưa tải được lịch sử', message, { isCurrent });
    },
  });
  if (!wasRead) {
    return (
      <View style={styles.middle}>
        <Text style={APP_TEXT.muted}>Đang tải…</Text>
      </View>
    );
  }
  const isEmpty = rides.length === 0;
  const retry = failure && <Button variant="outline" title="Thử lại" onPress={refresh} />;
  return (
    <FlatList
      data={rides}
      {...HISTORY_LIST_PACE}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <RideHistoryCard role="driver" ride={item} onPress={onRidePress} />}
      refreshControl={<PullToRefresh refreshing={reading === 'refresh'} onRefresh={refresh} />}
      ListHeaderComponent={retry && !isEmpty ? <View style={styles.banner}>{retry}</View> : undefined}
      ListEmptyComponent={
        retry || (reading ? undefined : <EmptyState compact textOnly title="Không có chuyến hiển thị" />)
      }
      ListFooterComponent={
        <>
          {reading === 'more' && <Text style={styles.more}>Đang tải thêm…</Text>}
          {moreFailed && <NextPageFailed onRetry={() => loadMore({ retry: true })} />}
        </>
      }
      onEndReached={() => loadMore()}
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
