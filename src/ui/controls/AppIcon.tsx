import Ionicons from '@expo/vector-icons/Ionicons';
import type { ComponentProps } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View } from 'react-native';
import { COLORS, RADIUS } from '../theme/tokens';

export type IconName = ComponentProps<typeof Ionicons>['name'];

interface Props {
  name: IconName;
  size?: number;
  color?: string;
  /** The tile behind the glyph. */
  container?: 'none' | 'soft' | 'neutral';
  containerSize?: number;
  /** Style of the glyph. */
  style?: StyleProp<TextStyle>;
}

/** A glyph of the icon font. It says nothing aloud: the control around it carries the label. */
export function AppIcon({
  name,
  size = 20,
  color = COLORS.primary,
  container = 'none',
  containerSize = 40,
  style,
}: Props) {
  const glyph = <Ionicons name={name} size={size} color={color} style={style} aria-hidden />;
  if (container === 'none') return glyph;
  return (
    <View
      style={[
        styles.tile,
        {
          width: containerSize,
          height: containerSize,
          borderRadius: Math.min(RADIUS.button, containerSize / 2),
          backgroundColor: container === 'soft' ? COLORS.primaryLight : COLORS.surfaceAlt,
        },
      ]}
    >
      {glyph}
    </View>
  );
}

const styles = StyleSheet.create({ tile: { alignItems: 'center', justifyContent: 'center' } });
