import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { AppIcon } from '../controls/AppIcon';
import { COLORS } from '../theme/tokens';

interface BackChevronIconProps {
  size?: number;
  color?: string;
  /** A dark shadow, for a chevron that is drawn directly on the map. */
  highContrast?: boolean;
  edgeAligned?: boolean;
  style?: StyleProp<ViewStyle>;
}

export function BackChevronIcon({
  size = 20,
  color = COLORS.text,
  highContrast = false,
  edgeAligned = false,
  style,
}: BackChevronIconProps) {
  const nudge = edgeAligned ? 0 : Math.max(1, Math.round(size * 0.1)); // without this the glyph does not look centred
  return (
    <View style={[styles.square, { width: size, height: size }, style]}>
      <AppIcon
        name="chevron-back"
        size={size}
        color={color}
        style={[{ transform: [{ translateX: nudge }] }, highContrast && styles.shadow]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  square: { alignItems: 'center', justifyContent: 'center' },
  shadow: { textShadowColor: 'rgba(0,0,0,0.9)', textShadowOffset: { width: 0, height: 1 }, textShadowRadius: 3 },
});
