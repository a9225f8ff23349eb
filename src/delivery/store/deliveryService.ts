import { answerStatus } from '@/core/api/apiErrors';
import { pathId } from '@/core/api/pathId';
import { sendConfirmed } from '@/core/api/sendConfirmed';
import { invalidateDriverTodayEarnings } from '@/rides/service/todayEarnings';
import {
  type DeliveryCapabilities,
  type DeliveryDriverState,
  type DeliveryOrder,
  type DeliveryQuote,
  type DeliveryRun,
  readDelivery,
  readDeliveryCapabilities,
  readDeliveryDriverState,
  readDeliveryQuote,
  readDeliveryRun,
} from '../model/deliveryRecords';
import type {
  DeliveryCommand,
  DeliveryCreateRequest,
  DeliveryEstimateRequest,
  DeliveryHistoryPage,
} from '../model/deliveryRequests';
import { readOptional, readPage } from '../model/strictReaders';
import { deliveryApi, deliveryPath } from './deliveryApi';
import { requireDeliveryTestApp } from './deliveryFailures';
import { sendWithKey } from './sendWithKey';

const requireTestApp = () => requireDeliveryTestApp('Giao hàng chỉ có trong bản Test.');

async function read(path: string, signal?: AbortSignal): Promise<unknown> {
  requireTestApp();
  return (await deliveryApi.get(path, { signal })).data;
}

async function send(path: string, body?: unknown, headers?: Record<string, string>): Promise<unknown> {
  requireTestApp();
  return (await deliveryApi.post(path, body, { headers })).data;
}

const offerPath = (offerId: string, answer: 'accept' | 'skip') => `/deliveries/offers/${pathId(offerId)}/${answer}`;

/** Parcels: their bookings, offers, runs and steps. Their money: `codService.ts`. */
export const deliveryService = {
  capabilities: async (signal?: AbortSignal): Promise<DeliveryCapabilities> =>
    readDeliveryCapabilities(await read('/deliveries/capabilities', signal)),

  /** The rider's parcel under way. */
  open: async (signal?: AbortSignal): Promise<DeliveryOrder | null> =>
    readOptional(readDelivery, await read('/deliveries/open', signal)),

  read: async (orderId: string, signal?: AbortSignal): Promise<DeliveryOrder> =>
    readDelivery(await read(deliveryPath(orderId), signal)),

  async history(cursor?: string | null, signal?: AbortSignal): Promise<DeliveryHistoryPage> {
    const query = cursor ? `?cursor=${encodeURIComponent(cursor)}` : '';
    return readPage(readDelivery)(await read(`/deliveries/history${query}`, signal));
  },

  driverState: async (signal?: AbortSignal): Promise<DeliveryDriverState> =>
    readDeliveryDriverState(await read('/deliveries/driver/state', signal)),

  driverRun: async (signal?: AbortSignal): Promise<DeliveryRun | null> =>
    readOptional(readDeliveryRun, await read('/deliveries/driver/run', signal)),

  /** The driver's own switch for parcels. */
  async enabled(enabled: boolean): Promise<void> {
    requireTestApp();
    await deliveryApi.patch('/deliveries/driver/state', { enabled });
  },

  async estimate(request: DeliveryEstimateRequest, signal?: AbortSignal): Promise<DeliveryQuote> {
    requireTestApp();
    const options = { signal, retryTransientRead: true };
    return readDeliveryQuote((await deliveryApi.post('/deliveries/estimate', request, options)).data);
  },

  /** Books a parcel. The server creates one order for one key, however often the request is sent. */
  create(request: DeliveryCreateRequest, key: string): Promise<DeliveryOrder> {
    return sendWithKey(
      async () => readDelivery(await send('/deliveries', request, { 'Idempotency-Key': key })),
      () => deliveryService.createResult(key),
    );
  },

  /** The order that the booking with this key has created. Null if the server has none. */
  async createResult(key: string, signal?: AbortSignal): Promise<DeliveryOrder | null> {
    const headers = { 'Idempotency-Key': key };
    try {
      const { data } = await deliveryApi.get('/deliveries/create-result', { headers, signal });
      return data ? readDelivery(data) : null;
    } catch (failure) {
      if (answerStatus(failure) === 404) return null;
      throw failure;
    }
  },

  /**
   * Accepts an offered parcel. If the outcome is unknown, or if the server reports a conflict, the order is read to see
   * whose it is. `isCurrent`: whether the driver still waits for the answer.
   */
  accept(offerId: string, orderId: string, driverId: string, isCurrent: () => boolean): Promise<DeliveryOrder> {
    return sendConfirmed(async () => readDelivery(await send(offerPath(offerId, 'accept'))), {
      async lookUp() {
        const order = await deliveryService.read(orderId);
        return order.id === orderId && order.driverId === driverId ? order : null;
      },
      unconfirmedText: 'Chưa xác nhận được kết quả nhận đơn. Tải lại chuyến giao để kiểm tra.',
      mayBeDone: (refusal) => answerStatus(refusal) === 409,
      isCurrent,
    });
  },

  async skip(offerId: string): Promise<void> {
    await send(offerPath(offerId, 'skip'));
  },

  /** One step with an order. After an unclear outcome, read the order: it tells whether the step was done. */
  async command(orderId: string, command: DeliveryCommand): Promise<DeliveryOrder> {
    try {
      return readDelivery(await send(deliveryPath(orderId, '/commands'), command));
    } finally {
      invalidateDriverTodayEarnings(); // even without an answer, the step may have earned money
    }
  },
};
