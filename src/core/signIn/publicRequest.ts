import type { AxiosRequestConfig } from 'axios';
import { apiClient } from '../api/apiClient';
import { isOutcomeUnknown } from '../api/apiErrors';
import { requestWithDeadline } from '../api/requestWithDeadline';
import { markActionConnectionFailure } from '../network/actionFailures';
import { createNetworkAction } from '../network/networkAction';

export const REQUEST_LIMIT_MS = 15_000;

interface PublicRequestOptions {
  signal?: AbortSignal;
  limitMs?: number;
  /** Stage of the access diagnostics. */
  stage?: string;
  request?: AxiosRequestConfig;
}

/** A call of somebody who is not signed in: without token, never repeated by itself, and no refusal signs anybody out. */
export const PUBLIC = { skipAuthToken: true, skipAuthSignOut: true, skipTransientReadRetry: true };

export function postPublic<Answer>(path: string, body: object, options: PublicRequestOptions = {}): Promise<Answer> {
  const { signal, limitMs = REQUEST_LIMIT_MS, stage, request } = options;
  return requestWithDeadline(
    async (ownSignal) => {
      const { data } = await apiClient.post<Answer>(path, body, {
        ...PUBLIC,
        timeout: limitMs,
        signal: ownSignal,
        ...request,
      });
      return data;
    },
    limitMs,
    signal,
    { diagnosticOperation: stage, skipNetworkNotice: request?.skipNetworkNotice },
  );
}

/** For a call that may be sent any number of times: after no answer the user is asked to try again, not to check first. */
export async function postRepeatable<Answer>(path: string, body: object, signal?: AbortSignal): Promise<Answer> {
  try {
    return await postPublic<Answer>(path, body, { signal });
  } catch (error) {
    markActionConnectionFailure(error);
    throw error;
  }
}

/**
 * For a code that is asked for: goes on when the user leaves the screen or the app meanwhile, since it may be out already
 * and for minutes they could not ask again.
 */
export async function postUninterrupted<Answer>(path: string, body: object): Promise<Answer> {
  const action = createNetworkAction(new AbortController().signal);
  try {
    return await postRepeatable<Answer>(path, body, action.signal);
  } finally {
    action.dispose();
  }
}

/** After no answer or trouble of the server, the same code may be sent once more: the first copy changes nothing. */
export async function postCodeCheck<Answer>(path: string, body: object, signal?: AbortSignal): Promise<Answer> {
  try {
    return await postRepeatable<Answer>(path, body, signal);
  } catch (error) {
    if (signal?.aborted || !isOutcomeUnknown(error)) throw error;
    return postRepeatable<Answer>(path, body, signal);
  }
}
