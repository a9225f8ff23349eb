import { onConnected } from '@/platform/network';

/**
 * For what has failed meanwhile: a short outage loses requests, but leaves the socket open, which then tells of no
 * reconnection.
 */
export function onLineBack(listener: () => void): () => void {
  let isFirst = true; // the state as it is now
  return onConnected((connected) => {
    if (connected && !isFirst) listener();
    isFirst = false;
  });
}
