import { StyleSheet } from 'react-native';
import { Button } from '@/ui/controls/Button';
import { COLORS } from '@/ui/theme/tokens';

interface Props {
  /** What it is called while its text tells how far it has come. */
  name: string;
  text: string;
  danger?: boolean;
  disabled: boolean;
  onPress: () => void;
}

/** A quiet way out of the account, at the foot of a page. */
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
