import { Button } from '@/ui/controls/Button';
import type { DeliveryRun } from '../model/deliveryRecords';
import { currentDeliveryRunOrder, DELIVERY_STOP_LABELS, deliveryCode } from '../model/deliveryStops';
import { openWork } from '../store/openWork';

/** Leads the driver to the order whose turn it is. */
export function CurrentStopButton({ run }: { run: DeliveryRun }) {
  const order = currentDeliveryRunOrder(run);
  if (!run.currentStop || !order) return null;
  return (
    <Button
      modern
      title={`${DELIVERY_STOP_LABELS[run.currentStop.kind]} · ${deliveryCode(order.id)}`}
      onPress={() => openWork('DriverDelivery', { deliveryId: order.id })}
    />
  );
}
