/*
 * Lists the parts of a ride's price and the amount that amountToCollect picks. If that amount is
 * the whole total, its row takes the place of the total. If it is less, the plain total comes
 * first, then the part from the wallet, and the rest to collect below them.
 */
import { StyleSheet, Text, View } from 'react-native';
import { paymentMethodLabel } from '@/core/config/paymentMethods';
import { type Cost, CostRow, CostText } from '@/rides/display/CostRow';
import type { PriceSummary } from '@/rides/record/priceSummary';
import type { Ride } from '@/rides/record/ride';
import { APP_TEXT } from '@/ui/theme/appTheme';
import { COLORS } from '@/ui/theme/tokens';

interface Props {
  ride: Ride;
  summary: PriceSummary | null;
}

/** What the driver has to collect, and what it is made of. */
export function PaymentFigures({ ride, summary }: Props) {
  const due = amountToCollect(ride, summary);
  // A total of 200,000 with 50,000 due in cash makes this true. Without a summary both sides are
  // undefined, so it is false and one total row is drawn without an amount.
  const isRest = due.amount !== summary?.customerPaysTotalVnd;
  const method = paymentMethodLabel(ride.paymentMethod);
  return (
    <View>
      <CostRow label="Cước chuyến:" amount={summary?.routeFareAmountVnd} />
      <CostIfAny label="Phí đổi điểm đến:" amount={summary?.dropoffChangeFeeTotalVnd} />
      {summary?.displayFees.map(({ id, label, amountVnd }) => (
        <CostRow key={id} label={`${label}:`} amount={amountVnd} />
      ))}
      <CostIfAny label="Phụ phí thu hộ khác:" amount={summary?.otherFeesVnd} />
      <View style={styles.divider} />
      {isRest ? <CostRow label="Tổng thanh toán:" amount={summary?.customerPaysTotalVnd} /> : <CostRow {...due} />}
      {method !== '' && <CostText label="Phương thức:" value={method} />}
      {isFromWallet(ride) && <CostIfAny label="Từ ví thưởng" amount={summary?.walletPaidVnd} />}
      {isRest && <CostRow {...due} />}
      {isPositive(summary?.driverCancellationCompensationVnd) && (
        <>
          <CostRow label="Bù tài xế hủy trước" amount={summary?.driverCancellationCompensationVnd} />
          <Text style={APP_TEXT.muted}>Khách không trả thêm</Text>
        </>
      )}
    </View>
  );
}

/** The figure in bold: what the driver still has to collect. */
export function amountToCollect(ride: Ride, summary: PriceSummary | null): Cost {
  // A wallet that covers everything leaves no cash due, and the ride falls through to the total
  // below.
  if (isFromWallet(ride) && isPositive(summary?.cashDueVnd)) {
    return { strong: true, label: 'Cần thu tiền mặt', amount: summary?.cashDueVnd };
  }
  const totalVnd = summary?.customerPaysTotalVnd;
  // "Thu khách:" would ask for money, so a ride covered by the wallet or a total of 0 gets the
  // neutral label.
  const label = isFromWallet(ride) || totalVnd === 0 ? 'Tổng thanh toán:' : 'Thu khách:';
  return { strong: true, label, amount: totalVnd };
}

const isFromWallet = ({ paymentMethod }: Ride) => paymentMethod === 'REFERRAL_WALLET';
/**
 * A missing amount becomes NaN, which is not above 0, so CostIfAny draws no row for it.
 */
const isPositive = (amount: Cost['amount']) => Number(amount) > 0;
const CostIfAny = (cost: Cost) => isPositive(cost.amount) && <CostRow {...cost} />;

const styles = StyleSheet.create({
  divider: { height: StyleSheet.hairlineWidth, marginVertical: 8, backgroundColor: COLORS.borderStrong },
});
