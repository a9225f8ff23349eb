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
  /** Gives the page another copy of the order. An older one is ignored. */
  setOrder(order: DeliveryOrder): void;
  refresh(): Promise<void>;
}

export type DeliveryCommands = ReturnType<typeof useDeliveryCommands>;

/** The running command. No other can start before it has ended. */
interface Running {
  /** Called with each newer copy of the order. It may show the outcome long before the answer comes. */
  onOrder?(order: DeliveryOrder): void;
}

interface Failure {
  text: string;
  /** Whether a later copy of the order shows that the command was carried out. The failure is then forgotten. */
  isDoneIn?(order: DeliveryOrder): boolean;
}

const SHORTEST_REASON = 3;

/**
 * Sends commands for the order, one at a time. A command belongs to the order as it was when its button was pressed. If
 * the order has changed since, for example while a dialog was open, nothing is sent.
 */
export function useDeliveryCommands({ order, isDriver, setOrder, refresh }: Options) {
  const begin = useFocusedRequestScope(order.id);
  const latest = useLatest(order);
  const running = useRef<Running>(null);
  const [send] = useState(createCommandSender);
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<Failure | null>(null);
  const [doneCount, setDoneCount] = useState(0);
  const [reason, setReason] = useState('');

  // biome-ignore lint/correctness/useExhaustiveDependencies: another `begin` is another visit of the page
  useEffect(() => {
    running.current = null;
    setBusy(false);
    setFailure(null);
  }, [begin]);

  useEffect(() => {
    running.current?.onOrder?.(order);
    setFailure((shown) => (shown?.isDoneIn?.(order) ? null : shown));
  }, [order]);

  const refreshRun = () => useDeliveryStore.getState().refresh('driver');

  const takeOrder = (answer: DeliveryOrder) => {
    setOrder(answer);
    useDeliveryStore.getState().acceptOrder(answer);
  };

  /** No other command can start before `task` has ended. */
  const runAlone = async (task: (own: Running) => Promise<boolean>): Promise<boolean> => {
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

  /** Returns whether the command was carried out, and the user is still on the page. */
  const start = async (wish: DeliveryWish): Promise<boolean> => {
    const isHere = begin();
    if (!isHere || running.current) return false;
    const isUnchanged = () => isSameState(latest.current, order);
    if (!isUnchanged()) {
      setFailure({ text: 'Đơn đã cập nhật. Kiểm tra lại.' });
      void refresh();
      return false;
    }
    const isWanted = () => isHere() && isUnchanged();
    if (needsReason(wish) && (wish.reason ?? '').trim().length < SHORTEST_REASON) {
      return runAlone(async () => {
        await showQueuedAlert('Kiểm tra lý do', 'Nhập lý do ở ô hỗ trợ.', { isCurrent: isWanted });
        return false;
      });
    }
    setBusy(true);
    setFailure(null);
    return runAlone(async (own) => {
      if (isDriver && wish.action === 'PICKUP') {
        // From the pickup on, the driver's position is also read in the background. This finds out whether that is
        // allowed.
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
      if (isDriver) void refreshRun(); // the run tells where to go next
      if (!isHere()) return false;
      setDoneCount((count) => count + 1);
      return true;
    }
    if (isDriver) void refreshRun();
    if (isHere() && !answer) void refresh();
    if (isHere()) setFailure({ text, isDoneIn });
    else if (text) void showQueuedAlert('', textAboutOrder(order.id, text), { isCurrent: isSameSession });
    return false;
  };

  return {
    busy,
    /** Why the last command failed. Empty if it did not. */
    error: failure?.text ?? '',
    /** Rises with each command that was carried out. */
    doneCount,
    /** What the user has typed for the support. */
    reason,
    setReason,
    /** Takes the order that a step with money has returned. */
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
