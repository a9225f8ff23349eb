/*
 * Draws a small card with a pin and a title cut to one line. It holds no state and measures no
 * distance, so whoever renders it decides when the point counts as near.
 */
import { StyleSheet, View } from 'react-native';
import { AnnouncedText } from '@/ui/controls/AnnouncedText';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, RADIUS, SHADOW, SPACING } from '@/ui/theme/tokens';
import type { ProximityTarget } from '../record/proximityTarget';
import { LocationPin } from './LocationPin';

/** Tells a driver that the next point is near. */
export function RideProximityNotice({ title, kind }: Pick<ProximityTarget, 'title' | 'kind'>) {
  // A kind other than 'pickup' gets the drop-off pin.
  return (
    <View style={styles.card}>
      <LocationPin kind={kind === 'pickup' ? 'pickup' : 'dropoff'} />
      <AnnouncedText numberOfLines={1} style={styles.title}>
        {title}
      </AnnouncedText>
    </View>
  );
}

/**
 * flexShrink lets a long title give way inside the card's maximum width.
 */
const styles = StyleSheet.create({
  card: {
    ...SHADOW.card,
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingHorizontal: SPACING.md,
    paddingVertical: SPACING.sm,
    borderRadius: RADIUS.button,
    backgroundColor: COLORS.background,
  },
  title: { ...APP_TEXT.heading, flexShrink: 1 },
});
