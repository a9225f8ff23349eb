import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';

export interface Cost {
  label: string;
  amount: number | null | undefined;
  /** Draws the row as the total. */
  strong?: boolean;
  /** Draws the amount with a minus. */
  negative?: boolean;
  /** Shows a wheel while the server calculates the amount. */
  isReckoning?: boolean;
}

/** One amount of a bill; "—" when it is missing. */
export function CostRow({ label, amount, strong = false, negative = false, isReckoning }: Cost) {
  const text = formatCurrency(amount ?? Number.NaN);
  return <CostText label={label} value={negative ? `\u2212${text}` : text} strong={strong} isReckoning={isReckoning} />;
}

interface CostTextProps extends Pick<Cost, 'label' | 'strong' | 'isReckoning'> {
  value: string;
}

export const CostText = ({ label, value, strong, isReckoning }: CostTextProps) => (
  <View style={[styles.row, strong && styles.strongRow]}>
    <Text style={[styles.label, strong && styles.strongLabel]}>{label}</Text>
    {isReckoning ? (
      <ActivityIndicator
        color={COLORS.primary}
        aria-label="Đang tính"
        style={[styles.wait, strong && styles.strongWait]}
      />
    ) : (
      <Text style={strong ? styles.strongValue : styles.value}>{value}</Text>
    )}
  </View>
);

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    columnGap: SPACING.md,
    paddingVertical: SPACING.xs,
  },
  strongRow: {
    marginBottom: SPACING.xs,
    paddingBottom: SPACING.sm,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: COLORS.border,
  },
  label: { ...APP_TEXT.body, flexShrink: 1, color: COLORS.muted },
  strongLabel: { color: COLORS.textStrong },
  value: { ...APP_TEXT.body, marginLeft: 'auto', fontWeight: FONT_WEIGHT.medium },
  wait: { height: APP_TEXT.body.lineHeight, marginLeft: 'auto', alignSelf: 'center' },
  strongWait: { height: APP_TEXT.amount.lineHeight },
  strongValue: { ...APP_TEXT.amount, marginLeft: 'auto' },
});
