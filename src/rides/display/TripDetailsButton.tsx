import { type StyleProp, StyleSheet, Text, type ViewStyle } from 'react-native';
import { SmallActionPressable } from '@/ui/controls/SmallActionPressable';
import { COLORS, FONT_SIZE } from '@/ui/theme/tokens';

interface Props {
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
}

/** Can stand on a card that is itself pressable: a press on the button does not reach the card. */
export function TripDetailsButton({ onPress, style }: Props) {
  return (
    <SmallActionPressable
      role="button"
      aria-label="Xem chi tiết chuyến"
      hitSlop={8}
      style={[styles.button, style]}
      onPress={(event) => {
        event.stopPropagation();
        onPress();
      }}
    >
      <Text style={styles.text}>Chi tiết</Text>
    </SmallActionPressable>
  );
}

const styles = StyleSheet.create({
  button: { minHeight: 32, justifyContent: 'center' },
  text: { fontSize: FONT_SIZE.small, textDecorationLine: 'underline', color: COLORS.primary },
});
