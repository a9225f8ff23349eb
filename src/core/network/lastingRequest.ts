import { isCancel } from 'axios';
import { isApiConnectionError } from '../api/apiErrors';
import { captureApiAuthSession } from '../api/apiToken';
import { waitUntilAppActive } from '../popups/popupQueue';
import { cancellation, markActionConnectionFailure, wasNeverSent } from './actionFailures';
import { runNetworkAction } from './networkAction';

type Send<Value> = (signal: AbortSignal) => Promise<Value>;

/**
 * Sends a request that goes on when the user leaves the screen or the app. It waits for the connection for some
 * seconds. If another session begins, the request fails as a cancellation, even if the server has carried it out:
 * nothing may follow from it under the next account.
 */
export function lastingRequest<Value>(
  send: Send<Value>,
  isSameSession: () => boolean = captureApiAuthSession(),
): Promise<Value> {
  const { signal } = new AbortController();
  const requireSession = () => {
    if (!isSameSession()) throw cancellation();
  };
  return runNetworkAction(signal, async () => {
    requireSession();
    return send(signal);
  }).finally(requireSession);
}

/**
 * Call this before asking the server again after a failure: waits until the app is active, because a sleeping phone
 * gets no answers. Fails if the request was cancelled, or if another session has begun.
 */
export async function waitUntilAwake(failure: unknown): Promise<void> {
  if (isCancel(failure)) throw failure;
  const isSameSession = captureApiAuthSession();
  await waitUntilAppActive();
  if (!isSameSession()) throw cancellation();
}

/** `lastingRequest` for a photo. If no answer comes, it is sent once more: a second copy on the server does no harm. */
export async function lastingUpload<Value>(send: Send<Value>): Promise<Value> {
  const isSameSession = captureApiAuthSession();
  try {
    return await lastingRequest(send, isSameSession);
  } catch (error) {
    if (!isApiConnectionError(error) || wasNeverSent(error)) throw error;
    await waitUntilAwake(error);
  }
  return lastingRequest(send, isSameSession).catch((error) => {
    markActionConnectionFailure(error); // not as "unconfirmed": the user may simply send the photo again
    throw error;
  });
}
