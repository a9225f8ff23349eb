/*
 * Lays out orders as pressable cards: one layout for an order under way, one for an order in the
 * history. Both put their texts into OrderCard, which supplies the button role, the frame and the
 * pressed look, and leave it to the caller what a press does.
 */
import type { ReactNode } from 'react';
import { Pressable, Text } from 'react-native';
import { formatCurrency, formatDate } from '@/core/text/format';
import { PRESSED } from '@/ui/theme/appTheme';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryLevelLabel, deliveryStatusLabel } from '../model/deliveryStatus';
import { deliveryStyles } from '../parts/deliveryStyles';

interface Props {
  order: DeliveryOrder;
  onPress: () => void;
}

/**
 * OrderCard is a constant declared further down. That works because it is read when a card
 * renders, after the whole module has been evaluated.
 */
export const OpenOrderCard = ({ order, onPress }: Props) => (
  <OrderCard onPress={onPress}>
    <Text style={deliveryStyles.subtitle}>{deliveryStatusLabel(order.status)}</Text>
    <Text style={deliveryStyles.body}>
      {order.pickupAddress} → {order.dropoffAddress}
    </Text>
    <Text style={deliveryStyles.link}>Xem đơn đang thực hiện ›</Text>
  </OrderCard>
);

/**
 * Shows the drop-off address without the pickup. The support note joins the line of fee and date
 * while the order has an open issue.
 */
export const HistoryCard = ({ order, onPress }: Props) => (
  <OrderCard onPress={onPress}>
    <Text style={deliveryStyles.subtitle}>{deliveryStatusLabel(order.status)}</Text>
    <Text style={deliveryStyles.muted}>{deliveryLevelLabel(order.serviceLevel)}</Text>
    <Text style={deliveryStyles.body}>{order.dropoffAddress}</Text>
    <Text style={deliveryStyles.muted}>
      {formatCurrency(order.feeVnd)} · {formatDate(order.createdAt)}
      {order.issueOpen && ' · Cần hỗ trợ'}
    </Text>
  </OrderCard>
);

/** One order in a list; a press opens it. */
export const OrderCard = ({ onPress, children }: { onPress: () => void; children: ReactNode }) => (
  <Pressable
    role="button"
    onPress={onPress}
    style={({ pressed }) => [deliveryStyles.card, { gap: 4 }, pressed && PRESSED]}
  >
    {children}
  </Pressable>
);
