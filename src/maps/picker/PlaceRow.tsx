/*
 * Draws one choosable place as a pressable area with an optional second button to its right. The
 * label carries the whole address in one string, which is split here so that the name stands out
 * from the area.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';

/**
 * `label` is also what a screen reader says, after the title if there is one, unless `spokenLabel`
 * replaces both.
 */
interface PlaceRowProps {
  icon: IconName;
  iconColor?: string;
  title?: string;
  label: string;
  detail?: string;
  spokenLabel?: string;
  disabled?: boolean;
  onPress: () => void;
  /** A second button beside the place. */
  action?: ReactNode;
}

/** A place in a list that the rider can choose. */
export function PlaceRow({
  icon,
  iconColor,
  title,
  label,
  detail,
  spokenLabel,
  disabled,
  onPress,
  action,
}: PlaceRowProps) {
  // Splits at comma and space: "A, B, C" gives the name "A" and the muted rest ", B, C". A label
  // without a comma is all name.
  const [name, ...area] = label.split(', ');
  // The action is a sibling of the pressable place, so its presses do not also trigger `onPress`.
  // With a title, the whole label is muted and the title stands out instead.
  return (
    <View style={styles.row}>
      <Pressable
        role="button"
        aria-label={spokenLabel ?? [title, label].filter(Boolean).join(': ')}
        aria-disabled={disabled}
        disabled={disabled}
        onPress={onPress}
        style={({ pressed }) => [styles.place, pressed && styles.pressed]}
      >
        <AppIcon name={icon} size={20} color={iconColor} container="neutral" containerSize={36} />
        <View style={styles.texts}>
          {title && <Text style={styles.title}>{title}</Text>}
          <Text numberOfLines={2} style={title ? styles.area : APP_TEXT.body}>
            {name}
            {area.length > 0 && <Text style={styles.area}>, {area.join(', ')}</Text>}
          </Text>
          {detail && <Text style={styles.area}>{detail}</Text>}
        </View>
      </Pressable>
      {action}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingRight: 8,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: COLORS.borderSubtle,
  },
  place: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 60,
    paddingLeft: 16,
    paddingRight: 8,
    paddingVertical: 8,
  },
  pressed: { backgroundColor: COLORS.surface },
  texts: { flex: 1 },
  title: { ...APP_TEXT.body, fontWeight: '500' },
  area: { ...APP_TEXT.muted },
});
