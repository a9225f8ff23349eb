import { useEffect, useState } from 'react';
import { Animated, Easing, type ViewStyle } from 'react-native';

export interface WaveProps {
  /** The style of the wave at its full size. */
  style: ViewStyle;
}

const WAVE_MS = 1_500;
const PICTURES = 36; // As many pictures per second as a film has. The phone draws nothing in between.

const easeOut = Easing.out(Easing.ease);

/** A shape that grows and fades, again and again. The phone animates it without JavaScript. */
export function Wave({ style }: WaveProps): React.ReactElement {
  const [growth] = useState(() => new Animated.Value(0));

  useEffect(() => {
    const grow = Animated.timing(growth, {
      toValue: 1,
      duration: WAVE_MS,
      easing: (way) => Math.round(easeOut(way) * PICTURES) / PICTURES,
      useNativeDriver: true,
      isInteraction: false, // The animation never ends, so nothing may wait for it.
    });
    const loop = Animated.loop(grow);
    loop.start();
    return () => loop.stop();
  }, [growth]);

  const scale = growth.interpolate({ inputRange: [0, 1], outputRange: [0.45, 1] });
  const opacity = growth.interpolate({ inputRange: [0, 0.7, 1], outputRange: [0.5, 0.18, 0] });
  return <Animated.View style={[style, { opacity, transform: [{ scale }] }]} />;
}
