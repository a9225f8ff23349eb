/*
 * Lists and files reports about the cash of one order. Both methods check for the test app before
 * they use the network, and pass the answers through the same strict reader. A report carries its
 * own key, by which it can be found again when the answer to the sending is lost.
 */
import { isOutcomeUnknown } from '@/core/api/apiErrors';
import { pathId } from '@/core/api/pathId';
import {
  type CodException,
  type CodExceptionInput,
  type CodExceptionPage,
  readCodException,
} from '../model/codExceptionRecords';
import { readPage } from '../model/strictReaders';
import { deliveryApi, deliveryPath } from './deliveryApi';
import { requireDeliveryTestApp } from './deliveryFailures';
import { sendWithKey } from './sendWithKey';

const requireTestApp = () => requireDeliveryTestApp('Báo cáo COD chỉ có trong bản Test.');

const reportsPath = (orderId: string, below = '') => deliveryPath(orderId, `/cod/exceptions${below}`);

/** Reports that the money or the parcel went another way than recorded. */
export const deliveryCodExceptionService = {
  async list(orderId: string, cursor?: string | null, signal?: AbortSignal): Promise<CodExceptionPage> {
    requireTestApp();
    const params = { cursor: cursor ?? undefined };
    return readPage(readCodException)((await deliveryApi.get(reportsPath(orderId), { params, signal })).data);
  },

  async report(orderId: string, report: CodExceptionInput): Promise<CodException> {
    requireTestApp();
    // The first function sends, the second looks the report up by the same key, and the last tells
    // which failures leave the outcome open. Both return a report read alike, so the caller need
    // not know which one answered.
    return sendWithKey(
      async () => readCodException((await deliveryApi.post(reportsPath(orderId), report)).data),
      async () => readCodException((await deliveryApi.get(reportsPath(orderId, `/by-key/${pathId(report.key)}`))).data),
      isOutcomeUnknown,
    );
  },
};
