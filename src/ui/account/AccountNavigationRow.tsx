/*
 * Draws a pressable menu row with a title, an optional icon, an unread badge and a review mark,
 * and closes it with a chevron. The badge and the mark are repeated as words in one spoken name
 * for the whole row. A second component puts the same row in a card of its own and passes its
 * props through.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { AppIcon, type IconName } from '../controls/AppIcon';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_UI } from '../theme/appTheme';
import { COLORS, RADIUS } from '../theme/tokens';
import { ProfileReviewStatusIcon } from './ProfileReviewStatusIcon';
import { REQUIRED_REVIEW_WARNING_LABEL } from './profileStatus';

export const ACCOUNT_NAVIGATION_CHEVRON_SIZE = 17;

interface Props {
  /**
   * Required by the type even for the "plain" presentation, which does not draw it.
   */
  icon: IconName;
  title: string;
  onPress: () => void;
  disabled?: boolean;
  /** Unread items. */
  badge?: number;
  reviewWarning?: boolean;
  reviewWarningLabel?: string;
  /** "plain" has no icon. */
  presentation?: 'standard' | 'sidebar' | 'plain';
  /** The look of a card list. */
  modern?: boolean;
  /**
   * Leaves out the separator line below the row.
   */
  last?: boolean;
  /** "link" for rows that open a public page. */
  accessibilityRole?: 'button' | 'link';
}

/** A menu row that leads to another screen. */
export function AccountNavigationRow({
  icon,
  title,
  onPress,
  disabled = false,
  badge = 0,
  reviewWarning = false,
  reviewWarningLabel = REQUIRED_REVIEW_WARNING_LABEL,
  presentation = 'standard',
  modern = false,
  last = false,
  accessibilityRole = 'button',
}: Props) {
  // The `aria-label` replaces the texts inside the button for screen readers, so the badge and the
  // warning must be added here. The spoken count is exact: a badge of 100 shows "99+" but is read
  // as "100 chưa đọc". A zero or negative count adds nothing.
  const spoken = [title];
  if (badge > 0) spoken.push(`${badge} chưa đọc`);
  if (reviewWarning) spoken.push(reviewWarningLabel);

  // The review mark is drawn in the pending state whatever the label says, and `inNamedRow` keeps
  // it from being read a second time.
  return (
    <Pressable
      role={accessibilityRole}
      aria-label={spoken.join(', ')}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        !last && styles.separated,
        pressed && styles.pressed,
        disabled && styles.disabled,
      ]}
    >
      {presentation === 'plain' ? null : (
        <View style={modern ? APP_SURFACE.iconTile : null}>
          <AppIcon name={icon} size={22} color={modern ? APP_UI.link : COLORS.muted} />
        </View>
      )}
      <Text style={styles.title}>{title}</Text>
      {badge > 0 ? (
        <View style={styles.badge}>
          <Text numberOfLines={1} style={styles.badgeText}>
            {badge > 99 ? '99+' : badge}
          </Text>
        </View>
      ) : null}
      {reviewWarning ? <ProfileReviewStatusIcon state="pending" label={reviewWarningLabel} inNamedRow /> : null}
      <AppIcon name="chevron-forward" size={ACCOUNT_NAVIGATION_CHEVRON_SIZE} color={COLORS.muted} />
    </Pressable>
  );
}

/** One row in a card of its own, for single actions such as signing out. */
export function AccountNavigationCard(props: Props) {
  // The order of the props matters. `last` stands before the spread, so a caller can bring the
  // separator back, while `modern` stands after it and cannot be switched off.
  return (
    <View style={styles.card}>
      <AccountNavigationRow last {...props} modern />
    </View>
  );
}

/**
 * The title takes the free width and so pushes the badge, the mark and the chevron to the end. The
 * badge is at least 24 wide and grows with its text. The card clips its content, which keeps the
 * pressed background within its outline.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 16,
    paddingVertical: 10,
  },
  separated: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: COLORS.border },
  pressed: { backgroundColor: COLORS.surfaceAlt },
  disabled: { opacity: 0.5 },
  title: { ...ACCOUNT_TYPOGRAPHY.body, flex: 1, color: COLORS.text },
  badge: {
    minWidth: 24,
    minHeight: 24,
    borderRadius: RADIUS.pill,
    paddingHorizontal: 7,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.danger,
  },
  badgeText: { fontSize: 12, lineHeight: 16, fontWeight: '700', color: '#FFFFFF' },
  card: { ...APP_SURFACE.card, overflow: 'hidden' },
});
