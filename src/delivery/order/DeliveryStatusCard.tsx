import { Text, View } from 'react-native';
import { AnnouncedText, useAnnouncement } from '@/ui/controls/AnnouncedText';
import { deliveryDeadlineSummary } from '../model/deliveryDeadlines';
import type { DeliveryOrder } from '../model/deliveryRecords';
import {
  deliveryIsOpen,
  deliveryLevelLabel,
  deliveryPointForStatus,
  deliveryStatusLabel,
} from '../model/deliveryStatus';
import { deliveryCode } from '../model/deliveryStops';
import { deliveryStyles } from '../parts/deliveryStyles';

interface Props {
  order: DeliveryOrder;
  isDriver: boolean;
}

/** How far the parcel is. */
export function DeliveryStatusCard({ order, isDriver }: Props) {
  const { id, status, serviceLevel, business, driver } = order;
  const custody = business?.custodyResolution;
  const label = deliveryStatusLabel(status);
  // Only riders need the announcement: drivers take these steps themselves.
  const words = [label, deliveryPointForStatus(status) === 'PICKUP' && driver?.name].filter(Boolean).join(', ');
  useAnnouncement(isDriver ? '' : words, status);

  return (
    <View style={deliveryStyles.briefCard}>
      <Text role="heading" style={deliveryStyles.title}>
        {label}
      </Text>
      <Text style={deliveryStyles.muted}>
        Mã đơn {deliveryCode(id)} · {deliveryLevelLabel(serviceLevel)}
      </Text>
      {driver && !isDriver && <Text style={deliveryStyles.body}>Tài xế {driver.name}</Text>}
      {serviceLevel === 'FOUR_HOUR' && deliveryIsOpen(status) && (
        <Text style={deliveryStyles.body}>{deliveryDeadlineSummary(order)}</Text>
      )}
      {order.isShared && !isDriver && (
        <Text style={deliveryStyles.muted}>Ghép cùng tuyến · Giữ nguyên cước và hạn giao</Text>
      )}
      {order.issueOpen && <AnnouncedText style={deliveryStyles.error}>Đơn cần hỗ trợ</AnnouncedText>}
      {custody && (
        <>
          <Text style={deliveryStyles.body}>
            {custody.kind === 'LOST_CONFIRMED'
              ? 'Admin đã xác minh mất hàng.'
              : 'Đã bàn giao kiện thực tế cho vận hành.'}
          </Text>
          <Text style={deliveryStyles.muted}>{custody.reason}</Text>
        </>
      )}
    </View>
  );
}
