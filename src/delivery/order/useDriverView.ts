import { useEffect, useEffectEvent, useState } from 'react';
import { laterInFront } from '@/core/screen/laterInFront';
import { deliveryOrderView } from '../model/deliveryOrderView';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryIsOpen } from '../model/deliveryStatus';
import { useDeliveryStore } from '../store/deliveryStore';

/** So long the page waits for order and run to tell of the same state. */
const SETTLING_MS = 2_000;

/**
 * What the page of an order offers its driver. Order and run come by themselves, one after the other: meanwhile the page
 * offers what it did before, and takes no press. When one of them is late, word of it may have got lost, and both are read
 * again.
 */
export function useDriverView(order: DeliveryOrder, reload: () => void) {
  const run = useDeliveryStore((state) => state.run);
  const [settled, setSettled] = useState({ order, run });
  const [isLate, setIsLate] = useState(false);
  const difference =
    deliveryIsOpen(order.status) && run?.version !== order.runVersion ? `${run?.version}:${order.runVersion}` : null;
  if (!difference) {
    if (isLate) setIsLate(false);
    if (settled.order !== order || settled.run !== run) setSettled({ order, run });
  }

  const readBoth = useEffectEvent(() => {
    setIsLate(true);
    reload();
  });
  useEffect(() => {
    if (difference) return laterInFront(SETTLING_MS, () => readBoth());
  }, [difference]);

  const isSettling = difference !== null && !isLate;
  const shown = isSettling ? settled : { order, run };
  return {
    view: deliveryOrderView(shown.order, shown.run, true),
    /** The order to which the view belongs. */
    shownOrder: shown.order,
    isSettling,
    run,
  };
}
