/*
 * Shows the state of the voucher codes as one cell and opens the voucher list when pressed. The
 * number of codes, the discount and the payment method come from the booking store, while
 * `vouchers` tells whether the check of the codes has settled or failed. Wallet payment overrides
 * the label and disables the cell.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { StyleSheet, View } from 'react-native';
import type { RiderRoutes } from '@/core/screen/routes';
import { rideEstimateVoucherBaseVnd } from '@/rides/record/ridePrices';
import { useBookingStore } from '@/rides/store/bookingDraft';
import { AppIcon } from '@/ui/controls/AppIcon';
import { COLORS } from '@/ui/theme/tokens';
import type { BookingAction } from '../booking/useBookingAction';
import type { BookingCatalog } from '../booking/useBookingCatalog';
import type { BookingEstimates } from '../booking/useBookingEstimates';
import type { AppliedVouchers } from '../vouchers/useAppliedVouchers';
import { ControlCell } from './ControlCell';

interface VoucherControlProps {
  action: BookingAction;
  catalog: BookingCatalog;
  estimates: BookingEstimates;
  vouchers: AppliedVouchers;
}

/** The codes on the booking. */
export function VoucherControl({ action, catalog, estimates, vouchers }: VoucherControlProps) {
  const navigation = useNavigation<NavigationProp<RiderRoutes>>();
  const count = useBookingStore((draft) => draft.vouchers.length);
  // Selects a boolean, not the amount: a discount that goes from 10,000 to 12,000 causes no new
  // render here, one that falls to 0 does.
  const hasDiscount = useBookingStore((draft) => draft.voucherDiscount > 0);
  const paysFromWallet = useBookingStore((draft) => draft.paymentMethod === 'REFERRAL_WALLET');
  // A discount left in the store does not count until the codes have settled. Codes that settle
  // with a discount of 0 still get the "Đã áp dụng" label, but no badge and no highlight.
  const isDiscountShown = count > 0 && hasDiscount && vouchers.settled;

  const openList = () => {
    // Asked at the moment of the press, since `busy` only tells the state at the last render.
    if (action.isBlocked()) return;
    // The list opens without an estimate too, then with a fare of 0 and no quote token.
    const { selected } = estimates;
    navigation.navigate('RiderVouchers', {
      fareAmount: selected ? rideEstimateVoucherBaseVnd(selected) : 0,
      fareQuoteToken: selected?.fareQuoteToken,
      selectForBooking: true,
    });
  };

  return (
    <ControlCell
      icon={
        <View>
          <AppIcon name="pricetag-outline" size={20} color={isDiscountShown ? COLORS.primary : COLORS.text} />
          {isDiscountShown && (
            <View style={styles.badge}>
              <AppIcon name="checkmark-circle" size={13} color={COLORS.success} />
            </View>
          )}
        </View>
      }
      label={paysFromWallet ? 'Không áp dụng' : labelOf(catalog.selected ? count : 0, vouchers)}
      highlighted={isDiscountShown}
      disabled={action.busy || paysFromWallet}
      onPress={openList}
    />
  );
}

/** `count` is 0 if no vehicle is chosen: codes are checked for a vehicle, so no check would be running. */
function labelOf(count: number, { settled, error }: AppliedVouchers): string {
  if (count === 0) return 'Mã giảm giá';
  // Tested before `error`, so a settled check wins over one that failed.
  if (settled) return `Đã áp dụng ${count} mã`;
  return error ? 'Kiểm tra mã thất bại' : 'Đang kiểm tra mã';
}

const styles = StyleSheet.create({
  badge: { position: 'absolute', right: -6, bottom: -4, borderRadius: 7, backgroundColor: COLORS.surface },
});
