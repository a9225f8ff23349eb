/*
 * Renders a shortcut, labelled with the kind of stop and the order's code, from a run to the
 * driver's page of the order that is due.
 */
import { Button } from '@/ui/controls/Button';
import type { DeliveryRun } from '../model/deliveryRecords';
import { currentDeliveryRunOrder, deliveryCode, deliveryStopLabel } from '../model/deliveryStops';
import { openWork } from '../store/openWork';

/** Opens the order of the run's current stop. */
export function CurrentStopButton({ run }: { run: DeliveryRun }) {
  const order = currentDeliveryRunOrder(run);
  // Nothing is shown when the run has no current stop or no order is found for it.
  if (!run.currentStop || !order) return null;
  return (
    <Button
      modern
      title={`${deliveryStopLabel(run.currentStop.kind)} · ${deliveryCode(order.id)}`}
      onPress={() => openWork('DriverDelivery', { deliveryId: order.id })}
    />
  );
}
