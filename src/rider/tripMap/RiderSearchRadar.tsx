import { useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';
import { nativeDriver } from '@/platform/animation';
import { useReduceMotion } from '@/platform/reduceMotion';
import { COLORS } from '@/ui/theme/tokens';

const PULSE_MS = 1_500;
const DIM_MS = 180;

/** The pickup while a driver is sought: a point that sends out waves. */
export function RiderSearchRadar() {
  const [pulse] = useState(() => new Animated.Value(0));
  const reduceMotion = useReduceMotion();

  useEffect(() => {
    if (reduceMotion) return pulse.setValue(0.5); // a still ring
    pulse.setValue(0);
    const wave = Animated.timing(pulse, {
      toValue: 1,
      duration: PULSE_MS,
      easing: Easing.out(Easing.ease),
      useNativeDriver: nativeDriver,
    });
    const loop = Animated.loop(wave);
    loop.start();
    return () => loop.stop();
  }, [pulse, reduceMotion]);

  const scale = pulse.interpolate({ inputRange: [0, 1], outputRange: [0.45, 1] });
  const opacity = pulse.interpolate({ inputRange: [0, 0.7, 1], outputRange: [0.5, 0.18, 0] });
  return (
    <View pointerEvents="none" style={styles.radar}>
      <Animated.View style={[styles.wave, { opacity, transform: [{ scale }] }]} />
      <View style={styles.core} />
    </View>
  );
}

/** Darkens the map around the radar, and lets it brighten again. */
export function SearchingDim({ visible }: { visible: boolean }) {
  const [opacity] = useState(() => new Animated.Value(0));

  useEffect(() => {
    const change = Animated.timing(opacity, {
      toValue: visible ? 1 : 0,
      duration: DIM_MS,
      easing: Easing.out(Easing.ease),
      useNativeDriver: nativeDriver,
    });
    change.start();
    return () => change.stop();
  }, [opacity, visible]);

  return <Animated.View pointerEvents="none" style={[styles.dim, { opacity }]} />;
}

const circle = (diameter: number) => ({ width: diameter, height: diameter, borderRadius: diameter / 2 });

const styles = StyleSheet.create({
  radar: { width: 72, height: 72, alignItems: 'center', justifyContent: 'center' },
  wave: {
    ...circle(72),
    position: 'absolute',
    borderWidth: 2,
    borderColor: COLORS.primaryOverlay55,
    backgroundColor: COLORS.primaryOverlay30,
  },
  core: { ...circle(22), borderWidth: 3, borderColor: COLORS.background, backgroundColor: COLORS.primary },
  dim: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0,0,0,0.18)' },
});
