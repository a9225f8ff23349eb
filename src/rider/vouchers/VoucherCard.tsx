/*
 * Draws one voucher with two separate touch areas: the voucher itself and a link to its
 * conditions. The same card serves for browsing and for choosing, and the presence of `choice`
 * decides which: with it the voucher acts as a checkbox, without it as a plain button. The card
 * holds no selection and only reports presses, so the parent must pass a new `choice` to make a
 * tick appear.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { AppIcon, type IconName } from '@/ui/controls/AppIcon';
import { useLargeText } from '@/ui/forms/FormRow';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_TEXT, APP_UI, PRESSED } from '@/ui/theme/appTheme';
import { COLORS, RADIUS, SPACING } from '@/ui/theme/tokens';
import type { Voucher } from './voucherService';

interface VoucherCardProps {
  voucher: Voucher;
  /** Missing if the rider only looks at their codes, without choosing for a booking. */
  choice?: VoucherChoice;
  /**
   * Ticks or unticks when there is a `choice`; the parent decides what it does otherwise.
   */
  onPress(): void;
  /**
   * Stays available while the voucher is disabled, so the rider can still find out why.
   */
  onShowConditions(): void;
}

/**
 * Computed by the parent for each voucher, since a warning can depend on the other vouchers that
 * are ticked.
 */
export interface VoucherChoice {
  isSelected: boolean;
  /** Why it cannot be ticked. */
  warning: string | null;
  /**
   * Blocks ticking without dimming the card, unlike a warning.
   */
  busy: boolean;
}

export function VoucherCard({ voucher, choice, onPress, onShowConditions }: VoucherCardProps) {
  const { code, discountType, discountValue } = voucher;
  // False for an amount, so the badge falls back to "Số tiền". A value of 20 with type PERCENT
  // gives "Giảm 20%" in the badge, and the line below then stays general; for an amount, the line
  // below carries the figure instead.
  const percentage = discountType === 'PERCENT' && `Giảm ${discountValue}%`;
  // Goes on the heading and the discount line but not on the warning, which has to stay readable.
  const dimmed = choice?.warning && styles.dimmed;
  // Without a `choice` the card can always be pressed.
  const disabled = choice !== undefined && (choice.busy || choice.warning !== null);

  // `useLargeText` is a hook, so it must stay first in its `&&` and run on each render. With large
  // text the conditions link moves below the voucher.
  return (
    <View style={[styles.card, useLargeText() && styles.stacked, choice?.isSelected && styles.selected]}>
      <Pressable
        role={choice ? 'checkbox' : 'button'}
        aria-label={[code, percentage || discountText(voucher), choice?.warning].filter(Boolean).join(', ')}
        aria-checked={choice?.isSelected}
        aria-disabled={disabled}
        disabled={disabled}
        onPress={onPress}
        style={({ pressed }) => [styles.voucher, pressed && PRESSED]}
      >
        <AppIcon
          name={markOf(voucher, choice)}
          size={24}
          color={choice && !choice.isSelected ? COLORS.borderStrong : COLORS.primary}
        />
        <View style={styles.texts}>
          <View style={[styles.heading, dimmed]}>
            <Text style={styles.code}>{code}</Text>
            <Text style={styles.badge}>{percentage || 'Số tiền'}</Text>
          </View>
          <Text style={[APP_TEXT.muted, dimmed]}>{discountText(voucher)}</Text>
          {choice?.warning && <Text style={styles.warning}>{choice.warning}</Text>}
        </View>
      </Pressable>
      <Pressable
        role="link"
        aria-label={`Xem điều kiện mã ${code}`}
        onPress={onShowConditions}
        style={({ pressed }) => [styles.link, pressed && PRESSED]}
      >
        <Text style={styles.linkText}>Điều kiện</Text>
      </Pressable>
    </View>
  );
}

/**
 * The discount in words; for a percentage the figure is left to the badge and the spoken label.
 */
const discountText = ({ discountType, discountValue }: Voucher) =>
  discountType === 'PERCENT' ? 'Khuyến mãi theo phần trăm' : `Giảm ${formatCurrency(discountValue)}`;

/** Round for a percentage, of which only one can be chosen; square for an amount, of which several can. */
function markOf({ discountType }: Voucher, choice: VoucherChoice | undefined): IconName {
  if (!choice) return 'pricetag-outline';
  // Comes before the check of the type, so a chosen voucher looks the same whether it is a
  // percentage or an amount.
  if (choice.isSelected) return 'checkmark-circle';
  return discountType === 'PERCENT' ? 'ellipse-outline' : 'square-outline';
}

/**
 * `overflow: 'hidden'` makes the rounded corners clip the badge's background on iOS. The link's
 * minimum of 44 by 44 keeps a short word easy to hit.
 */
const styles = StyleSheet.create({
  card: { ...APP_SURFACE.card, flexDirection: 'row', alignItems: 'stretch' },
  stacked: { flexDirection: 'column' },
  selected: { borderColor: COLORS.primary, backgroundColor: COLORS.primarySoft },
  voucher: {
    flexGrow: 1,
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    padding: SPACING.md,
  },
  dimmed: { opacity: 0.5 },
  texts: { flex: 1, gap: 2 },
  heading: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: SPACING.sm },
  code: { ...ACCOUNT_TYPOGRAPHY.title, flexShrink: 1, color: APP_UI.ink },
  badge: {
    ...ACCOUNT_TYPOGRAPHY.caption,
    paddingHorizontal: 6,
    borderRadius: RADIUS.badge,
    overflow: 'hidden',
    color: COLORS.primaryPressed,
    backgroundColor: COLORS.primaryLight,
  },
  warning: { ...ACCOUNT_TYPOGRAPHY.caption, color: COLORS.warningText },
  link: { minHeight: 44, minWidth: 44, justifyContent: 'center', paddingHorizontal: SPACING.md },
  linkText: { ...ACCOUNT_TYPOGRAPHY.caption, color: APP_UI.link },
});
