/*
 * Runs a request against a timer and settles the caller's promise by itself, so a request that
 * ignores its abort cannot hold the caller up. If the caller's signal belongs to a network action,
 * the action's wait comes first and the timer starts only afterwards. Then the result, the
 * caller's abort and the timer compete: the first one settles the promise, and all of them clear
 * the timer and the listener.
 */
import { AxiosError, AxiosHeaders, type InternalAxiosRequestConfig } from 'axios';
import { accessDiag } from '../diagnostics/accessDiagnostics';
import { actionWriteMayHaveCommitted, cancellation, markActionConnectionFailure } from '../network/actionFailures';
import { inheritNetworkAction, type NetworkAction, networkActionFor } from '../network/networkAction';
import { useNetworkNoticeStore } from '../network/networkNoticeStore';
import { getApiSessionRevision, sessionRevisionOf } from './apiToken';
import { notifyApiConnectionFailure } from './connectionNotice';

interface DeadlineOptions {
  /** Names the operation in the diagnostics. */
  diagnosticOperation?: string;
  skipNetworkNotice?: boolean;
}

/**
 * Runs requests under one time limit. `run` passes its signal on to them, which aborts them at the limit. Within a
 * network action, the limit is never earlier than the action's deadline, because they may wait for the connection.
 */
export async function requestWithDeadline<T>(
  run: (signal: AbortSignal) => Promise<T>,
  timeoutMs: number,
  signal?: AbortSignal,
  { diagnosticOperation, skipNetworkNotice = false }: DeadlineOptions = {},
): Promise<T> {
  // Read before any wait, so that a deadline error names the scope in which the request began,
  // even if the scope changes meanwhile.
  const begunInScope = useNetworkNoticeStore.getState().scopeVersion;
  if (signal?.aborted) throw cancellation();
  const action = networkActionFor(signal);
  if (action) await waitForAction(action, signal);
  // Checked again because the signal may abort during the wait, and a listener added later would
  // not hear of it.
  if (signal?.aborted) throw cancellation();

  const own = new AbortController();
  const leaveAction = inheritNetworkAction(signal, own.signal);
  // With `timeoutMs` 10000 and 24000.3 ms left to the action, the limit is 24001. Without an
  // action it stays 10000.
  const limitMs = Math.max(timeoutMs, Math.ceil(action?.remainingWaitMs() ?? 0));
  const note = (event: string, fields = {}) => {
    if (diagnosticOperation) accessDiag('AD03', event, { stage: diagnosticOperation, ...fields });
  };

  return new Promise<T>((resolve, reject) => {
    const end = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', cancel);
      leaveAction();
    };
    const fail = (error: unknown) => {
      end();
      reject(error);
      // Aborting makes `run` fail later, but the promise is already rejected, so the caller keeps
      // the first error.
      own.abort();
    };
    const cancel = () => {
      note('deadline_cancel');
      fail(cancellation());
    };
    const expire = () => {
      note('deadline_exceeded', { timeoutMs: limitMs });
      const error = deadlineExceeded(begunInScope);
      // Asked before `fail`, which leaves the action and aborts the signal.
      if (action) markActionConnectionFailure(error, actionWriteMayHaveCommitted(own.signal));
      else if (!skipNetworkNotice) notifyApiConnectionFailure(error);
      fail(error);
    };
    const timer = setTimeout(expire, limitMs);
    signal?.addEventListener('abort', cancel);

    Promise.resolve()
      .then(() => {
        // `run` starts one microtask later, so an abort right after the call still keeps it from
        // starting.
        if (own.signal.aborted) throw cancellation();
        return run(own.signal);
      })
      .then((value) => {
        end();
        resolve(value);
      }, fail);
  });
}

async function waitForAction(action: NetworkAction, signal: AbortSignal | undefined): Promise<void> {
  const revision = sessionRevisionOf(action);
  const sessionChanged = () => revision !== getApiSessionRevision();
  try {
    await action.beforeRequest(signal);
  } catch (error) {
    // A failure after a change of session counts as a cancellation, not as a lost connection.
    if (sessionChanged()) throw cancellation();
    markActionConnectionFailure(error);
    throw error;
  }
  if (sessionChanged()) throw cancellation();
}

const deadlineExceeded = (scopeVersion: number): AxiosError => {
  const request: InternalAxiosRequestConfig = { headers: new AxiosHeaders(), __networkScopeVersion: scopeVersion };
  return new AxiosError('Request deadline exceeded.', AxiosError.ECONNABORTED, request);
};
