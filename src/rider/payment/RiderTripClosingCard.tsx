/*
 * Tells the rider at the drop-off how much to pay and by which method. Nothing is drawn until
 * isRiderPaymentReady allows it. From then on the split between reward wallet and cash decides
 * which amount stands out, and a bank transfer adds the account panel. A method that cannot be
 * paid here is explained in a popup, while a total that is not a number leads to a message and an
 * optional retry.
 */
import { StyleSheet, Text, View } from 'react-native';
import { useOperationErrorPopup } from '@/core/screen/useOperationErrorPopup';
import { formatCurrency } from '@/core/text/format';
import { TripRouteAddresses } from '@/rides/display/TripRouteAddresses';
import type { Ride } from '@/rides/record/ride';
import { rideCustomerPaysTotal, rideReferralWalletPaymentSplit } from '@/rides/record/ridePrices';
import { isRiderPaymentReady } from '@/rides/record/rideStatus';
import { ridePaymentMethodLabel } from '@/rides/tripSheet/ridePaymentMethodLabel';
import { Button } from '@/ui/controls/Button';
import { APP_SURFACE, APP_TEXT } from '@/ui/theme/appTheme';
import { SPACING } from '@/ui/theme/tokens';
import { SheetHeading } from '../trip/SheetHeading';
import { RiderBankTransferPayment } from './RiderBankTransferPayment';

interface Props {
  ride: Ride;
  onDetailsPress: () => void;
  /**
   * The chat button needs both this and a driver on the ride.
   */
  onOpenChat?: () => void;
  /** Reads the ride again when its total is missing. */
  onRetry?: () => void;
}

/** What the rider pays at the drop-off, and how. The driver confirms it. */
export function RiderTripClosingCard({ ride, onDetailsPress, onOpenChat, onRetry }: Props) {
  const isReady = isRiderPaymentReady(ride);
  // Must stay above the early return, because hooks have to run in the same order on each render.
  // Until payment is ready it gets null instead of a message.
  useOperationErrorPopup(isReady ? unsupportedMethodText(ride.paymentMethod) : null, `payment:${ride.id}`);
  if (!isReady) return null;

  // May be NaN if the price is missing. NaN > 0 is false, so no bank account is loaded for an
  // unknown amount, and the isNaN branch below takes over.
  const totalVnd = rideCustomerPaysTotal(ride);
  // With 42,000 from the wallet and 10,000 in cash, the cash is highlighted, and the total of
  // 52,000 and the wallet part get lines of their own. If the wallet covers everything, cashDue is
  // 0 and the total is highlighted instead.
  const { walletPaid, cashDue } = rideReferralWalletPaymentSplit(ride);
  return (
    <View style={styles.card}>
      <SheetHeading title="Thanh toán" onDetailsPress={onDetailsPress} />

      <View style={styles.summary}>
        <View>
          {cashDue > 0 ? (
            <>
              <Text style={APP_TEXT.body}>
                Cần trả tiền mặt: <Text style={styles.due}>{formatCurrency(cashDue)}</Text>
              </Text>
              {walletPaid > 0 && <Text style={APP_TEXT.body}>Tổng thanh toán: {formatCurrency(totalVnd)}</Text>}
            </>
          ) : (
            <Text style={styles.due}>{formatCurrency(totalVnd)}</Text>
          )}
          <Text style={APP_TEXT.body}>{ridePaymentMethodLabel(ride)}</Text>
          {walletPaid > 0 && <Text style={APP_TEXT.body}>Ví thưởng: {formatCurrency(walletPaid)}</Text>}
        </View>
        <TripRouteAddresses ride={ride} destinationsOnly compact numberOfLines={2} />
      </View>

      {ride.paymentMethod === 'BANK_TRANSFER' && totalVnd > 0 && (
        // The key is the total, because the QR code contains the amount.
        <RiderBankTransferPayment key={totalVnd} rideId={ride.id} />
      )}
      {Number.isNaN(totalVnd) && (
        <>
          <Text style={APP_TEXT.body}>Chưa có tổng thanh toán.</Text>
          {onRetry && <Button title="Thử lại" variant="outline" onPress={onRetry} />}
        </>
      )}
      {ride.driver && onOpenChat && <Button title="Xem hội thoại" variant="outline" onPress={onOpenChat} />}
    </View>
  );
}

/**
 * Null means that the rider can go on with this method; a text ends up in the popup.
 */
function unsupportedMethodText(method: Ride['paymentMethod']): string | null {
  switch (method) {
    case 'CASH':
    case 'BANK_TRANSFER':
    case 'REFERRAL_WALLET':
      return null;
    // Has its own message, as the rider has to contact support to settle such a ride.
    case 'WALLET':
      return 'MoMo chưa có xác nhận thanh toán. Vui lòng liên hệ hỗ trợ để xử lý chuyến.';
    // Catches a missing method and any that the app does not know.
    default:
      return 'Phương thức này chưa hỗ trợ thanh toán trong ứng dụng.';
  }
}

const styles = StyleSheet.create({
  card: { gap: SPACING.md },
  summary: { ...APP_SURFACE.softCard, gap: SPACING.sm, padding: SPACING.md },
  /** The amount that is still due. */
  due: { ...APP_TEXT.amount, fontSize: 28, lineHeight: 36 },
});
