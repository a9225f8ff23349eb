/*
 * Turns the step computed by the order view into controls that send it through the run function of
 * the delivery commands. The main control is a swipe, replaced by the reason while the step is
 * blocked; the two exceptions about the fee ask in an alert first. Both components take the same
 * order, view and commands, so they share one busy flag.
 */
import { StyleSheet, Text, View } from 'react-native';
import { formatCurrency } from '@/core/text/format';
import { showAlert } from '@/platform/alert';
import { Button } from '@/ui/controls/Button';
import { SwipeConfirmButton } from '@/ui/controls/SwipeConfirmButton';
import { deliveryCanRecordSenderFee, deliveryPrimaryTitle } from '../model/deliveryActions';
import type { DeliveryOrderView } from '../model/deliveryOrderView';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryStyles } from '../parts/deliveryStyles';
import { feePayerLabel } from './DeliveryFee';
import type { DeliveryCommands } from './useDeliveryCommands';

interface Props {
  order: DeliveryOrder;
  view: DeliveryOrderView;
  commands: DeliveryCommands;
}

/** The driver's next step, or why it has to wait. */
export function DeliveryCommandControls({ order, view: { step, blockReason }, commands: { busy, run } }: Props) {
  if (!step) return null;
  const { action, collectsFee } = step;
  // Sends the same DELIVER action as the swipe, but with false for the collected fee and a fixed
  // reason that puts the missing payment on record.
  const deliverWithoutFee = () =>
    showAlert('Đã giao, chưa thu cước?', 'Cước còn thiếu sẽ được chuyển hỗ trợ.', {
      buttons: [
        { text: 'Để sau', style: 'cancel' },
        { text: 'Xác nhận', onPress: () => void run('DELIVER', false, 'Đã bàn giao; người nhận chưa trả cước.') },
      ],
    });
  // The key of the swipe button contains the order's version, so a changed order mounts a new
  // button and no half-finished or completed swipe carries over to the next step.
  return (
    <View style={styles.step}>
      {collectsFee && order.cod && (
        <Text style={deliveryStyles.subtitle}>
          Cước {formatCurrency(order.feeVnd)} · {feePayerLabel(order)}
        </Text>
      )}
      {blockReason ? (
        <Text style={deliveryStyles.error}>{blockReason}</Text>
      ) : (
        <SwipeConfirmButton
          key={`${order.id}:${order.version}`}
          title={deliveryPrimaryTitle(step)}
          loading={busy}
          onConfirm={() => run(action, collectsFee, '')}
          presentation="modern"
        />
      )}
      {!order.cod && order.status === 'ARRIVED_DROPOFF' && collectsFee && (
        <Button title="Đã giao, chưa thu cước" variant="outline" disabled={busy} onPress={deliverWithoutFee} />
      )}
    </View>
  );
}

/** Records the fee of a sender who pays after the pickup. */
export function SenderFeeButton({ order, view, commands: { busy, run } }: Props) {
  // When CONFIRM_FEE is already the main step, the swipe offers it, and a second button would
  // duplicate the action.
  if (view.step?.action === 'CONFIRM_FEE' || !deliveryCanRecordSenderFee(order)) return null;
  const confirmFee = () =>
    showAlert('Đã thu đủ cước?', `${formatCurrency(order.feeVnd)} từ người gửi, riêng tiền COD.`, {
      buttons: [
        { text: 'Để sau', style: 'cancel' },
        { text: 'Đã thu đủ', onPress: () => void run('CONFIRM_FEE', true, '') },
      ],
    });
  // A pending cash on delivery operation also disables the button, so the fee has to wait until
  // that is settled.
  return (
    <Button
      title="Đã thu cước người gửi"
      variant="outline"
      disabled={busy || Boolean(order.cod?.pending)}
      onPress={confirmFee}
    />
  );
}

const styles = StyleSheet.create({ step: { gap: 4 } });
