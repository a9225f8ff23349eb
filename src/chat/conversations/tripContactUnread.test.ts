import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import type { Socket } from 'socket.io-client';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { testSocket } from '@/core/api/testSocket';
import { testDevice } from '@/platform/testDevice';
import { bindTripContactUnread } from './bindTripContactUnread';
import { aMessage, CONVERSATION, cursorOf } from './testChat';
import { useTripContactUnreadStore } from './tripContactUnreadStore';

const UNREAD = 'GET /chat/rides/ride/unread';
const READ = `POST /chat/conversations/${CONVERSATION}/read`;

const store = () => useTripContactUnreadStore.getState();
const unread = (rideId = 'ride') => store().entries[rideId]?.messages.map(({ id }) => id);
const reply = (...messages: ReturnType<typeof aMessage>[]) => ({
  data: { conversationId: CONVERSATION, readThrough: null, unreadMessages: messages.map(cursorOf), missedCalls: [] },
});
const settle = (ms = 0) => jest.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.set('appState', 'active');
  testSocket.removeAllListeners();
  store().clear();
});
afterEach(() => {
  jest.useRealTimers();
});

test('a message that comes during a refresh counts, one that was read on another phone does not', async () => {
  const server = scriptServer({ [UNREAD]: [reply(aMessage('a', 1)), { ...reply(aMessage('b', 2)), afterMs: 500 }] });
  store().watch('ride');
  await settle();
  expect(unread()).toEqual(['a']);
  store().refresh('ride', true);
  store().receive(aMessage('c', 3), 'ride');
  await settle(500);
  expect(unread()).toEqual(['c', 'b']);

  await store().refresh('ride'); // Not asked again: the last answer is still fresh.
  expect(server.calls()).toHaveLength(2);
});

test('the first message of a conversation counts only if its ride is known', async () => {
  scriptServer({ [UNREAD]: { data: { conversationId: null, unreadMessages: [], missedCalls: [] } } });
  store().watch('ride');
  await settle();
  store().receive(aMessage('a', 1), 'a ride that nobody watches');
  expect(store().entries).toMatchObject({ ride: { messages: [] } });
  store().receive(aMessage('a', 1), 'ride');
  store().receive(aMessage('b', 2)); // By now the ride of this conversation is known.
  store().receive(aMessage('own', 3, { senderRole: 'RIDER' }));
  expect(unread()).toEqual(['b', 'a']);
});

test('missed messages are read after a reconnection and after the return to the app', async () => {
  const server = scriptServer({ [UNREAD]: reply() });
  store().watch('ride');
  const unbind = bindTripContactUnread(testSocket as unknown as Socket);
  await settle();
  const reads = () => server.calls().length;
  const atFirst = reads();
  testSocket.emit('connect');
  await settle();
  testDevice.set('appState', 'background');
  testSocket.emit('connect');
  await settle();
  expect(reads()).toBe(atFirst + 1);
  testDevice.set('appState', 'active');
  await settle();
  expect(reads()).toBe(atFirst + 2);
  testSocket.emit('chat:message', { rideId: 'ride', message: aMessage('a', 1) });
  testSocket.emit('chat:message', { rideId: 'ride', message: null });
  expect(unread()).toEqual(['a']);
  unbind();
  testSocket.emit('connect');
  expect(reads()).toBe(atFirst + 2);
});

test('messages read during a request need one more request; if the server does not follow, one retry', async () => {
  const upTo = (minute: number): ScriptedAnswer => ({
    data: { readThrough: cursorOf(aMessage(`m${minute}`, minute)) },
    afterMs: 100,
  });
  const server = scriptServer({ [UNREAD]: reply(aMessage('m1', 1), aMessage('m2', 2), aMessage('m3', 3)) });
  server.answer(READ, upTo(1), upTo(3));
  store().watch('ride');
  await settle();
  for (const minute of [1, 2, 3]) store().read(CONVERSATION, aMessage(`m${minute}`, minute), 'ride');
  expect(unread()).toEqual([]); // This does not wait for the server.
  await settle(5_000);
  const told = () => server.requests.filter(({ call }) => call === READ).map(({ body }) => body);
  expect(told()).toEqual([{ messageId: 'm1' }, { messageId: 'm3' }]);

  server.requests.length = 0;
  store().read(CONVERSATION, aMessage('m4', 4));
  store().read(CONVERSATION, aMessage('local-1', 9));
  await settle(60_000);
  expect(told()).toEqual([{ messageId: 'm4' }, { messageId: 'm4' }]);
  expect(store().entries.ride.readThrough?.id).toBe('m4');
});

test('after the sign-out, late answers and old screens change nothing', async () => {
  scriptServer({ [UNREAD]: { ...reply(aMessage('a', 1)), afterMs: 500 } });
  const unwatch = store().watch('ride');
  store().clear();
  const stop = store().watch('ride');
  unwatch();
  await settle(100);
  store().receive(aMessage('b', 2), 'ride'); // The screen still watches the ride.
  expect(unread()).toEqual(['b']);
  await settle(500);
  expect(unread()).toEqual(['b', 'a']);
  stop();
});

test('the ride that was read longest ago is dropped, unless a screen watches it', async () => {
  const rides = Array.from({ length: 21 }, (_, index) => `ride-${index}`);
  scriptServer(Object.fromEntries(rides.map((id) => [`GET /chat/rides/${id}/unread`, reply()])));
  store().watch('ride-0');
  for (const id of rides) {
    await store().refresh(id);
    await settle(10);
  }
  expect(rides.filter((id) => !store().entries[id])).toEqual(['ride-1']);
});
