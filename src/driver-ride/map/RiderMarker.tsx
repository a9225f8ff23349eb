import { StyleSheet, Text, View } from 'react-native';
import type { LatLng } from '@/core/geo/geoMath';
import { GoongMarker } from '@/maps/markers/GoongMarker';
import { AppIcon } from '@/ui/controls/AppIcon';
import { COLORS, FONT_SIZE, FONT_WEIGHT, RADIUS, SHADOW } from '@/ui/theme/tokens';

interface Props {
  position: LatLng;
  /** Moved aside, because the pin of the pickup would cover it. */
  isAside: boolean;
}

/** The last known position of the rider's phone. */
export const RiderMarker = ({ position, isAside }: Props) => (
  <GoongMarker id="rider-live" kind="user" title="Vị trí khách chia sẻ gần nhất" coordinate={position}>
    <View style={[styles.place, isAside && styles.aside]}>
      <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={styles.caption}>
        Vị trí khách
      </Text>
      <View style={styles.circle}>
        <AppIcon name="person" size={16} color={COLORS.onPrimary} />
      </View>
      <View style={styles.balance} />
    </View>
  </GoongMarker>
);

const CAPTION_HEIGHT = 22;

const styles = StyleSheet.create({
  place: { alignItems: 'center' },
  aside: { transform: [{ translateX: 40 }] },
  caption: {
    ...SHADOW.card,
    height: CAPTION_HEIGHT,
    lineHeight: CAPTION_HEIGHT,
    paddingHorizontal: 8,
    borderRadius: RADIUS.pill,
    fontSize: FONT_SIZE.caption,
    fontWeight: FONT_WEIGHT.medium,
    color: COLORS.text,
    backgroundColor: COLORS.background,
  },
  circle: {
    width: 30,
    height: 30,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderColor: COLORS.background,
    borderRadius: 15,
    backgroundColor: COLORS.primary,
  },
  balance: { height: CAPTION_HEIGHT }, // keeps the circle in the middle, on the position
});
