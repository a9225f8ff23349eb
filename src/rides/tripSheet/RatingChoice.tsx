/*
 * Draws one of the two answers of a like-or-dislike rating as a radio button, and supplies the
 * colours that belong to each answer. It holds no state: the parent says what is selected and
 * hears of a press through `onPress`. `artworkSize` decides between a tile with a round picture
 * above the label and a low chip with a small icon beside it. `ratingTint` is exported so that the
 * rows of reasons take the same colours as the answer above them.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { AppIcon } from '@/ui/controls/AppIcon';
import { APP_SURFACE, APP_TEXT, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, FONT_WEIGHT, RADIUS, SPACING } from '@/ui/theme/tokens';

interface Props {
  liked: boolean;
  selected: boolean;
  /**
   * Blocks presses and also gives the button the `PRESSED` look for as long as it lasts.
   */
  disabled: boolean;
  /** The size of the round picture; null for a small chip without a picture. */
  artworkSize: number | null;
  onPress: () => void;
}

/** "Thích" or "Không thích". */
export function RatingChoice({ liked, selected, disabled, artworkSize, onPress }: Props) {
  const label = liked ? 'Thích' : 'Không thích';
  const tint = ratingTint(liked);
  const color = selected ? tint.color : COLORS.muted;
  const icon = liked ? 'thumbs-up' : 'thumbs-down';
  // 0 counts like null here and in the JSX below, so the layout and the content cannot disagree.
  // The tint comes last because later styles win: its border and background replace those of the
  // card.
  const look = [artworkSize ? styles.tile : styles.chip, selected && tint.surface];

  return (
    <Pressable
      role="radio"
      aria-label={label}
      aria-checked={selected}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [look, (pressed || disabled) && PRESSED]}
    >
      {artworkSize ? (
        <View style={[styles.halo, { width: artworkSize, height: artworkSize }, selected && tint.halo]}>
          <AppIcon name={icon} size={artworkSize === 88 ? 40 : 56} color={color} />
          {selected && <AppIcon name="checkmark-circle" size={24} color={tint.color} style={styles.badge} />}
        </View>
      ) : (
        <AppIcon name={icon} size={20} color={color} />
      )}
      <Text style={[styles.label, selected && { color: tint.color }]}>{label}</Text>
    </Pressable>
  );
}

/** The colours of a like or of a dislike. */
export const ratingTint = (liked: boolean) =>
  liked
    ? { color: COLORS.primary, surface: styles.likedSurface, halo: styles.likedHalo }
    : { color: COLORS.danger, surface: styles.dislikedSurface, halo: styles.dislikedHalo };

/**
 * `ratingTint` above may refer to this sheet because it reads it only when called, after the
 * module has loaded. The radius of 12 in `badge` is half of its icon's 24, which makes the
 * background a circle.
 */
const styles = StyleSheet.create({
  tile: { ...APP_SURFACE.card, flex: 1, alignItems: 'center', gap: SPACING.sm, padding: SPACING.md },
  chip: {
    ...APP_SURFACE.card,
    flex: 1,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.sm,
    padding: SPACING.sm,
  },
  halo: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.pill,
    backgroundColor: COLORS.surface,
  },
  badge: { position: 'absolute', right: 0, bottom: 0, borderRadius: 12, backgroundColor: COLORS.background },
  label: { ...APP_TEXT.body, flexShrink: 1, textAlign: 'center', fontWeight: FONT_WEIGHT.medium },
  likedSurface: { borderColor: COLORS.primary, backgroundColor: COLORS.primarySoft },
  likedHalo: { backgroundColor: COLORS.primaryLight },
  dislikedSurface: { borderColor: COLORS.danger, backgroundColor: COLORS.dangerBg },
  dislikedHalo: { backgroundColor: '#FEE2E2' },
});
