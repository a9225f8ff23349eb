import { FlatList, StyleSheet, Text } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useAuthStore } from '@/core/session/authStore';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { EmptyState } from '@/ui/controls/EmptyState';
import { LoadingOrFailed } from '@/ui/controls/LoadingOrFailed';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { CustomerCard } from './CustomerCard';
import { useCustomers } from './useCustomers';

/** The riders whom the driver knows, each with the ride that they have open. */
export function CustomersScreen() {
  const { bottom } = useSafeAreaInsets();
  const driverId = useAuthStore((state) => state.profile?.id);
  const board = useCustomers();
  const { customers, refreshing, failed, refresh } = board;
  const isEmpty = customers.length === 0;
  const failure = failed ? (
    <LoadingOrFailed failed retrying={refreshing} text="Không tải được danh sách khách." onRetry={refresh} />
  ) : undefined;

  if (board.loading && isEmpty) return <Text style={styles.loading}>Đang tải…</Text>;
  return (
    <FlatList
      data={customers}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => (
        <CustomerCard
          customer={item}
          driverId={driverId}
          isOpening={board.openingRiderId === item.rider.id}
          disabled={board.isOpening}
          onOpen={board.openCustomerRide}
        />
      )}
      refreshControl={<PullToRefresh refreshing={refreshing} onRefresh={refresh} />}
      ListHeaderComponent={isEmpty ? undefined : failure}
      ListEmptyComponent={failure ?? (refreshing ? undefined : <EmptyState textOnly title="Chưa có khách nào." />)}
      contentContainerStyle={[styles.content, { paddingBottom: SPACING.xxl + bottom }]}
    />
  );
}

const styles = StyleSheet.create({
  loading: { ...APP_TEXT.body, padding: SPACING.xxl, textAlign: 'center', color: COLORS.muted },
  content: { ...SCREEN_CONTENT_STYLE, gap: SPACING.md },
});
