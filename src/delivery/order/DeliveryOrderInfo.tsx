/*
 * Shows what is carried, where it goes and whom to call, and separately the timeline of the order.
 * Calls are not placed here: the buttons pass the number to the onCall function of the parent. Who
 * can be called depends on the viewer, since a driver reaches the sender and the recipient, and
 * anyone else reaches the driver.
 */
import { StyleSheet, Text, View } from 'react-native';
import { formatDateTime } from '@/core/text/format';
import { AccountDetailsAccordion } from '@/ui/account/AccountDetailsAccordion';
import { Button } from '@/ui/controls/Button';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryStatusLabel } from '../model/deliveryStatus';
import { deliveryStyles } from '../parts/deliveryStyles';
import { canCall } from './callContact';

interface Props {
  order: DeliveryOrder;
  isDriver: boolean;
  onCall: (phone: string) => void;
}

/** The parcel, its sender and its recipient. */
export function DeliveryOrderInfo({ order, isDriver, onCall }: Props) {
  const { driver } = order;
  // A number that canCall rejects leaves the button visible but disabled, so onCall is never given
  // such a number from here.
  const call = (title: string, phone: string) => (
    <Button title={title} icon="call" variant="outline" disabled={!canCall(phone)} onPress={() => onCall(phone)} />
  );
  // The button for the driver appears only once the order has one; before that a rider sees no
  // call button.
  return (
    <>
      <View style={styles.texts}>
        <Text style={deliveryStyles.subtitle}>
          {order.description} · {order.weightKg} kg
        </Text>
        {order.note ? <Text style={deliveryStyles.muted}>{order.note}</Text> : null}
      </View>
      <Point title="Lấy hàng" address={order.pickupAddress} name={order.senderName} phone={order.senderPhone} />
      {isDriver && call('Gọi người gửi', order.senderPhone)}
      <Point title="Giao hàng" address={order.dropoffAddress} name={order.recipientName} phone={order.recipientPhone} />
      {isDriver && call('Gọi người nhận', order.recipientPhone)}
      {!isDriver && driver && call(`Gọi tài xế ${driver.name}`, driver.phone)}
    </>
  );
}

interface PointProps {
  title: string;
  address: string;
  name: string;
  phone: string;
}

function Point({ title, address, name, phone }: PointProps) {
  // Empty parts are filtered out before joining, so a missing name or phone leaves no stray
  // separator.
  return (
    <View style={styles.texts}>
      <Text style={deliveryStyles.muted}>{title}</Text>
      <Text style={deliveryStyles.body}>{address}</Text>
      <Text style={deliveryStyles.muted}>{[name, phone].filter(Boolean).join(' · ')}</Text>
    </View>
  );
}

/** What has happened to the order so far. */
export function DeliveryTimeline({ order }: { order: DeliveryOrder }) {
  // Events appear in the order in which the record lists them; nothing is sorted here. An event
  // without a note shows its time alone.
  return (
    <AccountDetailsAccordion title="Tiến trình" icon="time-outline">
      {order.events.map(({ id, toStatus, createdAt, note }) => (
        <View key={id} style={styles.texts}>
          <Text style={deliveryStyles.body}>{deliveryStatusLabel(toStatus)}</Text>
          <Text style={deliveryStyles.muted}>{[formatDateTime(createdAt), note].filter(Boolean).join(' · ')}</Text>
        </View>
      ))}
    </AccountDetailsAccordion>
  );
}

const styles = StyleSheet.create({ texts: { gap: 2 } });
