/*
 * Shows the work in progress as a single card, read straight from the store, or nothing if there
 * is none. The caller supplies the navigation, and with it decides whether a run can be shown.
 */
import { Text } from 'react-native';
import { deliveryStatusLabel } from '../model/deliveryStatus';
import { DeliveryRunCard } from '../order/DeliveryRunCard';
import { deliveryStyles } from '../parts/deliveryStyles';
import { OrderCard } from '../parts/OrderCard';
import { useDeliveryStore } from '../store/deliveryStore';

interface Props {
  open: (orderId: string) => void;
  openRun?: () => void;
}

/** The driver's run. Without one, the open order. */
export function WorkUnderWay({ open, openRun }: Props) {
  const run = useDeliveryStore((state) => state.run);
  const active = useDeliveryStore((state) => state.active);
  // A run takes precedence over the open order. A caller without `openRun` gets the open order
  // even if the store holds a run.
  if (run && openRun) return <DeliveryRunCard run={run} open={openRun} />;
  if (!active) return null;
  return (
    <OrderCard onPress={() => open(active.id)}>
      <Text style={deliveryStyles.subtitle}>{deliveryStatusLabel(active.status)}</Text>
      <Text style={deliveryStyles.body}>
        {active.pickupAddress} → {active.dropoffAddress}
      </Text>
      <Text style={deliveryStyles.link}>Xem đơn đang thực hiện ›</Text>
    </OrderCard>
  );
}
