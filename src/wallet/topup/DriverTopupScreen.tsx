import { StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { signedInAccount, useAuthStore } from '@/core/session/authStore';
import { PullToRefresh } from '@/platform/PullToRefresh';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { Button } from '@/ui/controls/Button';
import { KeyboardForm } from '@/ui/forms/KeyboardForm';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { FORM_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { DriverTopupForm } from './DriverTopupForm';
import { DriverTopupTransfer } from './DriverTopupTransfer';
import { TopupHistory } from './TopupHistory';
import { useDriverTopup } from './useDriverTopup';

/** A driver transfers money for their own or another driver's wallet, and then reports the transfer here. */
export function DriverTopupScreen() {
  const owner = useAuthStore(signedInAccount);
  return <TopupPage key={owner} />;
}

function TopupPage() {
  const { bottom } = useSafeAreaInsets();
  const driverId = useAuthStore(({ profile }) => profile?.id ?? '');
  const topup = useDriverTopup();
  const { wallet, error, refreshing, step, pendingRequest, form } = topup;
  const refresh = () => void topup.refresh();

  if (topup.loading) return <Text style={styles.loading}>Đang tải…</Text>;
  return (
    <KeyboardForm
      contentContainerStyle={[styles.content, { paddingBottom: SPACING.xxl + bottom }]}
      refreshControl={<PullToRefresh refreshing={refreshing} onRefresh={refresh} />}
    >
      {error !== null && (
        <View style={styles.card}>
          <AnnouncedText role="alert" style={styles.error}>
            {error}
          </AnnouncedText>
          <Button title="Thử lại" variant="outline" loading={refreshing} onPress={refresh} />
        </View>
      )}
      <View style={styles.card}>
        <DriverTopupForm
          amount={form.amountInput}
          onAmountChange={topup.setAmountInput}
          payForAnother={form.payForAnother}
          onPayForAnotherChange={topup.togglePayForAnother}
          content={form.customContent}
          onContentChange={topup.setCustomContent}
          disabled={step !== 'ready' || topup.isFiling}
          amountError={topup.amountError}
          contentError={topup.contentError}
        />
        {topup.transferReady && wallet?.payment && (
          <DriverTopupTransfer
            payment={wallet.payment}
            content={topup.transferContent}
            amount={topup.amount}
            disabled={topup.isFiling || refreshing}
          />
        )}
        {pendingRequest && <AnnouncedText style={APP_TEXT.muted}>Chờ duyệt</AnnouncedText>}
        {step === 'unavailable' && <Text style={APP_TEXT.muted}>Chưa có thông tin chuyển khoản.</Text>}
        {step !== 'failed' && !pendingRequest && (
          <Button
            title="Đã chuyển khoản"
            loading={topup.isFiling}
            disabled={!topup.canFile}
            onPress={() => void topup.submitTopup()}
          />
        )}
      </View>
      {wallet && <TopupHistory requests={topup.requests} driverId={driverId} />}
    </KeyboardForm>
  );
}

const styles = StyleSheet.create({
  loading: { ...APP_TEXT.body, padding: SPACING.xxl, textAlign: 'center', color: COLORS.muted },
  content: { ...FORM_CONTENT_STYLE, gap: SPACING.xxl },
  card: { ...APP_SURFACE.card, padding: SPACING.lg, gap: SPACING.lg },
  error: { ...APP_TEXT.body, color: COLORS.danger },
});
