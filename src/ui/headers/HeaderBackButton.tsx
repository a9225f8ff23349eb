import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { PRESSED } from '../theme/appTheme';
import { SCREEN_HEADER_BACK_STYLE } from '../theme/screenLayout';
import { BackChevronIcon } from './BackChevronIcon';

interface HeaderBackButtonProps {
  onPress?: () => void;
  label?: string;
  color?: string;
  highContrast?: boolean;
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** The back button at the left end of a header. */
export function HeaderBackButton({
  onPress,
  label = 'Quay lại',
  color,
  highContrast,
  disabled = false,
  style,
}: HeaderBackButtonProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      hitSlop={8}
      onPress={onPress}
      style={({ pressed }) => [SCREEN_HEADER_BACK_STYLE, style, pressed && PRESSED, disabled && styles.disabled]}
    >
      <BackChevronIcon size={24} edgeAligned color={color} highContrast={highContrast} />
    </Pressable>
  );
}

const styles = StyleSheet.create({ disabled: { opacity: 0.5 } });
