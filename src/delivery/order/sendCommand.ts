import { captureApiAuthSession } from '@/core/api/apiToken';
import { createRideIdempotencyKey } from '@/core/api/idempotencyKey';
import { lastingRequest } from '@/core/network/lastingRequest';
import { resolveWithin } from '@/platform/resolveWithin';
import { type DeliveryWish, deliveryCommand, isDeliveryCommandDone } from '../model/deliveryCommand';
import type { DeliveryOrder } from '../model/deliveryRecords';
import { deliveryCodService } from '../store/codService';
import { deliveryFailureText, isDeliveryResultUncertain } from '../store/deliveryFailures';
import { deliveryService } from '../store/deliveryService';

export interface CommandOutcome {
  /** The order as the server has it now; null when it could not be read. */
  order: DeliveryOrder | null;
  /** Null if the command was carried out. Empty if it was not, but there is nothing to tell the user. */
  failure: string | null;
}

const READ_BACK_MS = 10_000;

/**
 * Sends the commands of one page. The same command keeps its key until its outcome is certain, so that it is carried
 * out only once.
 */
export function createCommandSender() {
  let kept: { identity: string; key: string } | null = null;

  const keyFor = (identity: string) => {
    if (kept?.identity !== identity) kept = { identity, key: createRideIdempotencyKey() };
    return kept.key;
  };

  /**
   * Sends the command for the order as the user sees it. If that fails, the order is read to find out whether it was
   * carried out.
   */
  return async function send(shown: DeliveryOrder, wish: DeliveryWish, isDriver: boolean): Promise<CommandOutcome> {
    const { id } = shown;
    const command = deliveryCommand(shown, wish, isDriver);
    const { action, reason } = command;
    const isMoneyReport = action === 'REPORT_ISSUE' && shown.cod !== null;
    const key = keyFor(JSON.stringify(isMoneyReport ? { id, action, reason } : { id, ...command }));
    const forgetKey = () => {
      if (kept?.key === key) kept = null;
    };

    const isSameSession = captureApiAuthSession();
    const post = () =>
      isMoneyReport ? deliveryCodService.report(id, key, reason) : deliveryService.command(id, { ...command, key });
    // The failure is returned as a value: if it were thrown, `lastingRequest` would first wait for a better connection,
    // and the order would be read only then.
    const sent = await lastingRequest(() => post().then(done, failed)).catch(failed);
    if ('order' in sent) {
      forgetKey();
      return { order: sent.order, failure: null };
    }
    if (!isSameSession()) return { order: null, failure: '' };
    const order = await resolveWithin(deliveryService.read(id), READ_BACK_MS, null);
    if (order && isDeliveryCommandDone(wish, shown, order)) {
      forgetKey();
      return { order, failure: null };
    }
    if (action === 'REPORT_ISSUE' && order?.issueOpen && isDeliveryResultUncertain(sent.error) && isSameSession()) {
      // The issue may come from this request or from another one. Sending it again tells: if the server has carried out
      // this key already, it only answers.
      const answer = await resolveWithin(post(), READ_BACK_MS, null);
      if (answer) {
        forgetKey();
        return { order: answer, failure: null };
      }
    }
    const text = deliveryFailureText(sent.error, 'Thao tác chưa được xác nhận. Tải lại hoặc thử lại.');
    return { order, failure: text ?? '' };
  };
}

const done = (order: DeliveryOrder) => ({ order });
const failed = (error: unknown) => ({ error });
