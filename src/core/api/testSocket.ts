import { EventEmitter } from 'node:events';

/**
 * For tests: a socket that brings what the test emits. This line puts it below `connectSocket`:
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
