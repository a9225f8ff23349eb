/*
 * Draws a thin bar and fades it out and in without end while it is mounted. It is hidden from
 * screen readers and ignores touches.
 */
import { useEffect, useState } from 'react';
import { Animated, StyleSheet } from 'react-native';
import { nativeDriver } from '@/platform/animation';
import { COLORS } from '@/ui/theme/tokens';

const HALF_BLINK_MS = 500;

/** The blinking bar in the cell that takes the next digit. */
export function CodeCaret() {
  // The initializer runs once, so later renders keep the same value and do not disturb the
  // blinking.
  const [opacity] = useState(() => new Animated.Value(1));

  useEffect(() => {
    const fadeTo = (toValue: number) =>
      Animated.timing(opacity, { toValue, duration: HALF_BLINK_MS, useNativeDriver: nativeDriver });
    // Two fades of 500 ms make one blink per second.
    const blinking = Animated.loop(Animated.sequence([fadeTo(0), fadeTo(1)]));
    blinking.start();
    // The loop never ends by itself, so it must be stopped on unmount.
    return () => blinking.stop();
  }, [opacity]);

  return <Animated.View aria-hidden style={[styles.caret, { opacity }]} />;
}

const styles = StyleSheet.create({
  caret: { width: 2, height: 22, borderRadius: 1, backgroundColor: COLORS.primary, pointerEvents: 'none' },
});
