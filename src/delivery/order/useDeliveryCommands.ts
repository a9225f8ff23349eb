import { useEffect, useRef, useState } from 'react';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { prepareDriverBackgroundLocation } from '@/maps/permissionIntroduction/driverBackgroundLocation';
import { useLatest } from '@/platform/useLatest';
import { type DeliveryWish, isDeliveryCommandDone } from '../model/deliveryCommand';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { textAboutOrder } from '../store/deliveryFailures';
import { useDeliveryStore } from '../store/deliveryStore';
import { type CommandOutcome, createCommandSender } from './sendCommand';

interface Options {
  /** As the page shows it. */
  order: DeliveryOrder;
  isDriver: boolean;
  /** Offers the page a newer copy. */
  setOrder(order: DeliveryOrder): void;
  refresh(): Promise<void>;
}

export type DeliveryCommands = ReturnType<typeof useDeliveryCommands>;

/** What keeps others from starting. */
interface Running {
  /** A newer copy of the order has come, maybe long before the answer. */
  onOrder?(order: DeliveryOrder): void;
}

/** The user has read that a command was not confirmed. A later copy of the order may show that it was done. */
interface Doubt {
  isSettledBy(order: DeliveryOrder): boolean;
  settled: AbortController;
}

const SHORTEST_REASON = 3;

/**
 * Changes the order, one command at a time. A command is for the order on which its button was pressed: when that has
 * changed meanwhile, behind an open question for example, nothing is sent.
 */
export function useDeliveryCommands({ order, isDriver, setOrder, refresh }: Options) {
  const begin = useFocusedRequestScope(order.id);
  const latest = useLatest(order);
  const running = useRef<Running>(null);
  const [send] = useState(createCommandSender);
  const [busy, setBusy] = useState(false);
  const doubt = useRef<Doubt>(null);
  const [doneCount, setDoneCount] = useState(0);
  const [reason, setReason] = useState('');

  // biome-ignore lint/correctness/useExhaustiveDependencies: another `begin` is another visit of the page
  useEffect(() => {
    running.current = null;
    setBusy(false);
  }, [begin]);

  useEffect(() => {
    running.current?.onOrder?.(order);
    if (doubt.current?.isSettledBy(order)) doubt.current.settled.abort();
  }, [order]);

  const refreshRun = () => useDeliveryStore.getState().refresh('driver');

  const takeOrder = (answer: DeliveryOrder) => {
    setOrder(answer);
    useDeliveryStore.getState().acceptOrder(answer);
  };

  /** Nothing else starts until `task` has ended. */
  const alone = async (task: (own: Running) => Promise<boolean>): Promise<boolean> => {
    const own: Running = {};
    running.current = own;
    try {
      return await task(own);
    } finally {
      if (running.current === own) {
        running.current = null;
        setBusy(false);
      }
    }
  };

  /** True once the order is where the user wanted it. */
  const start = async (wish: DeliveryWish): Promise<boolean> => {
    const isHere = begin();
    if (!isHere || running.current) return false;
    const isUnchanged = () => isSameState(latest.current, order);
    if (!isUnchanged()) {
      void showQueuedAlert('', 'Đơn đã cập nhật. Kiểm tra lại.', { isCurrent: isHere });
      void refresh();
      return false;
    }
    const isWanted = () => isHere() && isUnchanged();
    if (needsReason(wish) && (wish.reason ?? '').trim().length < SHORTEST_REASON) {
      return alone(async () => {
        await showQueuedAlert('Kiểm tra lý do', 'Nhập lý do ở ô hỗ trợ.', { isCurrent: isWanted });
        return false;
      });
    }
    setBusy(true);
    return alone(async (own) => {
      if (isDriver && wish.action === 'PICKUP') {
        // From here on the way is followed in the background: whether that is allowed is read now, and kept.
        await prepareDriverBackgroundLocation(isWanted);
        if (!isWanted()) return false;
      }
      return carryOut(wish, isHere, own);
    });
  };

  const carryOut = async (wish: DeliveryWish, isHere: () => boolean, own: Running): Promise<boolean> => {
    const isSameSession = captureApiAuthSession();
    const isDoneIn = (newer: DeliveryOrder) => isDeliveryCommandDone(wish, order, newer);
    const seenDone = new Promise<CommandOutcome>((resolve) => {
      own.onOrder = (newer) => {
        if (isDoneIn(newer)) resolve({ order: newer, failure: null });
      };
    });
    const { order: answer, failure: text } = await Promise.race([send(order, wish, isDriver), seenDone]);
    if (!isSameSession()) return false;
    if (answer) takeOrder(answer);
    if (text === null) {
      setReason((typed) => (typed.trim() === wish.reason?.trim() ? '' : typed));
      if (isDriver) void refreshRun(); // it tells where to go next
      if (!isHere()) return false;
      setDoneCount((count) => count + 1);
      return true;
    }
    if (isDriver) void refreshRun();
    if (isHere() && !answer) void refresh();
    if (text) {
      const settled = new AbortController();
      doubt.current = { isSettledBy: isDoneIn, settled };
      void showQueuedAlert('', isHere() ? text : textAboutOrder(order.id, text), {
        isCurrent: () => isSameSession() && !settled.signal.aborted,
        dismissOn: settled.signal,
      });
    }
    return false;
  };

  return {
    busy,
    /** Rises with each command that was done. */
    doneCount,
    /** What the user has typed for the support. */
    reason,
    setReason,
    /** The server has answered a step with the order's money. */
    takeOrder(answer: DeliveryOrder) {
      takeOrder(answer);
      if (isDriver) void refreshRun();
    },
    run: (action: DeliveryWish['action'], cashCollected = false, given = reason, isUnpaidHandover = false) =>
      start({ action, cashCollected, reason: given, isUnpaidHandover }),
  };
}

const isSameState = (one: DeliveryOrder, other: DeliveryOrder): boolean =>
  one.id === other.id && one.version === other.version && one.runVersion === other.runVersion;

const needsReason = ({ action, isUnpaidHandover = false }: DeliveryWish): boolean =>
  action === 'REPORT_ISSUE' || action === 'CANCEL' || isUnpaidHandover;
