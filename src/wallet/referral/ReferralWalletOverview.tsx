import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useLayoutEffect, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import type { AppRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { formatCurrency } from '@/core/text/format';
import { AppIcon } from '@/ui/controls/AppIcon';
import { APP_SURFACE, APP_TEXT, PRESSED } from '@/ui/theme/appTheme';
import { SCREEN_CONTROL_SIZE } from '@/ui/theme/screenLayout';
import { SPACING } from '@/ui/theme/tokens';
import { QrReferralModal } from '../invite/QrReferralModal';
import { WalletBalance } from '../WalletBalance';
import { ReferralWalletHistory } from './ReferralWalletHistory';
import { ReferralWalletSection } from './ReferralWalletSection';
import { disabledReasonOf, type ReferralAccount } from './useReferralWallet';
import { useWithdrawalOutcome } from './useReferralWithdrawal';

const SHOWN_ROWS = 5;

/** The balance of the rewards, the button to withdraw, and the newest movements. */
export function ReferralWalletOverview({ account }: { account: ReferralAccount }) {
  const navigation = useNavigation<NavigationProp<AppRoutes>>();
  const isRider = useAuthStore(({ role }) => role === 'rider');
  const open = (section: 'withdraw' | 'history') => () =>
    navigation.navigate(isRider ? 'RiderReferralWalletSection' : 'DriverReferralWalletSection', { section });
  const hasMore = account.history.length > SHOWN_ROWS;
  useWithdrawalOutcome(account);

  return (
    <>
      <InviteQr />
      <Balance account={account} onWithdraw={open('withdraw')} />
      <ReferralWalletSection title="Lịch sử" onViewAll={hasMore ? open('history') : undefined}>
        <ReferralWalletHistory account={account} most={SHOWN_ROWS} />
      </ReferralWalletSection>
    </>
  );
}

function Balance({ account, onWithdraw }: { account: ReferralAccount; onWithdraw: () => void }) {
  const { wallet, hasFailed } = account;
  const disabledReason = wallet && disabledReasonOf(wallet);
  return (
    <View style={styles.card}>
      <WalletBalance
        label="Số dư ví thưởng"
        amount={wallet ? formatCurrency(wallet.availableBalance) : hasFailed ? '—' : 'Đang tải…'}
        button={{
          title: 'Rút tiền',
          accessibilityLabel: 'Rút tiền từ ví thưởng',
          disabled: !wallet?.withdrawalsEnabled || wallet.availableBalance <= 0,
          onPress: onWithdraw,
        }}
      />
      {disabledReason && <Text style={APP_TEXT.muted}>{disabledReason}</Text>}
    </View>
  );
}

/** A button in the header that shows the account's QR code. */
function InviteQr() {
  const navigation = useNavigation();
  const [isOpen, setIsOpen] = useState(false);

  useLayoutEffect(() => {
    const headerRight = ({ tintColor }: { tintColor?: string }) => (
      <Pressable
        role="button"
        aria-label="Mở mã QR giới thiệu"
        onPress={() => setIsOpen(true)}
        style={({ pressed }) => [styles.qr, pressed && PRESSED]}
      >
        <AppIcon name="qr-code-outline" size={22} color={tintColor} />
      </Pressable>
    );
    navigation.setOptions({ headerRight });
    return () => navigation.setOptions({ headerRight: undefined });
  }, [navigation]);

  useLayoutEffect(() => navigation.addListener('blur', () => setIsOpen(false)), [navigation]);
  return <QrReferralModal visible={isOpen} onClose={() => setIsOpen(false)} />;
}

const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, padding: SPACING.lg, gap: SPACING.md },
  qr: {
    width: SCREEN_CONTROL_SIZE,
    height: SCREEN_CONTROL_SIZE,
    borderRadius: SCREEN_CONTROL_SIZE / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
