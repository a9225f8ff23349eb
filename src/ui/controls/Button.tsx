import {
  ActivityIndicator,
  Pressable,
  type PressableProps,
  type StyleProp,
  StyleSheet,
  Text,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE } from '../theme/appTheme';
import { COLORS, RADIUS } from '../theme/tokens';
import { AppIcon, type IconName } from './AppIcon';
import { toggled } from './toggled';
import { useLongBusy } from './useLongBusy';

type ButtonVariant = 'primary' | 'danger' | 'outline' | 'text' | 'neutral';

interface ButtonProps extends Pick<PressableProps, 'onPress' | 'onPressIn' | 'onLayout' | 'testID' | 'aria-expanded'> {
  title: string;
  variant?: ButtonVariant;
  /** A spinner replaces the label, and the button cannot be pressed. */
  loading?: boolean;
  /** The button cannot be pressed until something has been read. The spinner appears only if that takes long. */
  waiting?: boolean;
  disabled?: boolean;
  icon?: IconName;
  /** For a button that stays pressed, such as the chosen one of several. */
  selected?: boolean;
  /** The larger form; text buttons keep their size. */
  modern?: boolean;
  accessibilityLabel?: string;
  style?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
}

export function Button({
  title,
  variant = 'primary',
  loading: isLoading = false,
  waiting = false,
  disabled = false,
  icon,
  selected,
  modern = false,
  accessibilityLabel = title,
  style,
  textStyle,
  ...pressable
}: ButtonProps) {
  const look = LOOKS[variant];
  const large = modern && variant !== 'text';
  const waitsLong = useLongBusy(waiting && !disabled);
  const loading = isLoading || waitsLong;
  const refusesPresses = disabled || loading || waiting;

  return (
    <Pressable
      {...pressable}
      role="button"
      aria-label={accessibilityLabel}
      aria-disabled={refusesPresses}
      aria-busy={loading}
      {...toggled(selected)}
      disabled={refusesPresses}
      hitSlop={TOUCH_MARGIN}
      style={({ pressed }) => [
        styles.button,
        look.surface,
        large && styles.large,
        large && variant === 'primary' && styles.largePrimary,
        refusesPresses && styles.faded,
        pressed && !refusesPresses && look.pressed,
        growing(style),
      ]}
    >
      {/* The hidden label keeps the button's size while the spinner turns. */}
      <View style={[styles.content, !icon && styles.stretched, loading && styles.hidden]}>
        {icon && <AppIcon name={icon} size={18} color={look.color} />}
        <Text style={[styles.label, { color: look.color }, look.label, textStyle]}>{title}</Text>
      </View>
      {loading && <ActivityIndicator style={StyleSheet.absoluteFill} color={look.color} />}
    </Pressable>
  );
}

/** A fixed height becomes the minimum height, so that the button grows with large system text. */
function growing(style: StyleProp<ViewStyle>): StyleProp<ViewStyle> {
  if (!style || typeof style !== 'object' || Array.isArray(style)) return style;
  const { height, ...rest } = style as ViewStyle;
  if (typeof height !== 'number') return style;
  const minHeight = typeof rest.minHeight === 'number' ? rest.minHeight : 0;
  return { ...rest, minHeight: Math.max(MIN_HEIGHT, height, minHeight) };
}

const MIN_HEIGHT = 44;
const TOUCH_MARGIN = { top: 2, bottom: 2 }; // makes the touch area 48 high

interface Look {
  surface?: ViewStyle;
  pressed: ViewStyle;
  color: string;
  label?: TextStyle;
}

const LOOKS: Record<ButtonVariant, Look> = {
  primary: {
    surface: { backgroundColor: COLORS.primary },
    pressed: { backgroundColor: COLORS.primaryPressed },
    color: COLORS.onPrimary,
  },
  danger: { surface: { backgroundColor: COLORS.danger }, pressed: { opacity: 0.7 }, color: '#FFFFFF' },
  outline: {
    surface: { backgroundColor: COLORS.background, borderWidth: 1, borderColor: COLORS.borderStrong },
    pressed: { backgroundColor: COLORS.primaryLight },
    color: COLORS.primary,
    label: { fontWeight: '500' },
  },
  neutral: {
    surface: { backgroundColor: COLORS.control },
    pressed: { backgroundColor: COLORS.controlPressed },
    color: COLORS.text,
  },
  text: { pressed: { opacity: 0.7 }, color: COLORS.primary, label: { fontWeight: '500' } },
};

const styles = StyleSheet.create({
  button: {
    minHeight: MIN_HEIGHT,
    paddingVertical: 10,
    paddingHorizontal: 16,
    borderRadius: RADIUS.button,
    alignItems: 'center',
    justifyContent: 'center',
  },
  large: { minHeight: 52, borderRadius: 17 },
  largePrimary: { backgroundColor: APP_SURFACE.primaryButton.backgroundColor },
  faded: { opacity: 0.5 },
  content: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 6, maxWidth: '100%' },
  stretched: { alignSelf: 'stretch' },
  hidden: { opacity: 0 },
  label: { ...ACCOUNT_TYPOGRAPHY.action, flexShrink: 1, textAlign: 'center' },
});
