import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS, RADIUS, SPACING } from '@/ui/theme/tokens';

interface ControlCellProps {
  icon: ReactNode;
  label: string;
  /** In red, below the label. */
  warning?: string | null;
  /** Something is chosen here. */
  highlighted?: boolean;
  accessibilityLabel?: string;
  /** Leaves the rest of the row to its neighbour. */
  narrow?: boolean;
  /** If the row is too short for both labels, the neighbour's label breaks, not this one. */
  firm?: boolean;
  disabled: boolean;
  onPress(): void;
}

/** A control in the footer of the form. It shows what is chosen, and a press opens its dialog. */
export function ControlCell({
  icon,
  label,
  warning,
  highlighted = false,
  accessibilityLabel,
  narrow = false,
  firm = false,
  disabled,
  onPress,
}: ControlCellProps) {
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel ?? [label, warning].filter(Boolean).join(', ')}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.cell,
        narrow && styles.narrow,
        firm && styles.firm,
        pressed && styles.pressed,
        disabled && styles.disabled,
      ]}
    >
      {icon}
      <View style={styles.texts}>
        <Text numberOfLines={2} style={[styles.label, highlighted && styles.highlighted]}>
          {label}
        </Text>
        {warning && <Text style={styles.warning}>{warning}</Text>}
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  cell: {
    flexGrow: 1,
    flexShrink: 1,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: RADIUS.button,
    backgroundColor: COLORS.surface,
  },
  narrow: { flexGrow: 0, minHeight: 52, maxWidth: '45%' },
  firm: { flexShrink: 0 },
  pressed: { backgroundColor: COLORS.controlPressed },
  disabled: { opacity: 0.5 },
  texts: { flexShrink: 1 },
  label: { ...APP_TEXT.body, fontSize: 14, lineHeight: 19, fontWeight: '500' },
  highlighted: { color: COLORS.primary },
  warning: { ...APP_TEXT.muted, fontSize: 12, lineHeight: 16, color: COLORS.danger },
});
