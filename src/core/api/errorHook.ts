import { type AxiosResponse, isAxiosError, isCancel } from 'axios';
import { accessError, accessResponse } from '../diagnostics/accessClassifiers';
import { endAccessRequest } from '../diagnostics/accessRequests';
import { isActionConnectionFailure, markActionConnectionFailure, networkUnavailable } from '../network/actionFailures';
import { recordActionConnectionResponse } from '../network/connectionMonitor';
import { useNetworkNoticeStore } from '../network/networkNoticeStore';
import type { NetworkRequestBinding } from '../network/requestBinding';
import { notifyApiConnectionFailure } from './connectionNotice';
import { requireSameSession } from './requestHook';
import type { TrackedRequest } from './requestTracking';
import { compareServerClock } from './serverClock';
import {
  ATTEMPT_TIMEOUT_MS,
  isReadRequest,
  isRetryableTransientRead,
  waitBeforeTransientRetry,
} from './transientRetry';
import { reportRefusedSession } from './unauthorized';

type Send = (request: TrackedRequest) => Promise<AxiosResponse>;

export function successHook(response: AxiosResponse): AxiosResponse {
  compareServerClock(response);
  releaseBinding(response.config);
  recordActionConnectionResponse();
  endAccessRequest(response.config, answerFields(response));
  useNetworkNoticeStore.getState().recover();
  dropForFormerSession(response.config);
  return response;
}

/** Handles a failed attempt: sends the request again, or reports the failure and passes it on to the caller. */
export function errorHook(send: Send) {
  return async (raised: unknown): Promise<AxiosResponse> => {
    let error = raised;
    const request = isAxiosError(raised) ? raised.config : undefined;
    const binding = request?.__networkActionRequest;
    if (request && binding) {
      if (releaseBinding(request)) error = networkUnavailable(request);
      let resumes = false;
      try {
        resumes = await mayResume(request, binding, error);
      } catch (cancelled) {
        error = cancelled;
      }
      if (resumes) return resume(request, binding, send);
    }

    const response = isAxiosError(error) ? error.response : undefined;
    if (response) {
      compareServerClock(response);
      recordActionConnectionResponse();
    }
    endAccessRequest(request, { ...accessError(error), ...(response && answerFields(response)) });
    noteConnection(error);

    if (isRetryableTransientRead(error) && (await waitBeforeTransientRetry(error.config))) return send(error.config);
    notifyApiConnectionFailure(error);
    reportRefusedSession(error);
    if (request) dropForFormerSession(request);
    throw error;
  };
}

/** Drops the answer to a press if another session has begun since: the press then ends without a message. */
function dropForFormerSession(request: TrackedRequest): void {
  if (request.__networkActionManaged) requireSameSession(request);
}

/** Detaches the attempt from its network action. Returns whether the action had given the attempt up. */
function releaseBinding(request: TrackedRequest): boolean {
  const binding = request.__networkActionRequest;
  if (!binding) return false;
  const expired = binding.expired();
  binding.dispose();
  request.__networkActionRequest = undefined;
  request.signal = binding.parentSignal;
  return expired;
}

/** After a lost connection: waits for the reconnection. Returns whether the request is then sent once more. */
async function mayResume(request: TrackedRequest, binding: NetworkRequestBinding, error: unknown): Promise<boolean> {
  if (!isActionConnectionFailure(error)) return false;
  const isRead = isReadRequest(request);
  markActionConnectionFailure(error, !isRead);
  if (request.skipReconnectionWait) return false;
  const cameBack = await binding.action.afterFailure(error, binding.recovery, binding.parentSignal);
  requireSameSession(request);
  if (!cameBack || !isRead || request.__networkRecoveryRetried || binding.action.remainingWaitMs() === 0) return false;
  return request.resumeReadOnReconnect === true || !request.skipTransientReadRetry;
}

function resume(request: TrackedRequest, { action }: NetworkRequestBinding, send: Send): Promise<AxiosResponse> {
  request.__networkRecoveryRetried = true;
  request.timeout = Math.min(request.timeout || ATTEMPT_TIMEOUT_MS, Math.ceil(action.remainingWaitMs()));
  endAccessRequest(request, { stage: 'transport' });
  return send(request);
}

function noteConnection(error: unknown): void {
  if (!isAxiosError(error) || isCancel(error) || error.config?.signal?.aborted) return;
  const notices = useNetworkNoticeStore.getState();
  if (error.response) notices.recover();
  else if (isActionConnectionFailure(error) && error.config?.__networkScopeVersion === notices.scopeVersion) {
    notices.markFailure(error.config.__networkRecoveryVersion);
  }
}

const answerFields = ({ status, data, headers }: AxiosResponse) => ({
  ...accessResponse(data, headers['content-type']),
  status,
  serverRequestId: headers['x-auth-diag-id'],
});
