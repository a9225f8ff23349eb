// A new icon: write its name from https://ionic.io/ionicons, run `npm run icons`, commit assets/fonts (after a merge conflict there: the same).
// biome-ignore lint/style/noRestrictedImports: the one place that loads an icon font
import createIconSet from '@expo/vector-icons/createIconSet';
import { type StyleProp, StyleSheet, type TextStyle, View } from 'react-native';
import glyphs from '../../../assets/fonts/AppIcons.json';
import { COLORS, RADIUS } from '../theme/tokens';

export type IconName = keyof typeof glyphs;

const Glyph = createIconSet(glyphs, 'AppIcons', require('../../../assets/fonts/AppIcons.ttf'));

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
  const glyph = <Glyph name={name} size={size} color={color} style={style} aria-hidden />;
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
