import { EventEmitter } from 'node:events';

/**
 * For tests: a socket that brings what the test emits. `jest.mock('socket.io-client', () => require('./testSocket'))`
 * puts it below `connectSocket`.
 */
export const testSocket = Object.assign(new EventEmitter(), {
  io: new EventEmitter(),
  connected: true,
  connect() {},
  disconnect() {},
});

export const io = () => testSocket;
