import { AxiosError, AxiosHeaders, CanceledError, type InternalAxiosRequestConfig } from 'axios';
import { apiClient } from './apiClient';

/** "lost": the connection breaks. "silent": no answer ever comes, so the request runs into its time limit. */
export type ScriptedAnswer =
  'lost' | 'silent' | { status?: number; data?: unknown; headers?: Record<string, string>; afterMs?: number };

type Script = ScriptedAnswer | ((request: ReceivedRequest) => ScriptedAnswer | Promise<ScriptedAnswer>);

export interface ReceivedRequest {
  /** As in the script: "GET /rides/open", without the query. */
  call: string;
  query: Record<string, unknown>;
  headers: Record<string, unknown>;
  body: unknown;
  /** `Date.now()` when it arrived. */
  at: number;
}

/**
 * For tests: stands in for the server behind `apiClient`. Several answers to one call are given in turn, and the last
 * one is repeated. A call that is not in the script is answered with 404.
 *
 *     const server = scriptServer({ 'GET /me': [{ status: 503 }, { data: { id: '1' } }] });
 */
export function scriptServer(script: Record<string, Script | Script[]>) {
  const requests: ReceivedRequest[] = [];
  const waiting = new Map(Object.entries(script).map(([call, answers]) => [call, [answers].flat()]));

  const nextAnswer = (request: ReceivedRequest): ScriptedAnswer | Promise<ScriptedAnswer> => {
    const answers = waiting.get(request.call) ?? [{ status: 404 }];
    const answer = answers.length > 1 ? (answers.shift() as Script) : answers[0];
    return typeof answer === 'function' ? answer(request) : answer;
  };

  apiClient.defaults.adapter = async (config) => {
    const request = receive(config);
    requests.push(request);
    const answer = await unlessInterrupted(config, nextAnswer(request));
    if (answer === 'silent') return unlessInterrupted(config, new Promise<never>(() => {}));
    if (answer === 'lost') throw new AxiosError('Network Error', AxiosError.ERR_NETWORK, config, {});
    if (answer.afterMs) await unlessInterrupted(config, pause(answer.afterMs));

    const { status = 200, data = {}, headers = {} } = answer;
    const response = { status, statusText: '', data, headers: new AxiosHeaders(headers), config, request: {} };
    if (status >= 200 && status < 300) return response;
    throw new AxiosError(`Status ${status}`, AxiosError.ERR_BAD_RESPONSE, config, {}, response);
  };

  return {
    requests,
    /** The calls received so far, in order. */
    calls: () => requests.map(({ call }) => call),
    /** Changes what a call answers from now on. */
    answer(call: string, ...answers: Script[]) {
      waiting.set(call, answers);
    },
  };
}

function receive(config: InternalAxiosRequestConfig): ReceivedRequest {
  const [path, search = ''] = (config.url ?? '').split('?');
  return {
    call: `${(config.method ?? 'get').toUpperCase()} ${path}`,
    query: { ...Object.fromEntries(new URLSearchParams(search)), ...config.params },
    headers: config.headers.toJSON(),
    body: typeof config.data === 'string' ? JSON.parse(config.data) : config.data,
    at: Date.now(),
  };
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Waits for the step. Fails if the caller aborts the request, or at its timeout. */
function unlessInterrupted<Value>(config: InternalAxiosRequestConfig, step: Value | Promise<Value>): Promise<Value> {
  return new Promise((resolve, reject) => {
    const cancel = () => reject(new CanceledError(undefined, config));
    if (config.signal?.aborted) cancel();
    config.signal?.addEventListener?.('abort', cancel);
    const expire = () => reject(new AxiosError('timeout', AxiosError.ECONNABORTED, config, {}));
    const timer = config.timeout ? setTimeout(expire, config.timeout) : undefined;
    const stopWaiting = () => clearTimeout(timer); // a timer left behind would keep Jest from ending
    Promise.resolve(step).then(resolve, reject).finally(stopWaiting);
  });
}
