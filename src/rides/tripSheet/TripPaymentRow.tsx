/*
 * Shows one line with the payment method of a ride and, if wanted, its total. The label and the
 * amount are worked out from the ride on each render, so the row keeps nothing itself.
 */
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { AppIcon } from '@/ui/controls/AppIcon';
import { COLORS, FONT_SIZE, FONT_WEIGHT } from '@/ui/theme/tokens';
import type { Ride } from '../record/ride';
import { rideCustomerPaysTotal } from '../record/ridePrices';
import { ridePaymentMethodLabel } from './ridePaymentMethodLabel';

/** The newer look of trip pages, for riders or for drivers. */
export type TripPresentation = 'rider' | 'modern';

interface Props {
  ride: Ride;
  /**
   * The amount is the whole total, even if a wallet pays part of it; the label then names both
   * ways of paying.
   */
  showAmount?: boolean;
  style?: StyleProp<ViewStyle>;
  /**
   * Only its presence counts here: either value puts the icon in a soft container.
   */
  presentation?: TripPresentation;
}

/** How a ride is paid, and what the rider pays. */
export function TripPaymentRow({ ride, showAmount = true, style, presentation }: Props) {
  return (
    <View style={[styles.row, style]}>
      <AppIcon
        name={ride.paymentMethod === 'CASH' ? 'cash-outline' : 'wallet-outline'}
        size={18}
        container={presentation ? 'soft' : 'none'}
        containerSize={32}
      />
      <Text style={styles.label}>{ridePaymentMethodLabel(ride) || 'Tiền mặt'}</Text>
      {showAmount && <Text style={styles.amount}>{formatCurrency(rideCustomerPaysTotal(ride))}</Text>}
    </View>
  );
}

/**
 * The row wraps, so an amount that does not fit beside the label moves below it.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 10,
    paddingTop: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
  },
  label: { flexGrow: 1, flexShrink: 1, fontSize: FONT_SIZE.body, lineHeight: 20, color: COLORS.text },
  amount: { fontSize: FONT_SIZE.title, lineHeight: 22, fontWeight: FONT_WEIGHT.bold, color: COLORS.textStrong },
});
