import { StyleSheet, Text } from 'react-native';
import { Button } from '@/ui/controls/Button';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import { WalletHistoryList } from '../driverWallet/WalletHistoryList';
import type { ReferralAccount } from './useReferralWallet';

/** What has come into the reward wallet and left it; of the newest rows as many as asked for. */
export function ReferralWalletHistory({ account, most }: { account: ReferralAccount; most?: number }) {
  const { wallet, hasFailed, history, historyLoading, historyHasFailed } = account;
  if (!wallet || hasFailed || historyLoading) return <WalletState account={account} />;
  return (
    <>
      {(history.length > 0 || !historyHasFailed) && <WalletHistoryList items={history.slice(0, most)} />}
      {historyHasFailed && <ReloadButton account={account} />}
    </>
  );
}

/** In place of what has not been read. */
export const WalletState = ({ account }: { account: ReferralAccount }) =>
  account.hasFailed ? <ReloadButton account={account} /> : <Text style={styles.loading}>Đang tải…</Text>;

const ReloadButton = ({ account: { refreshing, refresh } }: { account: ReferralAccount }) => (
  <Button title="Tải lại" variant="text" loading={refreshing} onPress={refresh} />
);

const styles = StyleSheet.create({
  loading: { ...APP_TEXT.muted, padding: SPACING.lg, textAlign: 'center' },
});
