/*
 * Shows the rider what a changed pickup or drop-off costs and passes their yes or no to `respond`.
 * The quote comes with its amounts already calculated: `moneyRows` only chooses which of them to
 * show and formats them, and `MoneyRow` draws one line. The new total stands apart below a rule.
 * Nothing is stored here, so the dialog stays until the owner passes null as the confirmation.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import type { ChangedField } from '@/rides/record/placeChange';
import { Button } from '@/ui/controls/Button';
import { PickerModal } from '@/ui/pickers/PickerModal';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { MODAL_MAX_WIDTH } from '@/ui/theme/screenLayout';
import { COLORS } from '@/ui/theme/tokens';
import type { LocationChangeConfirmation } from './useRideLocationChange';

interface Props {
  confirmation: LocationChangeConfirmation | null;
}

/** Asks the rider whether they agree to the price of another pickup or drop-off. */
export function DropoffChangeConfirmation({ confirmation }: Props) {
  if (!confirmation) return null;
  const { quote, field, currentAddress, nextAddress, respond } = confirmation;
  // Closing the modal and the cancel button both end here, so the owner gets an answer on either
  // way out.
  const refuse = () => respond(false);
  const title = field === 'pickup' ? 'Xác nhận đổi điểm đón' : 'Xác nhận đổi điểm đến';
  return (
    <PickerModal title={title} onClose={refuse} closeLabel="Huỷ bỏ" maxWidth={MODAL_MAX_WIDTH} cardStyle={styles.card}>
      <ScrollView bounces={false} style={styles.scroll} contentContainerStyle={styles.content}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        {field === 'pickup' && (
          <View style={styles.addresses}>
            <Text style={APP_TEXT.body}>Điểm đón hiện tại: {currentAddress}</Text>
            <Text style={APP_TEXT.body}>Điểm đón mới: {nextAddress}</Text>
          </View>
        )}
        {moneyRows(field, quote).map(([label, amount]) => (
          <MoneyRow key={label} label={label} amount={amount} />
        ))}
        <View style={styles.rule} />
        <MoneyRow emphasised label="Tổng mới" amount={formatCurrency(quote.priceSummary.customerPaysTotalVnd)} />
        <View style={styles.buttons}>
          <Button modern variant="neutral" title="Huỷ bỏ" onPress={refuse} style={styles.button} />
          <Button modern title="Đồng ý" onPress={() => respond(true)} style={styles.button} />
        </View>
      </ScrollView>
    </PickerModal>
  );
}

/**
 * Picks the rows by the kind of change. A drop-off with an old total of 50,000, a new fare of
 * 60,000, a fee of 5,000 now and in total, nothing passed through and a difference of 15,000 gives
 * five rows: old total, new fare, this fee, accumulated fee and "+" with the difference.
 */
function moneyRows(
  field: ChangedField,
  { priceSummary, previousTotalVnd, changeFeeVnd, differenceVnd }: LocationChangeConfirmation['quote'],
): [label: string, amount: string][] {
  const { routeFareAmountVnd, dropoffChangeFeeTotalVnd, passThroughTotalVnd } = priceSummary;
  const isDropoff = field === 'dropoff';
  // The third value decides whether a row appears. A drop-off shows its accumulated fee even at 0,
  // while a pickup shows earlier drop-off fees only above 0. A fee of 0 for this change is shown,
  // a missing one is not; the 0 in its place just keeps the amount a number.
  const rows: [label: string, amount: number, shown: boolean][] = [
    ['Tổng cũ', previousTotalVnd, true],
    ['Cước mới sau ưu đãi', routeFareAmountVnd, true],
    ['Phí đổi lần này', changeFeeVnd ?? 0, isDropoff && changeFeeVnd !== undefined],
    ['Phí đổi tích lũy (gồm lần này)', dropoffChangeFeeTotalVnd, isDropoff],
    ['Phí đổi điểm đến đã có', dropoffChangeFeeTotalVnd, !isDropoff && dropoffChangeFeeTotalVnd > 0],
    ['Khoản thu hộ', passThroughTotalVnd, passThroughTotalVnd > 0],
  ];
  // Marks an increase. For 0 or a lower price nothing is added, and the text is whatever
  // `formatCurrency` returns.
  const sign = differenceVnd > 0 ? '+' : '';
  // The labels serve as list keys in the dialog, so two visible rows must not share one. The two
  // rows for accumulated drop-off fees exclude each other by `field`.
  return [
    ...rows.flatMap(([label, amount, shown]): [string, string][] => (shown ? [[label, formatCurrency(amount)]] : [])),
    ['Chênh lệch', sign + formatCurrency(differenceVnd)],
  ];
}

/**
 * Takes the amount as finished text, because the difference carries a sign that a plain number
 * would lose.
 */
function MoneyRow({ label, amount, emphasised = false }: { label: string; amount: string; emphasised?: boolean }) {
  return (
    <View style={styles.row}>
      <Text style={[styles.label, emphasised && styles.emphasised]}>{label}:</Text>
      <Text style={[styles.amount, emphasised && styles.emphasised]}>{amount}</Text>
    </View>
  );
}

/**
 * The card stops at 90% of the height and its content scrolls, buttons included. A row wraps when
 * label and amount don't fit side by side; the automatic left margin then keeps the amount at the
 * right edge, and digits of equal width keep the amounts aligned.
 */
const styles = StyleSheet.create({
  card: { maxHeight: '90%', overflow: 'hidden' },
  scroll: { flexGrow: 0 },
  content: { padding: 20, gap: 10 },
  title: { ...APP_TEXT.heading, fontSize: 18, textAlign: 'center', marginBottom: 4 },
  addresses: { gap: 6, marginBottom: 4 },
  row: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: 12 },
  label: { ...APP_TEXT.body, color: COLORS.muted },
  amount: { ...APP_TEXT.body, fontVariant: ['tabular-nums'], marginLeft: 'auto' },
  emphasised: { fontWeight: '600', color: COLORS.primaryPressed },
  rule: { height: 1, backgroundColor: COLORS.border },
  buttons: { flexDirection: 'row', gap: 12, marginTop: 8 },
  button: { flex: 1 },
});
