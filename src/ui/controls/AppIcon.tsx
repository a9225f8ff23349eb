// A new icon: write its name from https://ionic.io/ionicons, run `npm run icons`, commit assets/fonts (after a merge conflict there: the same).
import { type StyleProp, StyleSheet, Text, type TextStyle, View } from 'react-native';
import { iconFont } from '@/platform/iconFont';
import glyphs from '../../../assets/fonts/AppIcons.json';
import { COLORS, RADIUS } from '../theme/tokens';

export type IconName = keyof typeof glyphs;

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

/** A glyph of the icon font. Screen readers skip it: the control around it has the label. */
export function AppIcon({
  name,
  size = 20,
  color = COLORS.primary,
  container = 'none',
  containerSize = 40,
  style,
}: Props) {
  const glyph = (
    <Text
      aria-hidden
      selectable={false}
      allowFontScaling={false}
      style={[{ fontSize: size, color }, style, styles.glyph, { fontFamily: iconFont() }]}
    >
      {String.fromCodePoint(glyphs[name])}
    </Text>
  );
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

const styles = StyleSheet.create({
  glyph: { fontWeight: 'normal', fontStyle: 'normal' },
  tile: { alignItems: 'center', justifyContent: 'center' },
});
