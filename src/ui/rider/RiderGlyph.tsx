import { StyleSheet, View } from 'react-native';
import Svg, { Circle, Path } from 'react-native-svg';
import { PAGE_BACKGROUND } from '../theme/tokens';
import { FILLED_GLYPHS, RIDER_GLYPHS, type RiderGlyphName } from './riderGlyphs';

export type { RiderGlyphName } from './riderGlyphs';

export const RIDER_UI = {
  background: PAGE_BACKGROUND,
  white: '#FFFFFF',
  blue: '#1553FF',
  ink: '#131C2F',
  muted: '#64748B',
  border: '#EDF1F7',
  green: '#10B98D',
} as const;

interface GlyphProps {
  name: RiderGlyphName;
  size?: number;
  color?: string;
}

/** The icons of the rider's pages. Screen readers skip them: the control around an icon has the label. */
export function RiderGlyph({ name, size = 24, color = RIDER_UI.blue }: GlyphProps) {
  const shape = RIDER_GLYPHS[name] ?? RIDER_GLYPHS['person-outline'];
  return (
    <Svg pointerEvents="none" aria-hidden width={size} height={size} viewBox="0 0 24 24" style={styles.glyph}>
      {name === 'person-circle' ? (
        <>
          <Circle cx={12} cy={12} r={11} fill={color} />
          <Path d={shape} fill="#FFFFFF" />
        </>
      ) : FILLED_GLYPHS.includes(name) ? (
        <Path d={shape} fill={color} />
      ) : (
        <Path d={shape} fill="none" stroke={color} strokeWidth={1.8} strokeLinecap="round" strokeLinejoin="round" />
      )}
      {name === 'shield-checkmark' ? (
        <Path
          d="M8 12l3 3 5-6"
          fill="none"
          stroke="#FFFFFF"
          strokeWidth={1.6}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      ) : null}
    </Svg>
  );
}

interface TileProps {
  icon: RiderGlyphName;
  /** Six-digit hex: the border is the same colour, almost transparent. */
  color?: string;
  background?: string;
  size?: number;
}

/** A glyph on a tinted tile. */
export function RiderIconTile({ icon, color = RIDER_UI.blue, background = '#EFF6FF', size = 40 }: TileProps) {
  return (
    <View
      style={[
        styles.tile,
        {
          width: size,
          height: size,
          borderRadius: size * 0.38,
          backgroundColor: background,
          borderColor: `${color}16`,
        },
      ]}
    >
      <RiderGlyph name={icon} size={size * 0.48} color={color} />
    </View>
  );
}

const styles = StyleSheet.create({
  glyph: { flexShrink: 0 },
  tile: { alignItems: 'center', justifyContent: 'center', borderWidth: 1 },
});
