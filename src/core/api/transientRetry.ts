import { type AxiosError, type AxiosRequestConfig, CanceledError, isAxiosError, isCancel } from 'axios';
import { isActionConnectionFailure } from '../network/actionFailures';
import type { TrackedRequest } from './requestTracking';
import { withJitter } from './withJitter';

const RETRY_DELAYS_MS = [400, 1_000, 2_200, 5_000, 8_000];
const RETRY_BUDGET_MS = 30_000; // from the first attempt to the end of the last one
const TRANSIENT_STATUSES = [408, 502, 503, 504];
export const ATTEMPT_TIMEOUT_MS = 15_000;

const changesNothing = ({ method, retryTransientRead }: AxiosRequestConfig) =>
  /^(?:get|head)$/i.test(method ?? 'get') || retryTransientRead === true;

/** Whether a request may be sent again without harm. */
export const isReadRequest = (request: AxiosRequestConfig): boolean =>
  changesNothing(request) || request.resumeReadOnReconnect === true;

/** Whether to repeat a failed request after a pause: the failure often passes by itself, and repeating does no harm. */
export function isRetryableTransientRead(error: unknown): error is AxiosError & { config: TrackedRequest } {
  if (!isAxiosError(error) || !error.config || isCancel(error)) return false;
  const request = error.config;
  if (!changesNothing(request) || request.skipTransientReadRetry || request.__networkRecoveryRetried) return false;
  if (request.signal?.aborted) return false;
  if (isActionConnectionFailure(error)) return !request.__networkActionManaged; // its network action repeats it
  return TRANSIENT_STATUSES.includes(error.response?.status ?? 0);
}

/** Waits until a read may be repeated. Returns false if its attempts or its time are used up. */
export async function waitBeforeTransientRetry(request: TrackedRequest): Promise<boolean> {
  const retries = request.__transientRetryCount ?? 0;
  if (retries >= RETRY_DELAYS_MS.length) return false;
  const delayMs = withJitter(RETRY_DELAYS_MS[retries]);
  const elapsedMs = performance.now() - (request.__transientRetryStartedAt ?? performance.now());
  if (elapsedMs + delayMs >= RETRY_BUDGET_MS) return false;
  request.__transientRetryCount = retries + 1;
  request.timeout = Math.min(request.timeout || ATTEMPT_TIMEOUT_MS, Math.floor(RETRY_BUDGET_MS - elapsedMs - delayMs));
  await wait(delayMs, request);
  return true;
}

/** One function for each read that waits for its next attempt: it ends the wait. */
const waiting = new Set<() => void>();

/** For a press on "reload": reads that wait for their next attempt are sent at once. */
export function retryReadsNow(): void {
  for (const goOn of [...waiting]) goOn();
}

function wait(delayMs: number, request: TrackedRequest): Promise<void> {
  const signal = request.signal as AbortSignal | undefined;
  return new Promise((resolve, reject) => {
    const end = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', cancel);
      waiting.delete(goOn);
    };
    const cancel = () => {
      end();
      reject(new CanceledError(undefined, request));
    };
    const goOn = () => {
      end();
      resolve();
    };
    const timer = setTimeout(goOn, delayMs);
    signal?.addEventListener('abort', cancel);
    waiting.add(goOn);
  });
}
