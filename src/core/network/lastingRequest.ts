import { isApiConnectionError } from '../api/apiErrors';
import { captureApiAuthSession } from '../api/apiToken';
import { waitUntilAppActive } from '../popups/popupQueue';
import { cancellation, markActionConnectionFailure, wasNeverSent } from './actionFailures';
import { runNetworkAction } from './networkAction';

type Send<Value> = (signal: AbortSignal) => Promise<Value>;

/**
 * Waits a while for the connection. Nothing ends the request: the user may look at another app meanwhile. Only another
 * session does, before it is sent.
 */
export function lastingRequest<Value>(
  send: Send<Value>,
  isSameSession: () => boolean = captureApiAuthSession(),
): Promise<Value> {
  const { signal } = new AbortController();
  return runNetworkAction(signal, async () => {
    if (!isSameSession()) throw cancellation();
    return send(signal);
  });
}

/** The same for a photo. A phone that slept through the answer sends it again: one too many on the server does no harm. */
export async function lastingUpload<Value>(send: Send<Value>): Promise<Value> {
  const isSameSession = captureApiAuthSession();
  try {
    return await lastingRequest(send, isSameSession);
  } catch (error) {
    if (!isApiConnectionError(error) || wasNeverSent(error)) throw error;
  }
  await waitUntilAppActive();
  return lastingRequest(send, isSameSession).catch((error) => {
    markActionConnectionFailure(error); // for the same reason nobody has to look whether it has arrived
    throw error;
  });
}
