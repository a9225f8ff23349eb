import { type ComponentProps, useMemo } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, Text } from 'react-native';
import { ACCOUNT_TYPOGRAPHY, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import type { TopupRequest, WalletTransaction } from '../walletRecords';
import { buildDriverWalletHistory } from './driverHistoryRows';
import { WalletHistoryPage } from './WalletHistoryPage';

interface Props extends Omit<ComponentProps<typeof WalletHistoryPage>, 'items' | 'above' | 'below'> {
  driverId: string;
  /** Null: not read yet. */
  entries: WalletTransaction[] | null;
  requests: TopupRequest[] | null;
  loading: boolean;
  requestsLoading: boolean;
  error: unknown;
  requestsError: unknown;
  onRetry: () => void;
}

/** Movements and top-ups as one list. If one of the two could not be read, the other is still shown. */
export function DriverWalletHistory({
  driverId,
  entries,
  requests,
  loading,
  requestsLoading,
  error,
  requestsError,
  onRetry,
  ...page
}: Props) {
  const items = useMemo(
    () => buildDriverWalletHistory(entries ?? [], requests ?? [], driverId),
    [entries, requests, driverId],
  );
  const hasFailed = error !== null || requestsError !== null;
  const isBusy = (loading && !entries) || (requestsLoading && !requests);
  const state = (hasFailed || isBusy) && (
    <>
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
    </>
  );
  return <WalletHistoryPage items={items} above={state} {...page} />;
}

const styles = StyleSheet.create({
  retry: { minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  retryText: { ...ACCOUNT_TYPOGRAPHY.action, color: COLORS.primary },
  busy: { padding: SPACING.lg },
});
