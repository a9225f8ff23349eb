/*
 * Draws the driver's arrow over a halo, with a wave around it unless the map follows the driver or
 * motion is reduced. The drawing sits in a `GlidingMarker`, which gets the coordinate, while the
 * arrow's turn is computed here from the driver's heading and the map's.
 */
import { StyleSheet, View } from 'react-native';
import type { LatLng } from '@/core/geo/geoMath';
import { isValidHeading } from '@/core/geo/heading';
import { useReduceMotion } from '@/platform/reduceMotion';
import { Wave } from '@/platform/Wave';
import { AppIcon } from '@/ui/controls/AppIcon';
import { COLORS } from '@/ui/theme/tokens';
import { useMapHeading } from '../map/mapCameraContext';
import { GlidingMarker, WITH_CAMERA } from './GlidingMarker';

interface Props {
  coordinate: LatLng;
  heading?: number | null;
  /** The map follows the driver. The arrow then does not pulse. */
  navigating?: boolean;
}

const GLYPH_HEADING = 45; // the drawn arrow points north-east

/** The driver's own position and direction. */
export function GoongSelfArrow({ coordinate, heading, navigating = false }: Props) {
  const mapHeading = useMapHeading();
  const reduceMotion = useReduceMotion();
  // The marker is drawn upright on the screen, so the map's own turn is taken off. Heading 90 on a
  // map with north up gives 90 - 0 - 45 = 45, which turns the north-east glyph to the east. On a
  // map turned by 90 it gives -45, straight up. Without a valid heading the arrow points up as
  // well.
  const turn = (isValidHeading(heading) ? heading - mapHeading : 0) - GLYPH_HEADING;
  return (
    <GlidingMarker id="self-arrow" coordinate={coordinate} glide={WITH_CAMERA}>
      <View style={styles.box}>
        {!navigating && !reduceMotion && <Wave style={styles.wave} />}
        <View style={styles.halo} />
        <View style={[styles.arrow, { transform: [{ rotate: `${turn}deg` }] }]}>
          <AppIcon name="navigate" size={40} color={COLORS.background} style={styles.outline} />
          <AppIcon name="navigate" size={32} color={COLORS.primary} style={styles.glyph} />
        </View>
      </View>
    </GlidingMarker>
  );
}

/**
 * Absolute, so that wave and halo lie behind the arrow in the middle of the box and take no room
 * from it.
 */
const circle = (diameter: number) => ({
  position: 'absolute' as const,
  width: diameter,
  height: diameter,
  borderRadius: diameter / 2,
  borderWidth: 2,
  borderColor: COLORS.primaryOverlay55,
});

const styles = StyleSheet.create({
  box: { width: 72, height: 72, alignItems: 'center', justifyContent: 'center' },
  wave: { ...circle(72), backgroundColor: COLORS.primaryOverlay30 },
  halo: { ...circle(44), backgroundColor: COLORS.primaryOverlay18 },
  arrow: { width: 40, height: 40, alignItems: 'center', justifyContent: 'center' },
  outline: {
    position: 'absolute',
    textShadowColor: 'rgba(0,0,0,0.18)',
    textShadowOffset: { width: 0, height: 1 },
    textShadowRadius: 2,
  },
  glyph: { position: 'absolute', top: 3 }, // 1 px above the middle
});
