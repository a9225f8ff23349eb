import { StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { ContentSection } from '@/ui/account/ContentSection';
import { Button } from '@/ui/controls/Button';
import { Input, type InputProps } from '@/ui/forms/Input';
import { numberInput } from '@/ui/forms/numberInput';
import { useEntryInputFocus } from '@/ui/forms/useEntryInputFocus';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';
import type { ReferralWallet } from '../referralRecords';
import { WalletState } from './ReferralWalletHistory';
import type { ReferralAccount } from './useReferralWallet';
import { useReferralWithdrawal } from './useReferralWithdrawal';
import { type WithdrawalFields, withdrawalSummary } from './withdrawalForm';

/** The amount, the bank account, and a summary with the tax. */
export function ReferralWithdrawalForm({ account, wallet }: { account: ReferralAccount; wallet: ReferralWallet }) {
  const form = useReferralWithdrawal(account, wallet);
  const amountField = useEntryInputFocus(true);
  const summary = withdrawalSummary(form.fields.amount, wallet);
  const field = (name: keyof WithdrawalFields): InputProps => ({
    value: form.fields[name],
    onChangeText: form.change(name),
    error: form.errors[name],
    editable: !form.isBusy,
    required: true,
  });

  return (
    <ContentSection title="Thông tin rút tiền" modern contentStyle={styles.card}>
      <Input
        {...field('amount')}
        ref={amountField}
        label="Số tiền"
        money
        placeholder="Ví dụ: 200000"
        hint={`Khả dụng ${formatCurrency(summary.spendable)}`}
      />
      <Input {...field('bankName')} label="Ngân hàng" placeholder="Tên ngân hàng" />
      <Input
        {...field('bankAccount')}
        {...numberInput(form.fields.bankAccount, LONGEST_ACCOUNT, form.change('bankAccount'))}
        label="Số tài khoản"
        placeholder="6–24 chữ số"
      />
      <Input
        {...field('bankAccountHolder')}
        label="Chủ tài khoản"
        autoCapitalize="characters"
        autoCorrect={false}
        placeholder="NGUYEN VAN AN"
      />
      <Summary {...summary} />
      {account.hasFailed && <WalletState account={account} />}
      <Button title="Gửi lệnh rút" loading={form.isBusy} onPress={form.submit} />
    </ContentSection>
  );
}

const LONGEST_ACCOUNT = 24;

const Summary = ({ amount, taxAmount, totalRequired, releasedTax, ...month }: ReturnType<typeof withdrawalSummary>) => (
  <View style={styles.summary}>
    <Line label="Tiền nhận" amount={amount} />
    <Line label="Thuế tạm giữ" amount={taxAmount} />
    <Line label="Tổng cần trong ví" amount={totalRequired} isTotal />
    {releasedTax !== 0 && <Text style={APP_TEXT.muted}>Giải phóng thuế tạm giữ dư: {formatCurrency(releasedTax)}</Text>}
    <Text style={APP_TEXT.muted}>Đã rút trong tháng: {formatCurrency(month.paidThisMonth)}</Text>
  </View>
);

const Line = ({ label, amount, isTotal = false }: { label: string; amount: number; isTotal?: boolean }) => (
  <View style={[styles.line, isTotal && styles.totalLine]}>
    <Text style={[APP_TEXT.body, isTotal && styles.total]}>{label}</Text>
    <Text style={[styles.amount, isTotal && styles.total]}>{formatCurrency(amount)}</Text>
  </View>
);

const styles = StyleSheet.create({
  card: { padding: SPACING.lg },
  summary: { gap: SPACING.sm, marginBottom: SPACING.lg },
  line: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: SPACING.md },
  totalLine: { paddingTop: SPACING.sm, borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: COLORS.border },
  amount: { ...APP_TEXT.body, fontVariant: ['tabular-nums'] },
  total: { fontWeight: FONT_WEIGHT.semibold },
});
