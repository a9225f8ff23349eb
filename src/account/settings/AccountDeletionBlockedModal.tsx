import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { ACCOUNT_SUPPORT_EMAIL, ACCOUNT_SUPPORT_LABEL } from '@/legal/operatorProfile';
import { showAlert } from '@/platform/alert';
import { setClipboard } from '@/platform/clipboard';
import { Button } from '@/ui/controls/Button';
import { Dialog } from '@/ui/controls/Dialog';
import { useLastShown } from '@/ui/controls/useLastShown';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';
import type { DriverDeletionBalances } from './driverDeletionBalances';

interface Props {
  /** Null if nothing prevents the deletion. */
  balances: DriverDeletionBalances | null;
  onClose: () => void;
}

/** Tells a driver which money has to be settled before the account can be deleted, and who helps with it. */
export function AccountDeletionBlockedModal({ balances, onClose }: Props) {
  const shown = useLastShown(balances);
  if (!shown) return null;
  return (
    <Dialog
      visible={balances !== null}
      maxWidth={440}
      title="Chưa thể xoá tài khoản"
      answers={[{ title: 'Đã hiểu', onPress: onClose }]}
      onClose={onClose}
    >
      <Text style={styles.text}>Vui lòng xử lý các khoản dưới đây trước khi tiếp tục.</Text>
      <View style={styles.amounts}>
        {amountsToSettle(shown).map(({ label, amount }) => (
          <View key={label} style={styles.amount}>
            <Text style={styles.label}>{label}</Text>
            <Text style={styles.value}>{formatCurrency(amount)}</Text>
          </View>
        ))}
      </View>
      <Support />
    </Dialog>
  );
}

function amountsToSettle({ wallet, referral, held }: DriverDeletionBalances) {
  const debt = Math.max(0, -wallet) + Math.max(0, -referral);
  const amounts = [
    { label: 'Số dư ví', amount: Math.max(0, wallet) },
    { label: 'Ví giới thiệu', amount: Math.max(0, referral) },
  ];
  if (held > 0) amounts.push({ label: 'Trong đó chờ xử lý', amount: held });
  if (debt > 0) amounts.push({ label: 'Nợ cần thanh toán', amount: debt });
  return amounts;
}

function Support() {
  const [copied, setCopied] = useState(false);
  const copy = async () => {
    const isCopied = await setClipboard(ACCOUNT_SUPPORT_EMAIL).catch(() => false);
    setCopied(isCopied);
    if (!isCopied) showAlert('Chưa sao chép được', 'Bạn có thể nhấn giữ địa chỉ email để sao chép.');
  };
  return (
    <View style={styles.support}>
      <View style={styles.address}>
        <Text style={APP_TEXT.muted}>{ACCOUNT_SUPPORT_LABEL}</Text>
        <Text selectable style={APP_TEXT.body}>
          {ACCOUNT_SUPPORT_EMAIL}
        </Text>
      </View>
      <Button
        variant="text"
        title={copied ? 'Đã chép' : 'Sao chép'}
        accessibilityLabel="Sao chép email hỗ trợ"
        onPress={copy}
        style={styles.copy}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  text: { ...APP_TEXT.body, textAlign: 'center' },
  amounts: { gap: SPACING.sm },
  amount: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: SPACING.md },
  label: { ...APP_TEXT.body, flexShrink: 1 },
  value: { ...APP_TEXT.body, fontWeight: FONT_WEIGHT.semibold, fontVariant: ['tabular-nums'] },
  support: {
    ...APP_SURFACE.softCard,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: SPACING.md,
    paddingHorizontal: SPACING.lg,
    paddingVertical: SPACING.md,
  },
  address: { flexShrink: 1 },
  copy: { paddingHorizontal: 0 },
});
