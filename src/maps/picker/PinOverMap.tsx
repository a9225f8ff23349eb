import { StyleSheet, Text, View } from 'react-native';
import { LOCATION_PIN_SIZE, LocationPin } from '@/rides/display/LocationPin';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, SHADOW } from '@/ui/theme/tokens';
import type { PickerField } from './pickerModel';

interface Props {
  field: PickerField;
  /** The number of the destination, if the ride has two. */
  number: number | null;
  /** The distance of the tip from the top of the map. */
  tipTop: number;
  hint?: string;
}

/** The pin that stands still while the rider drags the map below it. */
export function PinOverMap({ field, number, tipTop, hint = 'Kéo bản đồ để chỉnh vị trí' }: Props) {
  return (
    <View pointerEvents="none" style={[styles.place, { top: tipTop - LOCATION_PIN_SIZE }]}>
      <View style={styles.pin}>
        <View style={styles.stemEdge} />
        <LocationPin kind={field === 'pickup' ? 'pickup' : 'dropoff'} number={number} />
      </View>
      <Text style={styles.hint}>{hint}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  place: { position: 'absolute', left: 0, right: 0, alignItems: 'center' },
  pin: { alignItems: 'center', transformOrigin: 'bottom', transform: [{ scale: 1.6 }] },
  /** A light edge between the stem and the dot of the phone's position, which is often right below the pin. */
  stemEdge: {
    position: 'absolute',
    bottom: -1,
    width: 4,
    height: LOCATION_PIN_SIZE / 2,
    borderRadius: 2,
    backgroundColor: COLORS.background,
  },
  hint: {
    ...APP_TEXT.muted,
    ...SHADOW.card,
    marginTop: 20, // leaves the place under the tip visible
    paddingHorizontal: 12,
    paddingVertical: 4,
    borderRadius: 14,
    overflow: 'hidden',
    color: COLORS.text,
    backgroundColor: COLORS.background,
  },
});
