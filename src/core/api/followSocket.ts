import type { Socket } from 'socket.io-client';
import { getSocket, onSocketLifecycle } from './socket';

type Listeners = Record<string, (payload: unknown) => void>;

/**
 * Listens to events of the session's socket, also after the session gets another socket. Events are lost while the
 * socket is disconnected, so `onConnect` runs after each connection: read the data again there. Returns the function
 * that stops listening.
 */
export function followSocket(listeners: Listeners, onConnect?: () => void): () => void {
  let socket: Socket | null = null;
  const attachTo = (next: Socket | null) => {
    if (next === socket) return;
    for (const [event, listener] of Object.entries(listeners)) {
      socket?.off(event, listener);
      next?.on(event, listener);
    }
    socket = next;
  };

  attachTo(getSocket());
  const stopFollowing = onSocketLifecycle((kind) => {
    if (kind !== 'connect') return;
    attachTo(getSocket());
    onConnect?.();
  });
  return () => {
    stopFollowing();
    attachTo(null);
  };
}
