import { useEffect, useEffectEvent, useState } from 'react';
import { laterInFront } from '@/core/screen/laterInFront';
import { deliveryOrderView } from '../model/deliveryOrderView';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryIsOpen } from '../model/deliveryStatus';
import { useDeliveryStore } from '../store/deliveryStore';

/** So long the page waits for order and run to tell of the same state. Then it asks, and each time waits twice as long. */
const SETTLING_MS = 2_000;

/**
 * What the page of an order offers its driver. Order and run come by themselves, one after the other: meanwhile the page
 * offers what it did before, and takes no press. Only the place to go to is never one where the order has been. When one of
 * them is late, word of it may have got lost, and both are read until they agree.
 */
export function useDriverView(order: DeliveryOrder, reload: () => unknown) {
  const run = useDeliveryStore((state) => state.run);
  const [settled, setSettled] = useState({ order, run });
  const [timesAsked, setTimesAsked] = useState(0);
  const isSettled = !deliveryIsOpen(order.status) || (run?.version ?? null) === order.runVersion;
  if (isSettled) {
    if (timesAsked > 0) setTimesAsked(0);
    if (settled.order !== order || settled.run !== run) setSettled({ order, run });
  }

  const readBoth = useEffectEvent(() => {
    setTimesAsked(timesAsked + 1);
    reload();
  });
  useEffect(() => {
    if (!isSettled) return laterInFront(SETTLING_MS * 2 ** timesAsked, () => readBoth());
  }, [isSettled, timesAsked]);

  const isSettling = !isSettled && timesAsked === 0;
  const view = deliveryOrderView(order, run, true);
  return {
    view: isSettling ? { ...deliveryOrderView(settled.order, settled.run, true), stop: view.stop } : view,
    /** The order to which the next step belongs. */
    shownOrder: isSettling ? settled.order : order,
    isSettling,
    run,
  };
}
