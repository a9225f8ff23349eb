import { useEffect, useState } from 'react';
import { Animated, Easing, type ViewStyle } from 'react-native';

export interface WaveProps {
  /** Of the full-grown wave. */
  style: ViewStyle;
}

const WAVE_MS = 1_500;

/** A shape that grows and fades for as long as it is there. The phone animates it without JavaScript. */
export function Wave({ style }: WaveProps): React.ReactElement {
  const [growth] = useState(() => new Animated.Value(0));

  useEffect(() => {
    const grow = Animated.timing(growth, {
      toValue: 1,
      duration: WAVE_MS,
      easing: Easing.out(Easing.ease),
      useNativeDriver: true,
      isInteraction: false, // it never ends: nothing may wait for it
    });
    const loop = Animated.loop(grow);
    loop.start();
    return () => loop.stop();
  }, [growth]);

  const scale = growth.interpolate({ inputRange: [0, 1], outputRange: [0.45, 1] });
  const opacity = growth.interpolate({ inputRange: [0, 0.7, 1], outputRange: [0.5, 0.18, 0] });
  return <Animated.View style={[style, { opacity, transform: [{ scale }] }]} />;
}
