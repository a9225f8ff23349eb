/*
 * Talks to the server about cash on delivery: the driver's cash state, the cases, the steps with
 * money and their photos. A step is prepared first and then confirmed with the id of an uploaded
 * photo. Preparing can recover a lost answer by its key, while confirming reads the step back and
 * compares the amounts. Answers that are returned pass through strict readers, so a malformed one
 * fails here and not in a screen.
 */
import { isOutcomeUnknown } from '@/core/api/apiErrors';
import { pathId } from '@/core/api/pathId';
import { appendFile } from '@/platform/pictures';
import {
  type CodDriverState,
  type CodEvidence,
  type CodIntent,
  readCodDriverState,
  readCodEvidence,
  readCodIntent,
} from '../model/codRecords';
import type { CodCasePage, CodIntentRequest } from '../model/codRequests';
import { codCorrectionText } from '../model/codRules';
import { type DeliveryOrder, readDelivery } from '../model/deliveryRecords';
import { ifReadable, readPage, record } from '../model/strictReaders';
import { deliveryApi, deliveryPath } from './deliveryApi';
import { DeliveryRefusal, isDeliveryResultUncertain, requireDeliveryTestApp } from './deliveryFailures';
import { sendWithKey } from './sendWithKey';

const UPLOAD_LIMIT_MS = 60_000;

const requireTestApp = () => requireDeliveryTestApp('COD chỉ có trong bản Test.');

const intentPath = (orderId: string, intentId: string, below = '') =>
  deliveryPath(orderId, `/cod/intents/${pathId(intentId)}${below}`);

/**
 * The answer to a preparation must hold both parts. An intent without its order counts as
 * unreadable.
 */
const readPreparation = record({ intent: readCodIntent, order: readDelivery });

const readOrder = async (orderId: string) => readDelivery((await deliveryApi.get(deliveryPath(orderId))).data);

/**
 * Checks for the test app before posting, so the methods that post through here need no check of
 * their own.
 */
async function send(path: string, body: object): Promise<unknown> {
  requireTestApp();
  return (await deliveryApi.post(path, body)).data;
}

/** The money of cash-on-delivery orders, and the cash that a driver has for it. */
export const deliveryCodService = {
  async driverState(signal?: AbortSignal): Promise<CodDriverState> {
    requireTestApp();
    return readCodDriverState((await deliveryApi.get('/deliveries/driver/cod', { signal })).data);
  },

  async setDriverState(enabled: boolean, cashBudgetVnd: number): Promise<void> {
    requireTestApp();
    // The answer is not read, so a caller who needs the new state has to ask for it.
    await deliveryApi.patch('/deliveries/driver/cod', { enabled, cashBudgetVnd });
  },

  async cases(cursor?: string | null, signal?: AbortSignal): Promise<CodCasePage> {
    requireTestApp();
    const params = { cursor: cursor ?? undefined };
    return readPage(readDelivery)((await deliveryApi.get('/deliveries/cod/cases', { params, signal })).data);
  },

  /** Prepares a step with money, which the driver then confirms with a photo. */
  prepare(orderId: string, request: CodIntentRequest): Promise<{ intent: CodIntent; order: DeliveryOrder }> {
    // Sends the request, or finds the step by the request's key if the outcome is unknown. A retry
    // by the caller needs the same key to find the same step.
    return sendWithKey(
      async () => readPreparation(await send(deliveryPath(orderId, '/cod/intents'), request)),
      async () => {
        const path = deliveryPath(orderId, `/cod/intents/by-key/${pathId(request.key)}`);
        const intent = readCodIntent((await deliveryApi.get(path)).data);
        // The lookup gives the intent alone, so the order is read separately. It is read second,
        // so that it is no older than the intent.
        return { intent, order: await readOrder(orderId) };
      },
      isOutcomeUnknown,
    );
  },

  /** Records that the money has changed hands, with a photo as the proof. */
  async confirm(orderId: string, intentId: string, evidenceId: string): Promise<DeliveryOrder> {
    try {
      return readDelivery(await send(intentPath(orderId, intentId, '/confirm'), { evidenceId }));
    } catch (failure) {
      // A clear refusal goes straight to the caller. This test is wider than the one in `prepare`:
      // a 408 counts as uncertain here, but not there.
      if (!isDeliveryResultUncertain(failure)) throw failure;
      // A failed lookup counts as no answer, so that the caller gets the failure of the
      // confirmation and not that of the lookup.
      const answer = await deliveryApi.get(intentPath(orderId, intentId)).catch(() => null);
      const intent = ifReadable(readCodIntent)(answer?.data);
      // Compares with null, because 0 is a recorded amount. Another step, or one without a
      // recorded amount, proves nothing, and the outcome stays uncertain.
      if (intent?.id !== intentId || intent.recordedAmountVnd === null) throw failure;

      const { recordedAmountVnd, amountVnd, state } = intent;
      // The amount is compared before the state. With 500,000 planned and 450,000 recorded, the
      // driver gets both numbers, even if the state is CONFIRMED.
      if (recordedAmountVnd !== amountVnd) {
        // a step with another amount must never count as done
        throw new DeliveryRefusal(codCorrectionText(recordedAmountVnd, amountVnd));
      }
      // The right amount is not enough: until the step is confirmed, the first failure stands.
      if (state !== 'CONFIRMED') throw failure;
      return readOrder(orderId);
    }
  },

  /** Cancels a step. Only allowed if no money has changed hands. */
  async cancelIntent(orderId: string, intentId: string, reason: string): Promise<DeliveryOrder> {
    // The statement that no money was exchanged is sent with each call, so the caller must have
    // made sure of it.
    return readDelivery(await send(intentPath(orderId, intentId, '/cancel'), { moneyNotExchanged: true, reason }));
  },

  /** Asks an operator to look into the money of an order. */
  report: async (orderId: string, key: string, reason: string): Promise<DeliveryOrder> =>
    readDelivery(await send(deliveryPath(orderId, '/cod/issues'), { key, reason })),

  /** Uploads a photo. It must be a JPEG file on the phone. */
  async uploadEvidence(
    orderId: string,
    kind: CodEvidence['kind'],
    uri: string,
    signal?: AbortSignal,
  ): Promise<CodEvidence> {
    // This post needs its own options and bypasses `send`, so the check is made here.
    requireTestApp();
    const form = new FormData();
    form.append('kind', kind);
    // The file must be in the form before the post starts, hence the await.
    await appendFile(form, 'file', { uri, name: 'delivery-evidence.jpg', type: 'image/jpeg' });
    const headers = { 'Content-Type': 'multipart/form-data' };
    // A photo gets a limit of its own, 60 seconds, and the signal lets the caller stop the upload.
    const options = { headers, timeout: UPLOAD_LIMIT_MS, signal };
    return readCodEvidence((await deliveryApi.post(deliveryPath(orderId, '/cod/evidence'), form, options)).data);
  },
};
