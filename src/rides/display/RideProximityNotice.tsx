import { StyleSheet, Text, View } from 'react-native';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, RADIUS, SHADOW, SPACING } from '@/ui/theme/tokens';
import type { ProximityTarget } from '../record/proximityTarget';
import { LocationPin } from './LocationPin';

/** Tells a driver that the next point is near. */
export function RideProximityNotice({ title, kind }: Pick<ProximityTarget, 'title' | 'kind'>) {
  return (
    <View role="status" aria-live="polite" style={styles.card}>
      <LocationPin kind={kind === 'pickup' ? 'pickup' : 'dropoff'} />
      <Text numberOfLines={1} style={styles.title}>
        {title}
      </Text>
    </View>
  );
}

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
