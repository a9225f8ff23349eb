/*
 * Shows the state that useFeeEntries returns as a spinner, a sentence or one row for each option.
 * The amounts live in that state and not here: a row gets its text from fees.amounts and hands
 * each edit back to fees.enter under the option's id. A row can be edited only if neither the
 * whole list is disabled nor its own option is locked.
 */
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import type { PassThroughFeeOption } from '@/rides/service/passThroughFees';
import { AmountInput } from '@/ui/forms/AmountInput';
import { useLargeText } from '@/ui/forms/FormRow';
import { APP_SURFACE, APP_TEXT, NO_FOCUS_RING } from '@/ui/theme/appTheme';
import { COLORS, FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';

import type { useFeeEntries } from './useFeeEntries';

interface Props {
  fees: ReturnType<typeof useFeeEntries>;
  disabled: boolean;
}

/** One amount for each fee that the driver may have paid on the way. */
export function FeeEntryList({ fees, disabled }: Props) {
  // Comes before the check for an empty list, so that the driver is not told there are no fees
  // while they are still loading.
  if (fees.loading)
    return <ActivityIndicator color={COLORS.primary} aria-label="Đang tải phụ phí" style={styles.wait} />;
  if (fees.options.length === 0) {
    // After a failure this is false, which React draws as nothing, so a failed load does not read
    // as "no fees are offered".
    return !fees.failed && <Text style={APP_TEXT.body}>Không có loại phụ phí nào đang bật.</Text>;
  }
  return fees.options.map((option) => (
    <FeeEntry
      key={option.id}
      option={option}
      amount={fees.amounts[option.id]}
      readOnly={disabled || option.locked}
      onChange={(digits) => fees.enter(option.id, digits)}
    />
  ));
}

interface EntryProps {
  option: PassThroughFeeOption;
  /**
   * Text and not a number, so that an emptied field stays empty and does not turn into 0.
   */
  amount: string;
  readOnly: boolean;
  onChange: (digits: string) => void;
}

function FeeEntry({ option: { label, amountVnd, locked }, amount, readOnly, onChange }: EntryProps) {
  const largeText = useLargeText();
  // A locked fee gets the explanation even if it has a suggested amount. An open fee with the
  // amount 0 gets false and so no second line, while 10,000 gives a suggestion.
  const hint = locked
    ? 'Khoản đã lưu được giữ nguyên vì loại phụ phí này vừa tắt'
    : amountVnd > 0 && `Mức gợi ý ${formatCurrency(amountVnd)}`;
  return (
    <View style={styles.row}>
      <View style={styles.texts}>
        <Text style={APP_TEXT.body}>{label}</Text>
        {hint && <Text style={APP_TEXT.muted}>{hint}</Text>}
      </View>
      <View style={[styles.field, largeText && styles.wideField, locked && styles.locked]}>
        <AmountInput
          aria-label={`Số tiền ${label}`}
          value={amount}
          onChangeText={onChange}
          placeholderTextColor={COLORS.text}
          editable={!readOnly}
          style={styles.input}
        />
        <Text style={APP_TEXT.body}>đ</Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  wait: { paddingVertical: SPACING.xl },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.sm },
  texts: { flexGrow: 1, flexShrink: 1, flexBasis: 120 },
  field: {
    ...APP_SURFACE.input,
    flexDirection: 'row',
    alignItems: 'center',
    flexGrow: 1,
    flexBasis: 130,
    maxWidth: 180,
    marginLeft: 'auto',
    minHeight: 48,
    paddingRight: SPACING.md,
  },
  wideField: { flexBasis: '100%', maxWidth: '100%' },
  locked: { backgroundColor: COLORS.surfaceAlt },
  input: {
    ...NO_FOCUS_RING,
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    paddingHorizontal: SPACING.sm,
    textAlign: 'right',
    fontSize: 18,
    fontWeight: FONT_WEIGHT.medium,
    fontVariant: ['tabular-nums'],
    color: COLORS.text,
  },
});
