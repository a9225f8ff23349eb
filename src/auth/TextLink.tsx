/*
 * Draws underlined text as a pressable link whose colour and outer style the caller can change.
 */
import { Pressable, type StyleProp, StyleSheet, Text, type ViewStyle } from 'react-native';
import { ACCOUNT_TYPOGRAPHY, PRESSED } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';

interface TextLinkProps {
  title: string;
  onPress: () => void;
  disabled?: boolean;
  color?: string;
  style?: StyleProp<ViewStyle>;
}

/** A link to something other than the next step: the help page, another number, a new PIN. */
export function TextLink({ title, onPress, disabled = false, color = COLORS.primaryPressed, style }: TextLinkProps) {
  // The caller's `style` comes after the basic one and can override it, but the pressed and
  // disabled looks come last and win. The height of 44 and the `hitSlop` of 8 on each side give a
  // touch area at least 60 high.
  return (
    <Pressable
      role="link"
      aria-disabled={disabled}
      disabled={disabled}
      hitSlop={8}
      onPress={onPress}
      style={({ pressed }) => [styles.link, style, pressed && PRESSED, disabled && styles.disabled]}
    >
      <Text style={[styles.text, { color }]}>{title}</Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  link: { minHeight: 44, justifyContent: 'center' },
  text: { ...ACCOUNT_TYPOGRAPHY.action, textDecorationLine: 'underline' },
  disabled: { opacity: 0.5 },
});
