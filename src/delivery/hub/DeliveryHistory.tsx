import { memo } from 'react';
import { Text } from 'react-native';
import { formatCurrency, formatDate } from '@/core/text/format';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryLevelLabel, deliveryStatusLabel } from '../model/deliveryStatus';
import { deliveryStyles } from '../parts/deliveryStyles';
import { OrderCard } from '../parts/OrderCard';

interface Props {
  orders: DeliveryOrder[];
  open: (orderId: string) => void;
}

/** The closed orders. There may be many, so they are memoized. */
export const DeliveryHistory = memo(({ orders, open }: Props) =>
  orders.map(({ id, status, serviceLevel, dropoffAddress, feeVnd, createdAt, issueOpen }) => (
    <OrderCard key={id} onPress={() => open(id)}>
      <Text style={deliveryStyles.subtitle}>{deliveryStatusLabel(status)}</Text>
      <Text style={deliveryStyles.muted}>{deliveryLevelLabel(serviceLevel)}</Text>
      <Text style={deliveryStyles.body}>{dropoffAddress}</Text>
      <Text style={deliveryStyles.muted}>
        {formatCurrency(feeVnd)} · {formatDate(createdAt)}
        {issueOpen && ' · Cần hỗ trợ'}
      </Text>
    </OrderCard>
  )),
);
