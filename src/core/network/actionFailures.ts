import { AxiosError, CanceledError, type InternalAxiosRequestConfig, isAxiosError, isCancel } from 'axios';

export const ACTION_CONNECTION_MESSAGE = 'Không kết nối được. Vui lòng kiểm tra mạng rồi thử lại.';
export const ACTION_TIMEOUT_MESSAGE = 'Yêu cầu đã hết thời gian chờ. Vui lòng thử lại.';
export const ACTION_UNCONFIRMED_MESSAGE =
  'Chưa xác nhận được kết quả. Vui lòng kiểm tra trạng thái trước khi thực hiện lại.';

const CONNECTION_CODES = new Set([
  'ERR_NETWORK',
  'ECONNABORTED',
  'ETIMEDOUT',
  'ECONNRESET',
  'ECONNREFUSED',
  'ENOTFOUND',
  'EAI_AGAIN',
  'ENETUNREACH',
  'EHOSTUNREACH',
]);

const writeMayHaveCommitted = new WeakMap<AxiosError, boolean>();
const signalsWithWrites = new WeakSet<AbortSignal>();

/** Whether a request ended without any answer of the server, and not because somebody cancelled it. */
export function isActionConnectionFailure(error: unknown): error is AxiosError {
  if (!isAxiosError(error) || error.response || isCancel(error)) return false;
  return error.code ? CONNECTION_CODES.has(error.code) : Boolean(error.request);
}

/** Marks a failure that the user's action reports, and notes whether its write may have reached the server. */
export function markActionConnectionFailure(error: unknown, mayHaveCommitted = false): void {
  if (isActionConnectionFailure(error)) writeMayHaveCommitted.set(error, mayHaveCommitted);
}

/** The text for a lost connection in the user's action. Null for other failures, and for unmarked ones unless `force`. */
export function actionConnectionMessage(error: unknown, force = false): string | null {
  if (!isActionConnectionFailure(error)) return null;
  const mayHaveCommitted = writeMayHaveCommitted.get(error);
  if (mayHaveCommitted === undefined && !force) return null;
  if (mayHaveCommitted) return ACTION_UNCONFIRMED_MESSAGE;
  const timedOut = error.code === 'ECONNABORTED' || error.code === 'ETIMEDOUT';
  return timedOut ? ACTION_TIMEOUT_MESSAGE : ACTION_CONNECTION_MESSAGE;
}

const neverSent = new WeakSet<object>();

/** Marks the failure of a request that was still waiting for the connection: it never left the phone. */
export function markNeverSent(error: unknown): void {
  neverSent.add(error as Error);
}

export const wasNeverSent = (error: unknown): boolean => neverSent.has(error as Error);

const alertDismissals = new WeakMap<AxiosError, AbortSignal>();

/** When `signal` aborts, the outcome of the failed request is known, so the alert of the failure closes. */
export function dismissAlertOn(error: unknown, signal: AbortSignal): void {
  if (isActionConnectionFailure(error)) alertDismissals.set(error, signal);
}

export const alertDismissalOf = (error: AxiosError): AbortSignal | undefined => alertDismissals.get(error);

export function markActionWriteSent(signal: AbortSignal): void {
  signalsWithWrites.add(signal);
}

export const actionWriteMayHaveCommitted = (signal: AbortSignal): boolean => signalsWithWrites.has(signal);

export const cancellation = (): Error => new CanceledError();

export const networkUnavailable = (request?: InternalAxiosRequestConfig): AxiosError =>
  new AxiosError('Network unavailable.', AxiosError.ERR_NETWORK, request);
