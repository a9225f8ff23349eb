import { Pressable, type PressableProps, StyleSheet } from 'react-native';

interface Props extends Pick<PressableProps, 'onPress' | 'disabled'> {
  /** Its name for screen readers. */
  label?: string;
}

/** Dims the screen behind a dialog. A tap on it does the same as a button of the dialog or the back key. */
export function DimLayer({ label, ...pressable }: Props) {
  return (
    <Pressable
      {...pressable}
      role={label ? 'button' : undefined}
      aria-label={label}
      aria-hidden={!label}
      importantForAccessibility="no-hide-descendants" // phones would read it before the card
      tabIndex={-1}
      style={styles.layer}
    />
  );
}

const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0,0,0,0.45)' },
});
