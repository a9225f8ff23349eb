import { CanceledError } from 'axios';
import { accessRequestReady, beginAccessRequest, endAccessRequest } from '../diagnostics/accessRequests';
import { markActionConnectionFailure, markActionWriteSent } from '../network/actionFailures';
import { type NetworkAction, networkActionFor } from '../network/networkAction';
import { useNetworkNoticeStore } from '../network/networkNoticeStore';
import { bindNetworkRequest } from '../network/requestBinding';
import { getApiAuthToken, getApiSessionRevision, sessionRevisionOf } from './apiToken';
import type { TrackedRequest } from './requestTracking';
import { isReadRequest } from './transientRetry';

/** Prepares every attempt of a request, the retries included. */
export async function requestHook(request: TrackedRequest): Promise<TrackedRequest> {
  beginAccessRequest(request);
  const action = networkActionFor(request.signal as AbortSignal | undefined);
  if (action) {
    request.__authSessionRevision ??= sessionRevisionOf(action);
    requireSameSession(request);
  }

  const notices = useNetworkNoticeStore.getState();
  request.__transientRetryStartedAt ??= performance.now();
  request.__networkScopeVersion ??= notices.scopeVersion;
  request.__networkRecoveryVersion = notices.recoveryVersion;

  if (isWrite(request)) request.url = request.url?.replace(COLLECTION_WITHOUT_SLASH, '$1/');
  if (!request.skipAuthToken) await authorize(request);
  request.__authSessionRevision ??= getApiSessionRevision();
  accessRequestReady(request);

  if (action) await joinAction(request, action);
  request.__sentAt = performance.now();
  return request;
}

// The server redirects these collections without their slash, and a redirected write loses its body.
const COLLECTION_WITHOUT_SLASH = /^(\/(?:rider|driver)-applications)(?=\?|$)/;
const isWrite = (request: TrackedRequest) => ['post', 'put', 'patch'].includes(request.method ?? '');

async function authorize(request: TrackedRequest): Promise<void> {
  let token: string | null;
  try {
    token = await getApiAuthToken();
  } catch (error) {
    endAccessRequest(request, { stage: 'auth_storage' });
    throw error;
  }
  if (token && !request.headers.has('Authorization')) request.headers.set('Authorization', `Bearer ${token}`);
}

/** Waits for the connection, at most until the action's deadline, and binds the attempt to the action. */
async function joinAction(request: TrackedRequest, action: NetworkAction): Promise<void> {
  request.__networkActionManaged = true;
  const signal = request.signal as AbortSignal;
  try {
    await action.beforeRequest(signal);
  } catch (error) {
    requireSameSession(request);
    markActionConnectionFailure(error);
    throw Object.assign(error as Error, { config: request });
  }
  requireSameSession(request);

  const isRead = isReadRequest(request);
  const binding = bindNetworkRequest(signal, isRead || hasIdempotencyKey(request));
  if (!binding) return;
  if (!isRead && !binding.signal.aborted) markActionWriteSent(signal);
  request.__networkActionRequest = binding;
  request.signal = binding.signal;
}

const hasIdempotencyKey = ({ headers }: TrackedRequest) => Boolean(String(headers.get('Idempotency-Key') ?? '').trim());

/** Fails as a cancellation, which shows no message, if another session has begun since the request. */
export function requireSameSession(request: TrackedRequest): void {
  if (request.skipAuthToken || request.__authSessionRevision === getApiSessionRevision()) return;
  throw new CanceledError(undefined, request);
}
