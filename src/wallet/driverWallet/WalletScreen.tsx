import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { Pressable, ScrollView, StyleSheet, Text } from 'react-native';
import type { RiderRoutes } from '@/core/screen/routes';
import { useAuthStore } from '@/core/session/authStore';
import { APP_SURFACE, APP_TEXT, PRESSED } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { type DriverWalletCards, DriverWalletPage } from './DriverWalletPage';

/** Drivers see their money, riders a link to their vouchers. */
export function WalletScreen(cards: DriverWalletCards) {
  const isDriver = useAuthStore(({ role }) => role === 'driver');
  return isDriver ? <DriverWalletPage {...cards} /> : <VoucherLink />;
}

function VoucherLink() {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  return (
    <ScrollView contentContainerStyle={SCREEN_CONTENT_STYLE}>
      <Pressable
        role="button"
        aria-label="Mở ví voucher"
        onPress={() => navigation.navigate('RiderVouchers')}
        style={({ pressed }) => [styles.link, pressed && PRESSED]}
      >
        <Text style={styles.title}>Ví voucher</Text>
        <Text style={styles.chevron}>›</Text>
      </Pressable>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  link: { ...APP_SURFACE.card, flexDirection: 'row', alignItems: 'center', gap: SPACING.md, padding: SPACING.lg },
  title: { ...APP_TEXT.heading, flex: 1 },
  chevron: { ...APP_TEXT.heading, color: COLORS.muted },
});
