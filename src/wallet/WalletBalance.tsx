import type { ComponentProps } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Button } from '@/ui/controls/Button';
import { UI_STYLES } from '@/ui/theme/accountStyles';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';

interface Props {
  label: string;
  amount: string;
  isDebt?: boolean;
  /** Shown below the amount. It takes no space in the layout, so nothing moves when it disappears. */
  hint?: string;
  button: ComponentProps<typeof Button>;
}

/** The amount in a wallet, with a button beside it to pay in or withdraw. */
export const WalletBalance = ({ label, amount, isDebt = false, hint, button }: Props) => (
  <View style={styles.balance}>
    <View style={styles.figure}>
      <Text style={APP_TEXT.muted}>{label}</Text>
      <Text style={[styles.amount, isDebt && styles.debt]}>{amount}</Text>
      {hint && <Text style={styles.hint}>{hint}</Text>}
    </View>
    <Button {...button} modern style={styles.button} />
  </View>
);

const styles = StyleSheet.create({
  balance: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: SPACING.md,
  },
  figure: { flexGrow: 1, flexShrink: 1 },
  amount: { ...APP_TEXT.amount, fontVariant: ['tabular-nums'] },
  hint: { ...APP_TEXT.muted, position: 'absolute', bottom: -10 },
  debt: { color: COLORS.danger },
  button: {
    ...UI_STYLES.walletActionSize,
    width: undefined, // grows with large text
    minWidth: UI_STYLES.walletActionSize.width,
    borderColor: 'transparent',
  },
});
