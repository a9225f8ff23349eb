import { ActivityIndicator, Pressable, StyleSheet, Text, View } from 'react-native';
import { AppIcon } from '@/ui/controls/AppIcon';
import { COLORS, FONT_SIZE, FONT_WEIGHT, SHADOW, SPACING } from '@/ui/theme/tokens';

export interface DriverOnlineToggleProps {
  online: boolean;
  /** The app is trying to bring the driver back online. */
  reconnecting?: boolean;
  /** A request to go online or offline runs. */
  busy?: boolean;
  disabled?: boolean;
  /** Called with the wanted state. */
  onToggle: (wanted: boolean) => void;
}

/** The switch with which the driver goes online and offline. */
export function DriverOnlineToggle({
  online,
  reconnecting = false,
  busy = false,
  disabled = false,
  onToggle,
}: DriverOnlineToggleProps) {
  const isOn = online || reconnecting;
  const isWaiting = busy || reconnecting;
  const isUsable = !disabled && !busy;
  const { text, spoken, hint } = textsOf(online, reconnecting);
  const ink = online ? COLORS.onPrimary : COLORS.primaryPressed;

  return (
    <Pressable
      role="switch"
      aria-label={busy ? BUSY : spoken}
      accessibilityHint={hint}
      aria-checked={isOn}
      aria-disabled={!isUsable}
      aria-busy={isWaiting}
      disabled={!isUsable}
      hitSlop={8}
      onPress={() => onToggle(!isOn)}
      style={({ pressed }) => [
        styles.pill,
        online && styles.online,
        pressed && styles.pressed,
        !isUsable && styles.unusable,
      ]}
    >
      <View style={[styles.knob, online && styles.onlineKnob]}>
        {isWaiting ? (
          <ActivityIndicator size="small" color={online ? COLORS.primary : COLORS.onPrimary} />
        ) : (
          <AppIcon name="power" size={20} color={online ? COLORS.danger : COLORS.onPrimary} />
        )}
      </View>
      <Text maxFontSizeMultiplier={MAX_TEXT_SCALE} style={[styles.text, { color: ink }]}>
        {busy ? BUSY : text}
      </Text>
    </Pressable>
  );
}

const BUSY = 'Đang cập nhật…';
const MAX_TEXT_SCALE = 1.5; // with larger letters it would not fit between the buttons beside it

function textsOf(online: boolean, reconnecting: boolean) {
  if (reconnecting) return { text: 'Đang kết nối…', spoken: 'Đang kết nối…', hint: 'Hủy kết nối' };
  if (online) return { text: 'Đang hoạt động', spoken: 'Đang hoạt động', hint: 'Tắt hoạt động' };
  return { text: 'Bật hoạt động', spoken: 'Đã tắt', hint: 'Bật hoạt động' };
}

const styles = StyleSheet.create({
  pill: {
    ...SHADOW.card,
    minHeight: 48,
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingVertical: 4,
    paddingLeft: 6,
    paddingRight: SPACING.lg,
    borderWidth: 1.5,
    borderColor: COLORS.primary,
    borderRadius: 28,
    backgroundColor: COLORS.background,
  },
  online: { backgroundColor: COLORS.primary },
  pressed: { opacity: 0.8 },
  unusable: { opacity: 0.65 },
  knob: {
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 18,
    backgroundColor: COLORS.primary,
  },
  onlineKnob: { backgroundColor: COLORS.background },
  text: { flexShrink: 1, fontSize: FONT_SIZE.title, lineHeight: 22, fontWeight: FONT_WEIGHT.semibold },
});
