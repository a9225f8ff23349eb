import type { Socket } from 'socket.io-client';
import { appState } from '@/platform/appState';
import { logWarning } from '@/platform/log';

export type SocketLifecycle = 'connect' | 'reconnect' | 'disconnect' | 'connect_error' | 'driverAvailabilityChanged';
type SocketLifecycleListener = (kind: SocketLifecycle, detail?: string | number) => void;
type Handler = () => void;

const CONNECT_AGAIN_AFTER_MS = 2_000;

let current: { socket: Socket; token: string } | null = null;
let sessionReplacedHandler: Handler | null = null;
let accountLockedHandler: Handler | null = null;
const lifecycleListeners = new Set<SocketLifecycleListener>();

/** For `connectSocket`: the socket of this token, if it is connected. */
export const connectedSocket = (token: string): Socket | null =>
  current?.socket.connected && current.token === token ? current.socket : null;

/** For `connectSocket`: this socket is the session's from now on. */
export function holdSocket(socket: Socket, token: string): void {
  current = { socket, token };
  const isCurrent = () => current?.token === token;

  socket.on('connect', () => announce('connect'));
  socket.io.on('reconnect', (attempt) => announce('reconnect', attempt));
  socket.on('disconnect', (reason) => {
    if (reason === 'io server disconnect') connectAgainLater(socket);
    announce('disconnect', reason);
  });
  socket.on('driver:availabilityChanged', () => {
    if (isCurrent()) announce('driverAvailabilityChanged');
  });
  socket.on('connect_error', ({ message }) => {
    if (!isCurrent()) return;
    if (message === 'SESSION_REPLACED') sessionReplacedHandler?.();
    else if (message === 'ACCOUNT_LOCKED') accountLockedHandler?.();
    else if (!socket.active) connectAgainLater(socket);
    announce('connect_error', message);
  });
}

export function disconnectSocket(): void {
  const closing = current?.socket;
  current = null;
  closing?.disconnect();
}

/** Connects the session's socket at once if it is not connected, without waiting for its next try. */
export function forceReconnect(): void {
  if (current && !current.socket.connected) current.socket.disconnect().connect();
}

/** Socket.IO reconnects by itself after a lost connection, but not if the server has refused or closed the connection. */
function connectAgainLater(socket: Socket): void {
  setTimeout(() => {
    const isLeftClosed = socket === getSocket() && !socket.active;
    if (isLeftClosed && appState() === 'active') socket.connect(); // on return from the background, `forceReconnect` does it
  }, CONNECT_AGAIN_AFTER_MS);
}

export const getSocket = (): Socket | null => current?.socket ?? null;

export function onSocketLifecycle(listener: SocketLifecycleListener): () => void {
  lifecycleListeners.add(listener);
  return () => {
    lifecycleListeners.delete(listener);
  };
}

export function setSocketSessionReplacedHandler(handler: Handler | null): void {
  sessionReplacedHandler = handler;
}

export function setSocketAccountLockedHandler(handler: Handler | null): void {
  accountLockedHandler = handler;
}

function announce(kind: SocketLifecycle, detail?: string | number): void {
  for (const listener of [...lifecycleListeners]) {
    try {
      listener(kind, detail);
    } catch (error) {
      logWarning('socket', 'lifecycle listener error', error, { kind });
    }
  }
}
