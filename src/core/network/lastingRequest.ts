import { isApiConnectionError } from '../api/apiErrors';
import { waitUntilAppActive } from '../popups/popupQueue';
import { markActionConnectionFailure } from './actionFailures';
import { runNetworkAction } from './networkAction';

type Send<Value> = (signal: AbortSignal) => Promise<Value>;

/** Waits a while for the connection. Nothing ends the request: the user may look at another app meanwhile. */
export function lastingRequest<Value>(send: Send<Value>): Promise<Value> {
  const { signal } = new AbortController();
  return runNetworkAction(signal, () => send(signal));
}

/** The same for a photo. A phone that slept through the answer sends it again: one too many on the server does no harm. */
export async function lastingUpload<Value>(send: Send<Value>): Promise<Value> {
  try {
    return await lastingRequest(send);
  } catch (error) {
    if (!isApiConnectionError(error)) throw error;
  }
  await waitUntilAppActive();
  return lastingRequest(send).catch((error) => {
    markActionConnectionFailure(error); // for the same reason nobody has to look whether it has arrived
    throw error;
  });
}
