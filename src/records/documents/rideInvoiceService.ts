import { fieldsOf } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { extractApiError, extractApiErrorCode, isOutcomeUnknown } from '@/core/api/apiErrors';
import { ridePath } from '@/rides/service/ridePath';
import { type InvoiceInput, normalizeInvoiceInput } from './invoiceInput';

/** The request for the invoice of a ride. There is at most one for each ride. */
export interface RideInvoiceRequest extends InvoiceInput {
  rideId: string;
  createdAt: string;
}

const OPTIONS = { skipNetworkNotice: true, skipTransientReadRetry: true };

export const rideInvoiceService = {
  /** The ride's request; null when there is none. */
  async read(rideId: string, signal: AbortSignal): Promise<RideInvoiceRequest | null> {
    const { data } = await apiClient.get<unknown>(invoicePath(rideId), { ...OPTIONS, signal });
    return fieldsOf(data).request === null ? null : requireRequest(data, rideId);
  },

  async submit(rideId: string, input: InvoiceInput, signal: AbortSignal): Promise<RideInvoiceRequest> {
    const body = normalizeInvoiceInput(input);
    const { data } = await apiClient.post<unknown>(invoicePath(rideId), body, { ...OPTIONS, signal });
    return requireRequest(data, rideId);
  },
};

const invoicePath = (rideId: string) => ridePath(rideId, '/invoice-request');

function requireRequest(answer: unknown, rideId: string): RideInvoiceRequest {
  const request = fieldsOf(fieldsOf(answer).request);
  const texts = [request.createdAt, request.taxCode, request.companyName, request.companyAddress, request.email];
  if (request.rideId !== rideId || !texts.every((text) => typeof text === 'string')) {
    // The server may have accepted it all the same.
    throw new Error('Chưa xác nhận được yêu cầu hóa đơn. Vui lòng thử lại.');
  }
  return request as unknown as RideInvoiceRequest;
}

type InvoiceOutcome =
  | { kind: 'accepted'; request: RideInvoiceRequest }
  | { kind: 'otherData'; request: RideInvoiceRequest } // the ride already has a request, for another company
  | { kind: 'taken' } // the ride already has a request, which could not be read
  | { kind: 'unclear' }
  | { kind: 'refused'; message: string };

/**
 * Requests the invoice, once. If the outcome is unknown, the request of the ride is read from the server.
 * `sendConfirmed` does not fit here, because that request may be an earlier one with other data.
 */
export async function requestInvoice(
  rideId: string,
  input: InvoiceInput,
  signal: AbortSignal,
): Promise<InvoiceOutcome> {
  try {
    return { kind: 'accepted', request: await rideInvoiceService.submit(rideId, input, signal) };
  } catch (error) {
    const isTaken = extractApiErrorCode(error) === 'INVOICE_ALREADY_REQUESTED';
    if (!isTaken && !isOutcomeUnknown(error)) {
      return { kind: 'refused', message: extractApiError(error, 'Chưa gửi được yêu cầu. Vui lòng thử lại.') };
    }
    const request = await rideInvoiceService.read(rideId, signal).catch(() => null);
    if (!request) return { kind: isTaken ? 'taken' : 'unclear' };
    return { kind: isSameInput(input, request) ? 'accepted' : 'otherData', request };
  }
}

function isSameInput(input: InvoiceInput, request: InvoiceInput): boolean {
  const sent = normalizeInvoiceInput(input);
  return (Object.keys(sent) as (keyof InvoiceInput)[]).every((field) => sent[field] === request[field]);
}
