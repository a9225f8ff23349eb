/*
 * Shows the delivery fee with its payer and state, and supplies the payer label to other
 * components. A driver also sees the recorded income once the order has a settlement.
 */
import { StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { deliveryFeeState } from '../model/deliveryActions';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryStyles } from '../parts/deliveryStyles';

export const feePayerLabel = ({ feePayer }: DeliveryOrder): string =>
  feePayer === 'SENDER' ? 'Người gửi trả' : 'Người nhận trả';

/** The fee of the delivery, who pays it, and the driver's income from it. */
export function DeliveryFee({ order, isDriver }: { order: DeliveryOrder; isDriver: boolean }) {
  return (
    <View style={styles.texts}>
      <View style={styles.price}>
        <Text style={deliveryStyles.subtitle}>Cước {formatCurrency(order.feeVnd)}</Text>
        <Text style={deliveryStyles.body}>{feePayerLabel(order)}</Text>
      </View>
      <Text style={deliveryStyles.muted}>{deliveryFeeState(order)}</Text>
      {isDriver && order.settlement && (
        <Text style={deliveryStyles.body}>Thu nhập đã ghi nhận: {formatCurrency(recordedIncome(order))}</Text>
      )}
    </View>
  );
}

/**
 * A refund of the cash outweighs any settlement and gives 0. Otherwise a reversed settlement
 * counts with its gross amount and a standing one with its net: with 32,000 gross and 25,600 net,
 * the result is 32,000 or 25,600.
 */
function recordedIncome({ cashRefundedAt, settlement }: DeliveryOrder): number {
  if (cashRefundedAt || !settlement) return 0;
  return settlement.reversedAt ? settlement.grossVnd : settlement.driverNetVnd;
}

const styles = StyleSheet.create({
  texts: { gap: 2 },
  price: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: 12 },
});
