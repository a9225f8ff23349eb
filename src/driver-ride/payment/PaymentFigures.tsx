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
  const isFromWallet = ride.paymentMethod === 'REFERRAL_WALLET';
  const totalVnd = summary?.customerPaysTotalVnd;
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
      <CostRow strong label={isFromWallet || totalVnd === 0 ? 'Tổng thanh toán:' : 'Thu khách:'} amount={totalVnd} />
      {method !== '' && <CostText label="Phương thức:" value={method} />}
      {isFromWallet && (
        <>
          <CostIfAny label="Từ ví thưởng" amount={summary?.walletPaidVnd} />
          <CostIfAny strong label="Cần thu tiền mặt" amount={summary?.cashDueVnd} />
        </>
      )}
      {isPositive(summary?.driverCancellationCompensationVnd) && (
        <>
          <CostRow label="Bù tài xế hủy trước" amount={summary?.driverCancellationCompensationVnd} />
          <Text style={APP_TEXT.muted}>Khách không trả thêm</Text>
        </>
      )}
    </View>
  );
}

const isPositive = (amount: Cost['amount']) => Number(amount) > 0;
const CostIfAny = (cost: Cost) => isPositive(cost.amount) && <CostRow {...cost} />;

const styles = StyleSheet.create({
  divider: { height: StyleSheet.hairlineWidth, marginVertical: 8, backgroundColor: COLORS.borderStrong },
});
