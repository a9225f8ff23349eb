import { useEffect, useEffectEvent, useState } from 'react';
import { setForegroundTimeout } from '@/core/screen/setForegroundTimeout';
import { deliveryOrderView } from '../model/deliveryOrderView';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryIsOpen } from '../model/deliveryStatus';
import { useDeliveryStore } from '../store/deliveryStore';

/** If order and run do not match after this time, both are read again. The time doubles with each try. */
const SETTLING_MS = 2_000;

/**
 * What the page of an order offers its driver. After a change, order and run are read one after the other. Until they
 * match, the page shows the former step, which cannot be pressed; only the destination is that of the newer order. If
 * the two do not match after a while, an event may have been lost, and both are read again.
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
    if (!isSettled) return setForegroundTimeout(SETTLING_MS * 2 ** timesAsked, () => readBoth());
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
