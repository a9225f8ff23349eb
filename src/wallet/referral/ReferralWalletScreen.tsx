import { type RouteProp, useRoute } from '@react-navigation/native';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import type { RiderRoutes } from '@/core/screen/routes';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { DRIVER_CONTENT_STYLE, EMPTY_CONTENT_STYLE, FORM_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { ReferralHistoryPage, WalletState } from './ReferralWalletHistory';
import { ReferralWalletOverview } from './ReferralWalletOverview';
import { ReferralWithdrawalForm } from './ReferralWithdrawalForm';
import { disabledReasonOf, type ReferralAccount, useReferralWallet } from './useReferralWallet';

type Section = NonNullable<RiderRoutes['RiderReferralWalletSection']['section']>;

/** The reward wallet of a rider or driver: the overview, or one section as its own page. */
export function ReferralWalletScreen() {
  const { params } = useRoute<RouteProp<RiderRoutes, 'RiderReferralWalletSection'>>();
  const owner = useAuthStore(signedInAccount);
  return owner && <WalletPage key={owner} section={params?.section} />;
}

function WalletPage({ section }: { section?: Section }) {
  const { bottom } = useSafeAreaInsets();
  const isDriver = useAuthStore(({ role }) => role === 'driver');
  const account = useReferralWallet(section !== 'withdraw');
  const isEmpty = account.isHistoryThere && account.history.length === 0 && !account.hasFailed;
  const page = {
    contentContainerStyle: [
      isDriver ? DRIVER_CONTENT_STYLE : FORM_CONTENT_STYLE,
      { paddingBottom: SPACING.xxl + bottom },
      section === 'history' && isEmpty && EMPTY_CONTENT_STYLE,
    ],
    refreshControl: <PullToRefresh refreshing={account.refreshing} onRefresh={account.refresh} />,
  };

  if (section === 'withdraw') {
    return (
      <KeyboardForm {...page}>
        <Withdrawal account={account} />
      </KeyboardForm>
    );
  }
  if (section) return <ReferralHistoryPage account={account} {...page} />;
  return (
    <ScrollView {...page}>
      <View style={styles.overview}>
        <ReferralWalletOverview account={account} />
      </View>
    </ScrollView>
  );
}

function Withdrawal({ account }: { account: ReferralAccount }) {
  const { wallet } = account;
  if (!wallet) return <WalletState account={account} />;
  const disabledReason = disabledReasonOf(wallet);
  if (disabledReason) return <Text style={styles.closed}>{disabledReason}</Text>;
  return <ReferralWithdrawalForm account={account} wallet={wallet} />;
}

const styles = StyleSheet.create({
  overview: { gap: SPACING.xxl },
  closed: { ...APP_TEXT.muted, padding: SPACING.lg, textAlign: 'center' },
});
