import { type AxiosAdapter, AxiosError, type AxiosRequestConfig, getAdapter } from 'axios';
import { askPlainly, type PlainAnswer } from '@/platform/plainRequest';
import { API_BASE_URL } from '../config/constants';
import { accessBuffer } from '../diagnostics/accessDiagnostics';
import { apiClient } from './apiClient';
import { CLIENT_HEADERS } from './clientHeaders';
import { successHook } from './errorHook';
import { requestHook } from './requestHook';
import type { TrackedRequest } from './requestTracking';
import { ATTEMPT_TIMEOUT_MS } from './transientRetry';

/**
 * Reads what the first screen waits for, and gives the body of the answer. A browser asks by its own means: to load the
 * client first would hold the screen up. A failure is the client's matter, as if it had sent the request itself.
 */
export async function readForFirstScreen(
  path: string,
  options: Pick<AxiosRequestConfig, 'timeout' | 'skipTransientReadRetry'> = {},
): Promise<unknown> {
  if (!askPlainly || accessBuffer().active()) return (await apiClient.get<unknown>(path, options)).data;

  const headers = new Headers({ Accept: 'application/json, text/plain, */*', ...CLIENT_HEADERS });
  const request = { ...options, method: 'get', url: path, headers } as unknown as TrackedRequest;
  await requestHook(request);
  const answer = await askPlainly(API_BASE_URL + path, headers, options.timeout ?? ATTEMPT_TIMEOUT_MS);
  if (isSuccess(answer)) return successHook({ ...answer, data: readBody(answer), config: request }).data;

  const tried = { ...request, headers: Object.fromEntries(headers), adapter: startingWith(answer, request) };
  return (await apiClient.request<unknown>(tried)).data;
}

const isSuccess = ({ status }: PlainAnswer) => status >= 200 && status < 300;

/** As the client reads one: what is no JSON stays a text. */
function readBody({ text }: PlainAnswer): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

/** Takes a failed answer for that of the first attempt. Any further one is sent. */
function startingWith(answer: PlainAnswer, { __sentAt, __networkRecoveryVersion }: TrackedRequest): AxiosAdapter {
  let isFirst = true;
  return async (request) => {
    if (!isFirst) return getAdapter(apiClient.defaults.adapter, request)(request);
    isFirst = false;
    Object.assign(request, { __sentAt, __networkRecoveryVersion });
    if (answer.isLate) throw new AxiosError('Timeout', AxiosError.ECONNABORTED, request);
    if (!answer.status) throw new AxiosError('Network Error', AxiosError.ERR_NETWORK, request);
    const response = { ...answer, data: answer.text, config: request };
    throw new AxiosError(`Status ${answer.status}`, AxiosError.ERR_BAD_RESPONSE, request, undefined, response);
  };
}
