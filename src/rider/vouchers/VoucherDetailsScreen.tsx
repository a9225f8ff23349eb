/*
 * Shows one voucher from the route parameters: its code, its discount and its list of conditions.
 * Nothing is loaded here, so the caller has to pass the whole voucher. With `selectForBooking`,
 * the fare and payment method from the parameters are also compared with the conditions, and a
 * closing line names the values that were used.
 */
import { type RouteProp, useRoute } from '@react-navigation/native';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import type { RiderRoutes } from '@/core/screen/routes';
import { formatCurrency } from '@/core/text/format';
import { AppIcon } from '@/ui/controls/AppIcon';
import { ACCOUNT_TYPOGRAPHY, APP_SURFACE, APP_TEXT, APP_UI } from '@/ui/theme/appTheme';
import { SCREEN_CONTENT_STYLE } from '@/ui/theme/screenLayout';
import { COLORS, SPACING } from '@/ui/theme/tokens';
import { type VoucherCondition, voucherConditions } from './voucherConditions';
import { voucherPaymentMethodLabel } from './voucherRules';
import type { Voucher } from './voucherService';

/**
 * What a code gives, and its conditions. If the rider is choosing codes for a booking, also whether the booking meets
 * them.
 */
export function VoucherDetailsScreen() {
  const { params } = useRoute<RouteProp<RiderRoutes, 'RiderVoucherDetails'>>();
  // `selectForBooking` is left out when the rider is only browsing, and the default then turns off
  // all that concerns a booking.
  const { voucher, paymentMethod, selectForBooking = false } = params;
  // A missing fare or one that is not a number becomes 0, which the booking line shows as "chưa có
  // giá" and not as a price.
  const fareAmount = Number(params.fareAmount) || 0;
  // Null says that there is no booking to compare with. This is different from a booking with a
  // fare of 0, which is still checked.
  const conditions = voucherConditions(voucher, selectForBooking ? { fareAmount, paymentMethod } : null);

  return (
    <ScrollView style={APP_SURFACE.page} contentContainerStyle={styles.content}>
      <View style={[styles.card, styles.summary]}>
        <AppIcon name="pricetag-outline" size={28} />
        <Text style={styles.caption}>{'Mã khuyến mãi'.toLocaleUpperCase('vi')}</Text>
        <Text selectable style={styles.code}>
          {voucher.code}
        </Text>
        <Text style={styles.discount}>{discountLine(voucher)}</Text>
      </View>
      <View style={styles.card}>
        <Text role="heading" style={styles.heading}>
          Điều kiện áp dụng
        </Text>
        {conditions.map((condition) => (
          <Condition key={condition.text} {...condition} />
        ))}
      </View>
      {selectForBooking && (
        <Text style={styles.booking}>
          {`Chuyến hiện tại: ${fareAmount > 0 ? formatCurrency(fareAmount) : 'chưa có giá'} · ${voucherPaymentMethodLabel(paymentMethod)}`}
        </Text>
      )}
    </ScrollView>
  );
}

/**
 * A percentage of 20 with a maximum reads "Giảm 20% · tối đa" and the formatted limit. A
 * `maxDiscount` of null or 0 counts as no limit and leaves that part out.
 */
function discountLine({ discountType, discountValue, maxDiscount }: Voucher): string {
  // Any type other than PERCENT is read as an amount of money.
  if (discountType !== 'PERCENT') return `Giảm ${formatCurrency(discountValue)}`;
  return `Giảm ${discountValue}%${maxDiscount ? ` · tối đa ${formatCurrency(maxDiscount)}` : ''}`;
}

/**
 * `isMet` has three states: null shows the bare text, true adds a tick, and false adds a cross and
 * a warning colour. The compare with null matters, because a plain truth test would hide the
 * cross. An unmet condition also gets a spoken prefix, since icon and colour are no help to
 * someone who listens.
 */
function Condition({ text, isMet }: VoucherCondition) {
  return (
    <View style={styles.condition}>
      {isMet !== null && (
        <AppIcon
          name={isMet ? 'checkmark-circle' : 'close-circle'}
          size={20}
          color={isMet ? COLORS.success : COLORS.warning}
        />
      )}
      <Text
        aria-label={isMet === false ? `Chưa đạt: ${text}` : text}
        style={[styles.conditionText, isMet === false && styles.unmet]}
      >
        {text}
      </Text>
    </View>
  );
}

/**
 * Later styles win where two are combined: `summary` narrows the gap of `card`, and `unmet`
 * recolours `conditionText`.
 */
const styles = StyleSheet.create({
  content: { ...SCREEN_CONTENT_STYLE, gap: SPACING.lg },
  card: { ...APP_SURFACE.card, gap: SPACING.md, padding: SPACING.lg },
  summary: { alignItems: 'center', gap: SPACING.xs },
  caption: { ...ACCOUNT_TYPOGRAPHY.caption, color: APP_UI.muted },
  code: { ...APP_TEXT.amount, textAlign: 'center' },
  discount: { ...APP_TEXT.body, textAlign: 'center' },
  heading: APP_TEXT.heading,
  condition: { flexDirection: 'row', alignItems: 'flex-start', gap: SPACING.sm },
  conditionText: { ...APP_TEXT.body, flex: 1 },
  unmet: { fontWeight: '500', color: COLORS.warningText },
  booking: { ...APP_TEXT.muted, textAlign: 'center' },
});
