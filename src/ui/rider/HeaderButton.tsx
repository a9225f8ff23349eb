import type { ReactNode } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { HEADER_CONTROL_BACKGROUND } from '../headers/headerAppearance';
import { RIDER_UI } from './RiderGlyph';

interface Props {
  label: string;
  onPress?: () => void;
  /** A white circle, for a white page. Without this, the control is made for the blue band. */
  onWhite?: boolean;
  /** The glyph. */
  children: ReactNode;
}

/** A round control of a header. */
export function HeaderButton({ label, onPress, onWhite = false, children }: Props) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      hitSlop={onWhite ? 4 : 8}
      onPress={onPress}
      style={({ pressed }) => [styles.circle, onWhite && styles.white, pressed && styles.pressed]}
    >
      {children}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  circle: {
    width: 44,
    height: 44,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: HEADER_CONTROL_BACKGROUND,
  },
  white: { backgroundColor: RIDER_UI.white, borderWidth: 1, borderColor: RIDER_UI.border },
  pressed: { opacity: 0.8 },
});
