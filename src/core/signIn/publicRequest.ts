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

/** For requests of users who are not signed in: without a token, without retries, and a refusal signs nobody out. */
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

/** For a request that may be repeated: if its answer is lost, the text says "try again", not "check the outcome first". */
export async function postRepeatable<Answer>(path: string, body: object, signal?: AbortSignal): Promise<Answer> {
  try {
    return await postPublic<Answer>(path, body, { signal });
  } catch (error) {
    markActionConnectionFailure(error);
    throw error;
  }
}

/**
 * For a request for a code. It goes on if the user leaves the screen or the app: the code may have been sent, and for
 * some minutes they could not request another one.
 */
export async function postUninterrupted<Answer>(path: string, body: object): Promise<Answer> {
  const action = createNetworkAction(new AbortController().signal);
  try {
    return await postRepeatable<Answer>(path, body, action.signal);
  } finally {
    action.dispose();
  }
}

/** Checks a code. If no answer or a server error comes, sends the same code once more, which does no harm. */
export async function postCodeCheck<Answer>(path: string, body: object, signal?: AbortSignal): Promise<Answer> {
  try {
    return await postRepeatable<Answer>(path, body, signal);
  } catch (error) {
    if (signal?.aborted || !isOutcomeUnknown(error)) throw error;
    return postRepeatable<Answer>(path, body, signal);
  }
}
