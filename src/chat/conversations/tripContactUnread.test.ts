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

test('a message that comes while its ride is read counts, one read on another phone does not', async () => {
  const server = scriptServer({ [UNREAD]: [reply(aMessage('a', 1)), { ...reply(aMessage('b', 2)), afterMs: 500 }] });
  store().watch('ride');
  await settle();
  expect(unread()).toEqual(['a']);
  store().refresh('ride', true);
  store().receive(aMessage('c', 3), 'ride');
  await settle(500);
  expect(unread()).toEqual(['c', 'b']);

  await store().refresh('ride'); // known well enough
  expect(server.calls()).toHaveLength(2);
});

test('the first message of a conversation counts for its ride only where that is known', async () => {
  scriptServer({ [UNREAD]: { data: { conversationId: null, unreadMessages: [], missedCalls: [] } } });
  store().watch('ride');
  await settle();
  store().receive(aMessage('a', 1), 'a ride that nobody watches');
  expect(store().entries).toMatchObject({ ride: { messages: [] } });
  store().receive(aMessage('a', 1), 'ride');
  store().receive(aMessage('b', 2)); // the conversation is known by now
  store().receive(aMessage('own', 3, { senderRole: 'RIDER' }));
  expect(unread()).toEqual(['b', 'a']);
});

test('what the socket missed is read again after a reconnection and on the way back to the app', async () => {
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

test('reading on while the server is told costs one more request; one left behind is sent once more', async () => {
  const upTo = (minute: number): ScriptedAnswer => ({
    data: { readThrough: cursorOf(aMessage(`m${minute}`, minute)) },
    afterMs: 100,
  });
  const server = scriptServer({ [UNREAD]: reply(aMessage('m1', 1), aMessage('m2', 2), aMessage('m3', 3)) });
  server.answer(READ, upTo(1), upTo(3));
  store().watch('ride');
  await settle();
  for (const minute of [1, 2, 3]) store().read(CONVERSATION, aMessage(`m${minute}`, minute), 'ride');
  expect(unread()).toEqual([]); // at once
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

test('after the sign-out neither a late answer nor an old screen changes anything', async () => {
  scriptServer({ [UNREAD]: { ...reply(aMessage('a', 1)), afterMs: 500 } });
  const unwatch = store().watch('ride');
  store().clear();
  const stop = store().watch('ride');
  unwatch();
  await settle(100);
  store().receive(aMessage('b', 2), 'ride'); // still watched
  expect(unread()).toEqual(['b']);
  await settle(500);
  expect(unread()).toEqual(['b', 'a']);
  stop();
});

test('the ride read longest ago makes room, a watched one never', async () => {
  const rides = Array.from({ length: 21 }, (_, index) => `ride-${index}`);
  scriptServer(Object.fromEntries(rides.map((id) => [`GET /chat/rides/${id}/unread`, reply()])));
  store().watch('ride-0');
  for (const id of rides) {
    await store().refresh(id);
    await settle(10);
  }
  expect(rides.filter((id) => !store().entries[id])).toEqual(['ride-1']);
});
