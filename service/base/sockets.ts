// The realtime channel: server to client only, one connection per signed-in app.
import { AsyncLocalStorage } from 'node:async_hooks';
import type { Server as HttpServer, ServerResponse } from 'node:http';
import { Server, type Socket } from 'socket.io';
import { z } from 'zod';
import type { Role } from './fields.ts';
import { keep } from './state.ts';
import { troubleForEvent } from './trouble.ts';

interface Receiver {
  id: string;
  role: Role;
  phone: string;
}

/** A handshake is answered with its session, or with the text of its refusal. */
type Admission = { token: string; account: Receiver } | { refusal: string };

interface Connection {
  socket: Socket;
  token: string;
  accountId: string;
  takesDeliveries: boolean;
  isSimulator: boolean;
  heldBack: (() => void)[]; // a late event and all that came after it, in order
}

const handshake = z.strictObject({
  token: z.string(),
  simulator: z.boolean(),
  rideQualityVersion: z.literal(1),
  deliveryVersion: z.literal(4).optional(),
});

/** The request that is being handled, and the account that sent it. */
const answering = new AsyncLocalStorage<{ accountId?: string; response: ServerResponse }>();

const state = keep('sockets', () => ({ open: true }));
const connections = new Set<Connection>();
const lossListeners: ((accountId: string) => void)[] = [];

export function openSockets(server: HttpServer, admit: (token: string) => Admission) {
  const io = new Server(server, {
    transports: ['websocket'],
    serveClient: false,
    // To a client that is refused here, this looks like a lost connection: it tries again by itself.
    allowRequest: (_request, answer) => answer(null, state.open),
  });

  io.use((socket, next) => {
    const auth = handshake.safeParse(socket.handshake.auth);
    if (!auth.success) {
      console.warn(`Faulty request: socket handshake\n${z.prettifyError(auth.error)}`);
      return next(new Error('BAD_HANDSHAKE'));
    }
    const admission = admit(auth.data.token);
    if ('refusal' in admission) return next(new Error(admission.refusal));
    socket.data = {
      socket,
      token: auth.data.token,
      accountId: admission.account.id,
      takesDeliveries: auth.data.deliveryVersion === 4,
      isSimulator: auth.data.simulator,
      heldBack: [],
    } satisfies Connection;
    next();
  });

  io.on('connection', (socket) => {
    const connection: Connection = socket.data;
    connections.add(connection);
    socket.on('disconnect', () => {
      connections.delete(connection);
      for (const listener of lossListeners) listener(connection.accountId);
    });
  });
  return io;
}

/**
 * Handles a request. Its sender gets the events of it after the answer: before the answer, the app would take the
 * change for somebody else's. Events of parcels are sent at once, so mostly before the answer: there the apps must
 * manage with either order.
 */
export const whileAnswering = <T>(response: ServerResponse, accountId: string | undefined, handle: () => T): T =>
  answering.run({ response, accountId }, handle);

/** Sends an event to every connected app of the account. An app that is not connected never gets it. */
export function sendEvent(account: Receiver, event: string, payload?: unknown) {
  const request = answering.getStore();
  const mayWait = request && !request.response.closed && request.accountId === account.id;
  if (!mayWait || event.startsWith('delivery:')) sendNow(account, event, payload);
  else request.response.once('close', () => sendNow(account, event, payload));
}

function sendNow(account: Receiver, event: string, payload: unknown) {
  const asItIsNow = structuredClone(payload); // a late event brings the record as it was when the event was sent
  for (const connection of connections) {
    if (connection.accountId !== account.id) continue;
    if (event.startsWith('delivery:') && !connection.takesDeliveries) continue;
    if (event === 'simulator:location' && !connection.isSimulator) continue;
    const { times, lateMs } = troubleForEvent(`${account.role} ${account.phone}`, event);
    for (let time = 0; time < times; time++) send(connection, () => emit(connection, event, asItIsNow), lateMs);
  }
}

/** Tells the apps of an ended session why, and closes their connections. */
export function endConnections(token: string, event?: string) {
  for (const connection of connections) {
    if (connection.token !== token) continue;
    if (event) connection.socket.emit(event);
    connection.socket.disconnect(true);
  }
}

export function isConnected(accountId: string) {
  return [...connections].some((connection) => connection.accountId === accountId);
}

/** Calls `listener` whenever an app of an account closes its connection or loses it. */
export function onConnectionLost(listener: (accountId: string) => void) {
  lossListeners.push(listener);
}

/** `false` closes all connections and refuses new ones, until this is called with `true`. */
export function switchSockets(open: boolean) {
  state.open = open;
  if (!open) dropConnections();
}

export function dropConnections() {
  for (const { socket } of connections) socket.conn.close();
}

function emit({ socket }: Connection, event: string, payload: unknown) {
  if (payload === undefined) socket.emit(event);
  else socket.emit(event, payload);
}

function send(connection: Connection, deliver: () => void, lateMs: number) {
  const { heldBack } = connection;
  if (lateMs === 0 && heldBack.length === 0) return deliver();
  heldBack.push(deliver);
  if (lateMs > 0 && heldBack.length === 1) {
    setTimeout(() => {
      for (const held of heldBack.splice(0)) if (connections.has(connection)) held();
    }, lateMs);
  }
}
