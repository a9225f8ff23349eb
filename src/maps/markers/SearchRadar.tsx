/*
 * Draws a dot with a wave around it, or a still ring if the user wants less motion. When not
 * `active`, the dot remains alone in a box of the same size, so nothing around it shifts.
 */
import { StyleSheet, View } from 'react-native';
import { useReduceMotion } from '@/platform/reduceMotion';
import { Wave } from '@/platform/Wave';
import { COLORS } from '@/ui/theme/tokens';

/** A point on the map that sends out waves while `active`. */
export function SearchRadar({ active = true }: { active?: boolean }) {
  // Read on every render, even when not `active`, since hooks must not be called conditionally.
  const reduceMotion = useReduceMotion();
  return (
    <View pointerEvents="none" style={styles.radar}>
      {active && (reduceMotion ? <View style={[styles.wave, styles.still]} /> : <Wave style={styles.wave} />)}
      <View style={styles.core} />
    </View>
  );
}

const circle = (diameter: number) => ({ width: diameter, height: diameter, borderRadius: diameter / 2 });

/**
 * The still ring is the full wave scaled down: 72 * 0.73 gives about 53 px.
 */
const styles = StyleSheet.create({
  radar: { width: 72, height: 72, alignItems: 'center', justifyContent: 'center' },
  wave: {
    ...circle(72),
    position: 'absolute',
    borderWidth: 2,
    borderColor: COLORS.primaryOverlay55,
    backgroundColor: COLORS.primaryOverlay30,
  },
  still: { opacity: 0.27, transform: [{ scale: 0.73 }] }, // like a wave half-way
  core: { ...circle(22), borderWidth: 3, borderColor: COLORS.background, backgroundColor: COLORS.primary },
});
