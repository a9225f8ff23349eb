import { Keyboard, Text, View } from 'react-native';
import { useStore } from 'zustand';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { showAlert } from '@/platform/alert';
import { announce } from '@/platform/announce';
import { AccountDetailsAccordion } from '@/ui/account/AccountDetailsAccordion';
import { Button } from '@/ui/controls/Button';
import { DeliveryCodExceptions } from '../cod/DeliveryCodExceptions';
import type { CodExceptionFormState } from '../cod/useCodExceptionForm';
import type { DeliveryOrderView } from '../model/deliveryOrderView';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { DeliveryField } from '../parts/DeliveryField';
import { deliveryStyles } from '../parts/deliveryStyles';
import { useDeliveryStore } from '../store/deliveryStore';
import type { DeliveryCommands } from './useDeliveryCommands';

interface Props {
  order: DeliveryOrder;
  isDriver: boolean;
  view: DeliveryOrderView;
  commands: DeliveryCommands;
  report: CodExceptionFormState;
}

const HANDOVERS = { ARRIVED_PICKUP: 'PICKUP', RETURNING: 'CONFIRM_RETURN' } as const;

/** Help with this order, and the ways to end it without the usual steps. Open if `isUrgent`, otherwise collapsed. */
export function DeliverySupportSection({ isUrgent = false, ...props }: Props & { isUrgent?: boolean }) {
  const { order, view } = props;
  const hasCentre = useDeliveryStore((state) => state.supportReady);
  const isResumed = useStore(props.report.entries, (entries) => entries.isResumed);
  const takesRequests = order.status !== 'CANCELLED' || order.cod !== null;
  if (!takesRequests && !hasCentre) return null;

  const content = (
    <>
      {takesRequests && <SupportRequest {...props.commands} isRepeated={order.issueOpen} />}
      {hasCentre && <SupportCentreButton {...props} />}
      {view.canHandOverUnpaid && <UnpaidHandoverButton {...props} />}
      {order.cod?.exceptionsReady && <DeliveryCodExceptions order={order} form={props.report} />}
      {view.canCancel && <CancelButton {...props.commands} />}
    </>
  );
  if (!isUrgent) {
    return (
      <AccountDetailsAccordion
        key={isResumed ? 'resumed' : 'new'} // the new key applies `startsOpen` again
        title="Hỗ trợ"
        icon="help-buoy-outline"
        startsOpen={props.report.entries.getState().isOpen}
      >
        {content}
      </AccountDetailsAccordion>
    );
  }
  return (
    <View style={deliveryStyles.card}>
      <Text style={deliveryStyles.subtitle}>Hỗ trợ đơn giao hàng</Text>
      {content}
    </View>
  );
}

/** `isRepeated`: the order has an open issue already, so the page shows no change after another request. */
function SupportRequest({ busy, reason, setReason, run, isRepeated }: DeliveryCommands & { isRepeated: boolean }) {
  const send = async () => {
    Keyboard.dismiss();
    const isDone = await run('REPORT_ISSUE');
    if (isDone && isRepeated) announce('Đã gửi yêu cầu');
  };
  return (
    <>
      <DeliveryField label="Nội dung" multiline maxLength={300} value={reason} onChangeText={setReason} />
      <Button title="Gửi yêu cầu" variant="outline" disabled={busy} onPress={send} />
    </>
  );
}

function SupportCentreButton({ order, isDriver }: Props) {
  const open = () => {
    if (!rootNavigationRef.isReady()) return;
    rootNavigationRef.navigate(isDriver ? 'DriverSupportCenter' : 'RiderSupportCenter', { deliveryId: order.id });
  };
  return <Button title="Liên hệ hỗ trợ" variant="outline" onPress={open} />;
}

function UnpaidHandoverButton({ order: { status }, commands: { busy, reason, run } }: Props) {
  const action = status === 'ARRIVED_PICKUP' || status === 'RETURNING' ? HANDOVERS[status] : 'DELIVER';
  const confirm = () =>
    showAlert('Đã bàn giao hàng?', 'Tiền chưa rõ tiếp tục chờ đối soát.', {
      buttons: [
        { text: 'Kiểm tra lại', style: 'cancel' },
        { text: 'Xác nhận bàn giao', onPress: () => void run(action, false, reason, true) },
      ],
    });
  return (
    <Button
      title="Đã bàn giao, tiền chưa rõ"
      variant="outline"
      disabled={busy || reason.trim().length < 3}
      onPress={confirm}
    />
  );
}

function CancelButton({ busy, run }: DeliveryCommands) {
  const confirm = () =>
    showAlert('Hủy đơn?', 'Chỉ hủy khi chưa nhận hàng.', {
      buttons: [
        { text: 'Giữ đơn', style: 'cancel' },
        { text: 'Hủy đơn', style: 'destructive', onPress: () => void run('CANCEL') },
      ],
    });
  return <Button title="Hủy đơn trước khi nhận hàng" variant="danger" disabled={busy} onPress={confirm} />;
}
