import { StyleSheet, View, type ViewStyle } from 'react-native';
import type { WaveProps } from './Wave';

/** The browser animates the wave by itself: `Animated` would run JavaScript for each frame. */
export function Wave({ style }: WaveProps): React.ReactElement {
  return <View style={[style, styles.wave]} />;
}

const styles = StyleSheet.create({
  wave: {
    animationKeyframes: {
      '0%': { opacity: 0.5, transform: 'scale(0.45)' },
      '70%': { opacity: 0.18 },
      '100%': { opacity: 0, transform: 'scale(1)' },
    },
    animationDuration: '1500ms',
    animationTimingFunction: 'ease-out',
    animationIterationCount: 'infinite',
  } as ViewStyle, // React Native's types do not know these properties.
});
