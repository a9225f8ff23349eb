/*
 * Draws one `TripRow` for the driver, with the value beside its label or below it, as `look` and
 * the large-text setting decide.
 */
import { StyleSheet, Text, View } from 'react-native';
import { TRIP_ADDRESS_TEXT } from '@/rides/display/TripAddressText';
import { useLargeText } from '@/ui/forms/FormRow';
import { APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import type { TripRow } from './tripDetailsRows';

/** A label and its value, on the driver's page of a ride. */
export function InfoRow({ label, value, look }: TripRow) {
  const isLargeText = useLargeText();
  const isStop = look === 'pickup' || look === 'destination';
  // A `former` place gets the address style like the stops, but not their bold label.
  const isStacked = isStop || look === 'former' || look === 'stacked';
  // With normal text a `total` stands beside its label. With large text it moves below, yet
  // without `TRIP_ADDRESS_TEXT`, which depends on `isStacked` alone.
  const isBeside = !isStacked && !isLargeText;
  return (
    <View style={isBeside && styles.beside}>
      <Text style={[APP_TEXT.muted, isBeside && styles.label, isStop && styles.stopLabel]}>{label}</Text>
      <Text
        selectable
        style={[
          APP_TEXT.body,
          isStacked && TRIP_ADDRESS_TEXT,
          isBeside && styles.value,
          look === 'code' && APP_TEXT.muted,
          look === 'total' && styles.total,
        ]}
      >
        {value}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  beside: { flexDirection: 'row', alignItems: 'baseline', gap: SPACING.md },
  label: { flex: 1 },
  stopLabel: { fontWeight: '700' },
  value: { maxWidth: '56%', textAlign: 'right' },
  total: { fontSize: 20, lineHeight: 28, fontWeight: '700', color: APP_UI.blue },
});
