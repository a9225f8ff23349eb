import type { Socket } from 'socket.io-client';
import { getSocket, onSocketLifecycle } from './socket';

type Listeners = Record<string, (payload: unknown) => void>;

/**
 * Hears events of the session, also when it gets another socket. `onConnect` runs after each time without one: what
 * happened meanwhile is not told again. The answer ends both.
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
