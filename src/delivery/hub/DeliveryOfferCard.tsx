import { StyleSheet, Text, View } from 'react-native';
import { serverNow } from '@/core/api/serverClock';
import { formatCurrency, formatExactClock } from '@/core/text/format';
import { showAlert } from '@/platform/alert';
import { useCountdownTick } from '@/rides/display/useCountdownTick';
import { AccountDetailsAccordion } from '@/ui/account/AccountDetailsAccordion';
import { Button } from '@/ui/controls/Button';
import { deliveryDeadlineLabel } from '../model/deliveryDeadlines';
import type { DeliveryOffer } from '../model/deliveryRecords';
import { deliveryLevelLabel } from '../model/deliveryStatus';
import { deliveryStyles } from '../parts/deliveryStyles';

interface Props {
  offer: DeliveryOffer;
  accepting: boolean;
  /** Another action is running. */
  disabled: boolean;
  onAccept: () => void;
  onSkip: () => void;
}

export function DeliveryOfferCard({ offer, accepting, disabled, onAccept, onSkip }: Props) {
  const { order, runId, preview, expiresAt } = offer;
  const isExpired = !(Date.parse(expiresAt) > serverNow());
  useCountdownTick(!isExpired, 1_000);

  return (
    <View style={deliveryStyles.card}>
      <View style={styles.lines}>
        <Text role="heading" aria-level={2} style={deliveryStyles.subtitle}>
          {runId ? 'Ghép thêm một đơn cùng tuyến' : 'Lời mời giao hàng'}
        </Text>
        <Text style={deliveryStyles.body}>
          {order.description} · {order.weightKg} kg
        </Text>
        {order.pickupAddress && <Text style={deliveryStyles.body}>Lấy: {order.pickupAddress}</Text>}
        {order.dropoffAddress && <Text style={deliveryStyles.body}>Giao: {order.dropoffAddress}</Text>}
        {preview && (
          <Text style={deliveryStyles.body}>
            Thêm {preview.extraDistanceKm.toFixed(1)} km · Đơn đang giao thêm khoảng {Math.ceil(preview.addedDelayMin)}{' '}
            phút
          </Text>
        )}
        <Text style={deliveryStyles.muted}>{deliveryLevelLabel(order.serviceLevel)}</Text>
        {order.pickupDueAt && (
          <Text style={deliveryStyles.muted}>
            Hạn lấy {deliveryDeadlineLabel(order.pickupDueAt)} · Giao trong 4 giờ từ khi lấy
          </Text>
        )}
        <Text style={deliveryStyles.subtitle}>Thu nhập dự kiến {formatCurrency(order.amounts.driverNetVnd)}</Text>
        <Text style={deliveryStyles.body}>{order.distanceKm.toFixed(1)} km</Text>
        {order.cod && <Text style={deliveryStyles.subtitle}>Ứng COD {formatCurrency(order.cod.amountVnd)}</Text>}
      </View>
      <AccountDetailsAccordion title="Chi tiết cước" icon="document-text-outline">
        <Text style={deliveryStyles.body}>
          Cước {formatCurrency(order.feeVnd)} · {order.feePayer === 'SENDER' ? 'Người gửi' : 'Người nhận'} trả
        </Text>
        <Text style={deliveryStyles.body}>
          Phí {formatCurrency(order.amounts.platformFeeVnd)} · Thuế khấu trừ {formatCurrency(order.amounts.taxVnd)}
        </Text>
      </AccountDetailsAccordion>
      <Text style={deliveryStyles.muted}>Hết hạn lúc {formatExactClock(expiresAt)}</Text>
      <Button
        title="Nhận giao hàng"
        loading={accepting}
        disabled={disabled || isExpired}
        onPress={() => askBeforeAccepting(offer, onAccept)}
      />
      <Button title="Bỏ qua" variant="neutral" disabled={disabled} onPress={onSkip} />
    </View>
  );
}

function askBeforeAccepting({ runId, order }: DeliveryOffer, onAccept: () => void) {
  const advance = order.cod ? ` · Cần ứng COD ${formatCurrency(order.cod.amountVnd)}` : '';
  showAlert(
    runId ? 'Nhận thêm đơn cùng tuyến?' : 'Nhận đơn giao hàng?',
    `Thu nhập dự kiến ${formatCurrency(order.amounts.driverNetVnd)}${advance}`,
    {
      buttons: [
        { text: 'Để sau', style: 'cancel' },
        { text: 'Nhận đơn', onPress: onAccept },
      ],
    },
  );
}

const styles = StyleSheet.create({ lines: { gap: 4 } });
