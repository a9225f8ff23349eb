/*
 * Lays a coloured layer over a map and animates its opacity whenever the target or the duration
 * changes.
 */
import { useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet } from 'react-native';
import { nativeDriver } from '@/platform/animation';

interface MapDimProps {
  color: string;
  /** 0: the map is clear. */
  opacity: number;
  durationMs: number;
}

/** Darkens a map and everything on it. Touches pass through. */
export function MapDim({ color, opacity, durationMs }: MapDimProps) {
  // Starts at the target, so a map that opens dim does not fade in; later targets are reached from
  // the opacity shown at that moment.
  const [shown] = useState(() => new Animated.Value(opacity));

  useEffect(() => {
    const change = Animated.timing(shown, {
      toValue: opacity,
      duration: durationMs,
      easing: Easing.out(Easing.ease),
      useNativeDriver: nativeDriver,
    });
    change.start();
    return () => change.stop();
  }, [shown, opacity, durationMs]);

  return (
    <Animated.View pointerEvents="none" style={[StyleSheet.absoluteFill, { backgroundColor: color, opacity: shown }]} />
  );
}
