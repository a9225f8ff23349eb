/*
 * Draws a route as rows with a narrow track on the left and the texts on the right. Each row draws
 * its own ring and its own piece of line, which stretches with the height of the texts, so a long
 * address needs no measuring. The label is also the key of its row and must therefore differ from
 * the others in the route.
 */
import { StyleSheet, Text, View } from 'react-native';
import { APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import type { TripRow } from './tripDetailsRows';

/** The places of a ride along a line, with a ring at the pickup and at each destination. */
export const RiderTripRoute = ({ rows }: { rows: TripRow[] }) => (
  <View>
    {rows.map(({ label, value, look }, index) => {
      // The line ends at the last place: of three rows, the first two draw a piece and the third
      // draws none.
      const isLast = index === rows.length - 1;
      // A `former` place has no ring and stays muted, but the line runs on past it.
      const isStop = look !== 'former';
      return (
        <View key={label} style={styles.row}>
          <View aria-hidden style={styles.track}>
            {isStop && <View style={[styles.ring, look === 'pickup' && styles.pickupRing]} />}
            {!isLast && <View style={styles.line} />}
          </View>
          <View style={[styles.texts, !isLast && styles.apart]}>
            <Text style={[APP_TEXT.muted, isStop && styles.stopLabel]}>
              {isStop ? label.toLocaleUpperCase('vi') : label}
            </Text>
            <Text selectable style={isStop ? APP_TEXT.body : APP_TEXT.muted}>
              {value}
            </Text>
          </View>
        </View>
      );
    })}
  </View>
);

/**
 * Also the width of the track, so that the texts line up in rows without a ring. Half of it, 6, as
 * the radius makes the square a circle.
 */
const RING = 12;

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: SPACING.md },
  track: { width: RING, alignItems: 'center' },
  ring: {
    width: RING,
    height: RING,
    marginTop: 3.5, // level with the label
    borderRadius: RING / 2,
    borderWidth: 3,
    borderColor: '#FF4B6E',
  },
  pickupRing: { borderColor: '#10B98D' },
  line: { flex: 1, width: 1, backgroundColor: APP_UI.inputBorder },
  texts: { flex: 1 },
  apart: { paddingBottom: SPACING.md },
  stopLabel: { fontWeight: '700' },
});
