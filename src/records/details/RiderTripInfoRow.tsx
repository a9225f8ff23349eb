/*
 * Draws one `TripRow` for the rider in half a line, with the value beside the label, or with the
 * value below it. `look` picks the layout, but large text always puts the value below at full
 * width. The halves count on a parent that wraps its rows.
 */
import { StyleSheet, Text, View } from 'react-native';
import { useLargeText } from '@/ui/forms/FormRow';
import { APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import type { TripRow } from './tripDetailsRows';

/** A label and its value, on the rider's page of a ride. */
export function RiderTripInfoRow({ label, value, look }: TripRow) {
  const isLargeText = useLargeText();
  const isHalf = !isLargeText && (look === 'short' || look === 'code');
  const isBeside = !isLargeText && !isHalf && look !== 'stacked';
  return (
    <View style={[styles.row, isHalf && styles.half, isBeside && styles.beside]}>
      <Text style={[APP_TEXT.muted, isBeside && styles.label]}>{label}</Text>
      <Text selectable style={[APP_TEXT.body, isBeside && styles.value, look === 'total' && styles.total]}>
        {value}
      </Text>
    </View>
  );
}

/**
 * Two halves with a basis of 40% fit on a line and a third wraps. A half left alone grows to the
 * full width.
 */
const styles = StyleSheet.create({
  row: { width: '100%' },
  half: { width: 'auto', minWidth: 'auto', flexGrow: 1, flexBasis: '40%' }, // never narrower than a code or a date
  beside: { flexDirection: 'row', alignItems: 'baseline', gap: SPACING.md },
  label: { flex: 1 },
  value: { maxWidth: '60%', textAlign: 'right' },
  total: { fontSize: 20, lineHeight: 28, fontWeight: '700', color: APP_UI.blue },
});
