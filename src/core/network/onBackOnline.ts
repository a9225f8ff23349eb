import { onConnected } from '@/platform/network';

/**
 * Calls `listener` when the phone is online again, to repeat failed requests. The socket's "connect" does not tell
 * this: a short outage loses requests, but leaves the socket open.
 */
export function onBackOnline(listener: () => void): () => void {
  let isFirst = true; // the first call only tells the present state
  return onConnected((connected) => {
    if (connected && !isFirst) listener();
    isFirst = false;
  });
}
