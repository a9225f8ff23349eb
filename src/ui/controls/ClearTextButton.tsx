import { Pressable, StyleSheet } from 'react-native';
import { PRESSED } from '../theme/appTheme';
import { COLORS } from '../theme/tokens';
import { AppIcon } from './AppIcon';

interface ClearTextButtonProps {
  onPress: () => void;
  accessibilityLabel?: string;
  disabled?: boolean;
}

/** The clear mark inside search and address fields. */
export function ClearTextButton({
  onPress,
  accessibilityLabel = 'Xoá nội dung',
  disabled = false,
}: ClearTextButtonProps) {
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      aria-disabled={disabled}
      disabled={disabled}
      hitSlop={8}
      onPress={(event) => {
        event.stopPropagation(); // the row around the field may be pressable too
        onPress();
      }}
      style={({ pressed }) => [styles.button, pressed && PRESSED]}
    >
      <AppIcon name="close-circle" size={20} color={COLORS.muted} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  button: { minWidth: 32, minHeight: 32, alignItems: 'center', justifyContent: 'center' },
});
