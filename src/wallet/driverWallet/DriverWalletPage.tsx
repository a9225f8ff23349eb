import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native';
import { type ComponentType, type Ref, useCallback, useEffect, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { DriverRoutes } from '@/core/screen/routes';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { formatCurrency } from '@/core/text/format';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { ContentSection, SectionTitle } from '@/ui/account/ContentSection';
import { usePullToRefresh } from '@/ui/account/usePullToRefresh';
import { Button } from '@/ui/controls/Button';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { WalletBalance } from '../WalletBalance';
import { DriverWalletHistory } from './DriverWalletHistory';
import { isWalletBehind } from './driverHistoryRows';
import { useDriverWallet } from './useDriverWallet';
import { useDriverWalletHistory } from './useDriverWalletHistory';

/** A card that loads its own data. The page calls `refresh` when the driver pulls to refresh. */
export interface RefreshableCard {
  refresh(): Promise<unknown>;
}

export interface DriverWalletCards {
  /** The bank account that the driver is paid to. */
  ReceivingAccount?: ComponentType<{ ref?: Ref<RefreshableCard> }>;
}

/** A driver's balance or debt, the bank account, and the movements. */
export function DriverWalletPage({ ReceivingAccount }: DriverWalletCards) {
  const { bottom } = useSafeAreaInsets();
  const owner = useAuthStore(signedInAccount);
  const driverId = useAuthStore(({ profile }) => profile?.id ?? '');
  const driver = useDriverWallet();
  const { refresh: refreshHistory, ...history } = useDriverWalletHistory();
  const receivingAccount = useRef<RefreshableCard>(null);
  const isBehind = isWalletBehind(driver.wallet?.requests ?? [], history.entries ?? [], driverId);
  const { pullRefreshing, runPullRefresh, resetPullRefresh } = usePullToRefresh(`${owner}`);
  useFocusEffect(useCallback(() => resetPullRefresh, [resetPullRefresh]));

  const { readAgain } = driver;
  useEffect(() => {
    if (isBehind) void readAgain();
  }, [isBehind, readAgain]);

  const refresh = () =>
    void runPullRefresh(() => Promise.all([driver.refresh(), refreshHistory(), receivingAccount.current?.refresh()]));

  return (
    <DriverWalletHistory
      driverId={driverId}
      {...history}
      requests={driver.wallet?.requests ?? null}
      requestsLoading={driver.loading}
      requestsError={driver.error}
      onRetry={refresh}
      header={
        <View style={styles.header}>
          <ContentSection title="Ví thanh toán" modern contentStyle={styles.card}>
            <Balance {...driver} />
          </ContentSection>
          {ReceivingAccount && (
            <ContentSection title="Tài khoản nhận tiền" modern>
              <ReceivingAccount ref={receivingAccount} />
            </ContentSection>
          )}
          <SectionTitle title="Giao dịch gần đây" />
        </View>
      }
      contentContainerStyle={[SCREEN_CONTENT_STYLE, { paddingBottom: SPACING.xxl + bottom }]}
      refreshControl={<PullToRefresh refreshing={pullRefreshing} onRefresh={refresh} />}
    />
  );
}

function Balance({ wallet, loading, refreshing, error, refresh }: ReturnType<typeof useDriverWallet>) {
  const navigation = useNavigation<NavigationProp<DriverRoutes>>();
  const balance = wallet?.balance ?? null;
  const isDebt = balance !== null && balance < 0;
  return (
    <>
      <WalletBalance
        label="Số dư ví"
        amount={balance === null ? '—' : formatCurrency(balance)}
        isDebt={isDebt}
        hint={loading ? 'Đang tải…' : undefined}
        button={{ title: 'Nạp tiền', onPress: () => navigation.navigate('DriverTopup') }}
      />
      {!loading && error !== null && (
        <Button title="Thử lại" variant="outline" loading={refreshing} onPress={() => void refresh()} />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  header: { gap: SPACING.xxl, paddingBottom: SPACING.sm },
  card: { padding: SPACING.lg, gap: SPACING.md },
});
