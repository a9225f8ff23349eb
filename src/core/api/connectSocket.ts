// Separate from `socket.ts`, so that the client library is loaded with the first session, not when the app starts.
import { io, type Socket } from 'socket.io-client';
import { isDeliveryTestApp, isSimulatorRuntime } from '../config/appVariant';
import { API_BASE_URL, DELIVERY_CLIENT_VERSION, RIDE_QUALITY_CLIENT_VERSION } from '../config/constants';
import { connectedSocket, disconnectSocket, holdSocket } from './socket';

/** The session's socket. A new token gets a new socket, so listeners must be attached again at each "connect". */
export function connectSocket(token: string): Socket {
  const connected = connectedSocket(token);
  if (connected) return connected;
  disconnectSocket();

  const socket = io(API_BASE_URL, {
    forceNew: true,
    transports: ['websocket'],
    reconnection: true,
    reconnectionAttempts: Number.POSITIVE_INFINITY,
    reconnectionDelay: 500,
    reconnectionDelayMax: 5_000,
    auth: {
      token,
      simulator: isSimulatorRuntime(),
      rideQualityVersion: RIDE_QUALITY_CLIENT_VERSION,
      ...(isDeliveryTestApp() && { deliveryVersion: DELIVERY_CLIENT_VERSION }),
    },
  });
  holdSocket(socket, token);
  return socket;
}
