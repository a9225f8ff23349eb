/*
 * Marks a position on the map with a solid dot on a pale halo, behind which two rings grow and
 * fade in a loop. Each ring drives its size and opacity from one animated value and stops its own
 * loop on unmount. With reduced motion, the dot and halo stay and the rings are not drawn.
 */
import { useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';
import type { LatLng } from '@/core/geo/geoMath';
import { nativeDriver } from '@/platform/animation';
import { MapMarker } from '@/platform/map';
import { useReduceMotion } from '@/platform/reduceMotion';
import { COLORS } from '@/ui/theme/tokens';

const RING_MS = 2_000;
/**
 * One ring per entry; the value is also the ring's React key, so the entries must differ.
 */
const RING_DELAYS_MS = [0, 900];

/** The phone's own position: a dot that sends out rings. */
export function MapSelfPuck({ position }: { position: LatLng }) {
  return (
    <MapMarker id="self-puck" at={[position.lng, position.lat]} anchor={{ x: 0.5, y: 0.5 }}>
      <View style={styles.box}>
        {RING_DELAYS_MS.map((delay) => (
          <Ring key={delay} delay={delay} />
        ))}
        <View style={styles.halo} />
        <View style={styles.core} />
      </View>
    </MapMarker>
  );
}

function Ring({ delay }: { delay: number }) {
  const [growth] = useState(() => new Animated.Value(0));
  const reduceMotion = useReduceMotion();

  useEffect(() => {
    if (reduceMotion) return;
    const grow = Animated.timing(growth, {
      toValue: 1,
      duration: RING_MS,
      easing: Easing.out(Easing.ease),
      useNativeDriver: nativeDriver,
    });
    // At the end of `grow` the ring is invisible, so this jump back to the small size is not seen
    // as shrinking.
    const back = Animated.timing(growth, { toValue: 0, duration: 0, useNativeDriver: nativeDriver });
    const loop = Animated.loop(Animated.sequence([Animated.delay(delay), grow, back]));
    loop.start();
    return () => loop.stop();
  }, [growth, delay, reduceMotion]);

  if (reduceMotion) return null;
  // The smallest ring is 128 × 0.35 = 44.8 wide, about the halo's 44, so it seems to leave from
  // the halo's edge.
  const scale = growth.interpolate({ inputRange: [0, 1], outputRange: [0.35, 1] });
  const opacity = growth.interpolate({ inputRange: [0, 1], outputRange: [0.28, 0] });
  return <Animated.View style={[styles.ring, { opacity, transform: [{ scale }] }]} />;
}

const circle = (diameter: number) => ({
  position: 'absolute' as const,
  width: diameter,
  height: diameter,
  borderRadius: diameter / 2,
});

const styles = StyleSheet.create({
  box: { width: 128, height: 128, alignItems: 'center', justifyContent: 'center' },
  ring: { ...circle(128), borderWidth: 2, borderColor: COLORS.primary },
  halo: { ...circle(44), backgroundColor: COLORS.primaryOverlay18 },
  core: { ...circle(24), backgroundColor: COLORS.primary, borderWidth: 3, borderColor: COLORS.background },
});
