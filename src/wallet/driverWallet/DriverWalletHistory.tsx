import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { ACCOUNT_TYPOGRAPHY, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { TopupRequest, WalletTransaction } from '../walletRecords';
import { buildDriverWalletHistory } from './driverHistoryRows';
import { WalletHistoryList } from './WalletHistoryList';

interface Props {
  driverId: string;
  /** Null: not read yet. The same for the requests. */
  entries: WalletTransaction[] | null;
  requests: TopupRequest[] | null;
  loading: boolean;
  requestsLoading: boolean;
  error: string | null;
  requestsError: string | null;
  onRetry: () => void;
}

/** Movements and top-ups as one list. What one of the two sources has is shown while the other is missing. */
export function DriverWalletHistory({ driverId, entries, requests, onRetry, ...reading }: Props) {
  const items = buildDriverWalletHistory(entries ?? [], requests ?? [], driverId);
  const hasFailed = reading.error !== null || reading.requestsError !== null;
  const isBusy = (reading.loading && !entries) || (reading.requestsLoading && !requests);
  return (
    <View>
      {hasFailed && (
        <Pressable
          role="button"
          aria-label="Tải lại lịch sử ví"
          onPress={onRetry}
          style={({ pressed }) => [styles.retry, pressed && PRESSED]}
        >
          <Text style={styles.retryText}>Thử lại</Text>
        </Pressable>
      )}
      {isBusy && <ActivityIndicator color={COLORS.primary} style={styles.busy} />}
      {(items.length > 0 || !(isBusy || hasFailed)) && <WalletHistoryList items={items} />}
    </View>
  );
}

const styles = StyleSheet.create({
  retry: { minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  retryText: { ...ACCOUNT_TYPOGRAPHY.action, color: COLORS.primary },
  busy: { padding: SPACING.lg },
});
