import { StyleSheet, Text, View } from 'react-native';
import { COLORS } from '@/ui/theme/tokens';

/** Height of the pin. */
export const LOCATION_PIN_SIZE = 24;
export const PICKUP_PIN_COLOR = COLORS.pinOrigin;
export const DESTINATION_PIN_COLOR = COLORS.pinDest;

interface Props {
  kind?: 'pickup' | 'dropoff';
  color?: string;
  /** The number of the destination, if the ride has two. */
  number?: number | null;
}

/** The pin of maps and address lists. */
export function LocationPin({
  kind = 'dropoff',
  color = kind === 'pickup' ? PICKUP_PIN_COLOR : DESTINATION_PIN_COLOR,
  number,
}: Props) {
  const numberColor = color === DESTINATION_PIN_COLOR ? COLORS.textStrong : COLORS.onPrimary;
  return (
    <View aria-hidden pointerEvents="none" style={styles.pin}>
      <View style={[styles.stem, { backgroundColor: color }]} />
      <View style={[styles.head, { backgroundColor: color }]}>
        {number != null && (
          <Text allowFontScaling={false} style={[styles.number, { color: numberColor }]}>
            {number}
          </Text>
        )}
      </View>
    </View>
  );
}

const HEAD = (LOCATION_PIN_SIZE * 2) / 3;
const BORDER = LOCATION_PIN_SIZE / 14;
const STEM_WIDTH = Math.max(2, BORDER);

const styles = StyleSheet.create({
  pin: { width: (LOCATION_PIN_SIZE * 36) / 42, height: LOCATION_PIN_SIZE, alignItems: 'center' },
  head: {
    width: HEAD,
    height: HEAD,
    borderRadius: HEAD / 2,
    borderWidth: BORDER,
    borderColor: COLORS.background,
    alignItems: 'center',
    justifyContent: 'center',
  },
  number: { fontSize: (LOCATION_PIN_SIZE * 19) / 42, lineHeight: LOCATION_PIN_SIZE / 2, fontWeight: '700' },
  stem: {
    position: 'absolute',
    top: HEAD - BORDER, // under the border of the head
    width: STEM_WIDTH,
    height: LOCATION_PIN_SIZE - HEAD + BORDER,
    borderRadius: STEM_WIDTH / 2,
  },
});
