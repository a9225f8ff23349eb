/*
 * Draws one reason as a checkbox row whose colours come from the rating it belongs to. The parent
 * owns the list of ticked reasons; a press only calls `onPress`, and the row changes when `ticked`
 * comes back changed.
 */
import { Pressable, StyleSheet, Text } from 'react-native';
import { AppIcon } from '@/ui/controls/AppIcon';
import { APP_SURFACE, APP_TEXT, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { ratingTint } from './RatingChoice';

interface Props {
  tag: string;
  liked: boolean;
  ticked: boolean;
  /**
   * Blocks presses without dimming the row, unlike in `RatingChoice`.
   */
  disabled: boolean;
  onPress: () => void;
}

/** One reason for a like or a dislike. */
export function RatingTag({ tag, liked, ticked, disabled, onPress }: Props) {
  // Used only while the row is ticked; an unticked row looks the same for a like and a dislike.
  const tint = ratingTint(liked);
  return (
    <Pressable
      role="checkbox"
      aria-label={tag}
      aria-checked={ticked}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.row, ticked && tint.surface, pressed && PRESSED]}
    >
      <Text style={styles.text}>{tag}</Text>
      <AppIcon
        name={ticked ? 'checkmark-circle' : 'ellipse-outline'}
        size={22}
        color={ticked ? tint.color : COLORS.borderStrong}
      />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    ...APP_SURFACE.card,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingHorizontal: SPACING.md,
    paddingVertical: SPACING.sm,
  },
  text: { ...APP_TEXT.body, flex: 1 },
});
