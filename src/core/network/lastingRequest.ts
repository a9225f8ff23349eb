import { isCancel } from 'axios';
import { isApiConnectionError } from '../api/apiErrors';
import { captureApiAuthSession } from '../api/apiToken';
import { waitUntilAppActive } from '../popups/popupQueue';
import { cancellation, markActionConnectionFailure, wasNeverSent } from './actionFailures';
import { runNetworkAction } from './networkAction';

type Send<Value> = (signal: AbortSignal) => Promise<Value>;

/**
 * Waits a while for the connection. Nothing ends the request: the user may look at another app meanwhile. Only another
 * session does. What was sent before it is not taken back, but its outcome counts as a cancellation: nothing may follow from
 * it under the next account.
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

/** After this failure the server is asked again, once the phone is awake: before, it gets no answers. Not in another session. */
export async function waitUntilAwake(failure: unknown): Promise<void> {
  if (isCancel(failure)) throw failure;
  const isSameSession = captureApiAuthSession();
  await waitUntilAppActive();
  if (!isSameSession()) throw cancellation();
}

/** The same for a photo. A phone that slept through the answer sends it again: one too many on the server does no harm. */
export async function lastingUpload<Value>(send: Send<Value>): Promise<Value> {
  const isSameSession = captureApiAuthSession();
  try {
    return await lastingRequest(send, isSameSession);
  } catch (error) {
    if (!isApiConnectionError(error) || wasNeverSent(error)) throw error;
    await waitUntilAwake(error);
  }
  return lastingRequest(send, isSameSession).catch((error) => {
    markActionConnectionFailure(error); // for the same reason nobody has to look whether it has arrived
    throw error;
  });
}
