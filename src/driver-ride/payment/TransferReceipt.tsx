/*
 * Draws a checkbox row that keeps no state of its own: a press only calls onToggle, and the tick
 * appears once the parent passes isReceived back as true. The sum is part of the label, so the
 * driver confirms a stated amount.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { COLORS, FONT_WEIGHT, SPACING } from '@/ui/theme/tokens';

interface Props {
  totalVnd: number;
  isReceived: boolean;
  /**
   * Blocks presses and dims the row, but leaves a tick that is already set visible.
   */
  disabled: boolean;
  onToggle: () => void;
}

/** The driver confirms that the rider's transfer is on their account. */
export function TransferReceipt({ totalVnd, isReceived, disabled, onToggle }: Props) {
  // Serves as the visible title and as the label for screen readers, so both name the same sum.
  const title = `Đã kiểm tra và nhận đủ ${formatCurrency(totalVnd)} qua chuyển khoản`;
  return (
    <Pressable
      role="checkbox"
      aria-label={title}
      aria-checked={isReceived}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onToggle}
      style={[styles.row, isReceived && styles.tickedRow, disabled && styles.disabled]}
    >
      <View style={[styles.box, isReceived && styles.tickedBox]}>
        {isReceived && <Text style={styles.tick}>✓</Text>}
      </View>
      <View style={styles.texts}>
        <Text style={styles.title}>{title}</Text>
        <Text style={APP_TEXT.muted}>Chỉ đánh dấu sau khi tiền thực sự vào tài khoản.</Text>
      </View>
    </Pressable>
  );
}

/**
 * The ticked styles come later in the style arrays, so their border and background replace those
 * of the plain row and box.
 */
const styles = StyleSheet.create({
  row: { ...APP_SURFACE.softCard, flexDirection: 'row', gap: SPACING.md, padding: SPACING.md },
  tickedRow: { borderColor: APP_UI.link, backgroundColor: APP_UI.blueSoft },
  disabled: { opacity: 0.5 },
  box: {
    width: 28,
    height: 28,
    borderRadius: 8,
    borderWidth: 1.5,
    borderColor: COLORS.borderStrong,
    backgroundColor: APP_UI.white,
    alignItems: 'center',
    justifyContent: 'center',
  },
  tickedBox: { borderColor: COLORS.primary, backgroundColor: COLORS.primary },
  tick: { fontSize: 17, lineHeight: 22, fontWeight: FONT_WEIGHT.bold, color: COLORS.onPrimary },
  texts: { flex: 1, gap: 2 },
  title: { ...APP_TEXT.body, fontWeight: FONT_WEIGHT.medium },
});
