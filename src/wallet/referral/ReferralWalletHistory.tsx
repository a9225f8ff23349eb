import type { ComponentProps } from 'react';
import { StyleSheet, Text } from 'react-native';
import { Button } from '@/ui/controls/Button';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import { WalletHistoryList } from '../driverWallet/WalletHistoryList';
import { WalletHistoryPage } from '../driverWallet/WalletHistoryPage';
import type { ReferralAccount } from './useReferralWallet';

/** The newest movements of the reward wallet, at most `most` rows. */
export function ReferralWalletHistory({ account, most }: { account: ReferralAccount; most: number }) {
  const { history, isHistoryThere, hasFailed } = account;
  if (!isHistoryThere) return <WalletState account={account} />;
  return (
    <>
      {(history.length > 0 || !hasFailed) && <WalletHistoryList items={history.slice(0, most)} />}
      {hasFailed && <ReloadButton account={account} />}
    </>
  );
}

type PageProps = Pick<ComponentProps<typeof WalletHistoryPage>, 'contentContainerStyle' | 'refreshControl'>;

/** All movements of the reward wallet. */
export function ReferralHistoryPage({ account, ...page }: { account: ReferralAccount } & PageProps) {
  const { history, isHistoryThere, hasFailed } = account;
  return (
    <WalletHistoryPage
      items={isHistoryThere ? history : []}
      above={!isHistoryThere && <WalletState account={account} />}
      below={isHistoryThere && hasFailed && <ReloadButton account={account} />}
      {...page}
    />
  );
}

/** Shown instead of data that is not read yet or could not be read. */
export const WalletState = ({ account }: { account: ReferralAccount }) =>
  account.hasFailed ? <ReloadButton account={account} /> : <Text style={styles.loading}>Đang tải…</Text>;

const ReloadButton = ({ account: { refreshing, refresh } }: { account: ReferralAccount }) => (
  <Button title="Tải lại" variant="text" loading={refreshing} onPress={refresh} />
);

const styles = StyleSheet.create({
  loading: { ...APP_TEXT.muted, padding: SPACING.lg, textAlign: 'center' },
});
