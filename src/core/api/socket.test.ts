/*
 * Tests the app's socket against a real Socket.IO server on the local machine, with freshly loaded
 * app modules for each test. The server side collects its accepted sockets in `clients`, and the
 * app side records its lifecycle announcements in `events`. Tests act on one side and poll until
 * the effect shows on the other, since everything travels over a real connection. The order and
 * number of the recorded events then tell which way a connection came back.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { Server, type Socket } from 'socket.io';
import type { appInfo } from '@/platform/appInfo';
import { until } from './until';

let service: Server;
let clients: Socket[];
let refusal: string | null;
let app: typeof import('./socket') & typeof import('./connectSocket');
let events: unknown[][];

// "reconnect" comes before the server has accepted the session, "connect" after it.
const connected = () => until(() => events.at(-1)?.[0] === 'connect');

beforeEach(async () => {
  const http = createServer();
  service = new Server(http, { transports: ['websocket'] });
  clients = [];
  refusal = null;
  // Read at each handshake, so a test can change `refusal` between two tries. The error's message
  // reaches the client as that of `connect_error`.
  service.use((_, next) => next(refusal ? new Error(refusal) : undefined));
  service.on('connection', (socket) => clients.push(socket));
  // Port 0 lets the system pick a free port, which is known only once the server listens.
  await new Promise<void>((resolve) => http.listen(0, '127.0.0.1', resolve));

  jest.resetModules(); // the address is read when the app starts
  const info = require('@/platform/appInfo') as { appInfo: typeof appInfo };
  info.appInfo.settings.apiBaseUrl = `http://127.0.0.1:${(http.address() as AddressInfo).port}/`;
  // Loaded after the address is set. Both modules come from the same fresh registry, so they share
  // one `current` socket, and no listeners remain from the test before.
  app = { ...require('./socket'), ...require('./connectSocket') };
  events = [];
  app.onSocketLifecycle((...event) => events.push(event));
});

afterEach(async () => {
  // The app lets go first: with no current socket, it does not try to connect again when the
  // server closes.
  app.disconnectSocket();
  await service.close();
});

test('one session has one connection; a new token closes it and brings another', async () => {
  const first = app.connectSocket('token-1');
  await connected();
  expect(app.connectSocket('token-1')).toBe(first);
  expect(clients.map(({ handshake }) => handshake.auth)).toEqual([
    { token: 'token-1', simulator: false, rideQualityVersion: 1, deliveryVersion: 4 },
  ]);

  const second = app.connectSocket('token-2');
  expect(second).not.toBe(first);
  expect(first.connected).toBe(false);
  // The old socket's end is announced although it is no longer the current one. This also makes
  // the next `connected()` wait for the new connection.
  expect(events.at(-1)).toEqual(['disconnect', 'io client disconnect']);
  await connected();
  expect(clients).toHaveLength(2);
  expect(app.getSocket()).toBe(second);
});

test('a lost connection comes back by itself, and events go on', async () => {
  const socket = app.connectSocket('token-1');
  await connected();
  // Closes only the transport underneath, so the client sees a lost connection and Socket.IO
  // reconnects by itself.
  clients[0].conn.close();
  // Counts the events because `connected()` would return at once here: the last event may still be
  // the first "connect".
  await until(() => events.filter(([kind]) => kind === 'connect').length === 2);
  expect(events.map(([kind]) => kind)).toEqual(['connect', 'disconnect', 'reconnect', 'connect']);
  const received = jest.fn();
  socket.on('ride:updated', received);
  clients[1].emit('ride:updated', { id: 'r1' });
  clients[1].emit('driver:availabilityChanged');
  // Messages on one connection arrive in order, so once this one is seen, `ride:updated` has
  // arrived, too.
  await until(() => events.at(-1)?.[0] === 'driverAvailabilityChanged');
  expect(received).toHaveBeenCalledWith({ id: 'r1' });
});

test('a socket that the app closed in the background connects again on return', async () => {
  app.forceReconnect(); // nobody is signed in: nothing happens
  const socket = app.connectSocket('token-1');
  await connected();
  // Does nothing while the socket is connected. Otherwise the server would count more than two
  // clients at the end.
  app.forceReconnect();
  socket.disconnect();
  await until(() => events.at(-1)?.[0] === 'disconnect');
  app.forceReconnect();
  await connected();
  expect(app.getSocket()).toBe(socket);
  expect(clients).toHaveLength(2);
});

test('if the server refuses or closes the connection of a valid session, the app connects again', async () => {
  refusal = 'BUSY';
  app.connectSocket('token-1');
  await until(() => events.length);
  refusal = null;
  // Socket.IO gives up after a refused handshake, so this connection comes from
  // `connectAgainLater`, two seconds later.
  await connected();
  clients[0].disconnect();
  await until(() => clients.length === 2);
  await connected();
  const [, ...afterRefusal] = events;
  expect(afterRefusal).toEqual([
    ['connect', undefined],
    ['disconnect', 'io server disconnect'],
    ['connect', undefined],
  ]);
});

test('forceReconnect does not wait for the next try', async () => {
  app.connectSocket('token-1');
  await connected();
  // The timeout lets the socket finish its disconnect before it is connected again.
  app.onSocketLifecycle((kind) => kind === 'disconnect' && setTimeout(app.forceReconnect));
  clients[0].conn.close();
  await until(() => clients.length === 2);
  await connected();
  // No "reconnect" here: Socket.IO announces that only for its own tries, so this connection was
  // the forced one.
  expect(events.map(([kind]) => kind)).toEqual(['connect', 'disconnect', 'connect']);
});

test.each(['SESSION_REPLACED', 'ACCOUNT_LOCKED'])('a handshake refused with %s ends the session', async (reason) => {
  refusal = reason;
  const ended = jest.fn();
  app.setSocketSessionReplacedHandler(() => ended('SESSION_REPLACED'));
  app.setSocketAccountLockedHandler(() => ended('ACCOUNT_LOCKED'));
  app.connectSocket('token-1');
  await until(() => events.length);
  expect(events).toEqual([['connect_error', reason]]);
  // Exactly one handler ran, and it was the one for this reason.
  expect(ended.mock.calls).toEqual([[reason]]);
});

test('if one listener fails, the others still get the event', async () => {
  const warning = jest.spyOn(console, 'warn').mockImplementation(() => {});
  // Listeners are called in the order they were added, so `last` gets the event only if this error
  // is caught.
  app.onSocketLifecycle(() => {
    throw new Error('broken');
  });
  const last = jest.fn();
  app.onSocketLifecycle(last);
  app.connectSocket('token-1');
  await until(() => last.mock.calls.length);
  expect(last).toHaveBeenCalledWith('connect', undefined);
  expect(warning).toHaveBeenCalledTimes(1);
});
