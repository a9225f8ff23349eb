import { StyleSheet } from 'react-native';
import { Button } from '@/ui/controls/Button';
import { COLORS } from '@/ui/theme/tokens';

interface Props {
  /** The name for screen readers. `text` may say instead how far the action has come. */
  name: string;
  text: string;
  danger?: boolean;
  disabled: boolean;
  onPress: () => void;
}

/** A small link at the foot of a page, to sign out or to delete the account. */
export function AccountLink({ name, text, danger = false, disabled, onPress }: Props) {
  return (
    <Button
      variant="text"
      title={text}
      accessibilityLabel={name}
      disabled={disabled}
      onPress={onPress}
      textStyle={[styles.text, danger && styles.danger]}
    />
  );
}

const styles = StyleSheet.create({
  text: { textDecorationLine: 'underline' },
  danger: { color: COLORS.danger },
});
