import { EventEmitter } from 'node:events';

/**
 * For tests: a socket on which the test emits the server's events. This line makes `connectSocket` use it:
 *
 *     jest.mock('socket.io-client', () => require('@/core/api/testSocket'));
 */
export const testSocket = Object.assign(new EventEmitter(), {
  io: new EventEmitter(),
  connected: true,
  connect() {},
  disconnect() {},
});

export const io = () => testSocket;
