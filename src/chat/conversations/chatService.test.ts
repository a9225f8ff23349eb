/*
 * Checks the thread copies and photo upload of `chatService` against scripted server answers. The
 * clock is fake, so waits of up to a minute pass at once, but only when a test advances it. The
 * copies live at module level and outlast a test, so they are cleared before each one.
 */
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { scriptServer } from '@/core/api/scriptedServer';
import { chatService } from './chatService';
import { aMessage, CONVERSATION } from './testChat';

const THREAD = `GET /chat/conversations/${CONVERSATION}/messages`;

beforeEach(() => {
  jest.useFakeTimers();
  clearAllMemoryReadCaches();
});
afterEach(() => {
  jest.useRealTimers();
});

test('a message that arrives while the thread is being read is added to the answer', async () => {
  scriptServer({ [THREAD]: { data: { messages: [aMessage('a', 1)] }, afterMs: 500 } });
  const reading = chatService.getMessages(CONVERSATION);
  await jest.advanceTimersByTimeAsync(100);
  chatService.cacheIncomingMessage(aMessage('b', 2));
  // Brings the clock to 600 ms, past the answer due at 500. The message came at 100, when there
  // was no copy yet, so it can only come from the changes kept during the read.
  await jest.advanceTimersByTimeAsync(500);
  const { messages } = await reading;
  expect(messages.map(({ id }) => id)).toEqual(['a', 'b']);
  expect(chatService.lastKnownThread(CONVERSATION)?.messages).toEqual(messages);
});

test('the copy of the thread that was used longest ago is dropped, and another account finds none', async () => {
  const threads = Array.from({ length: 33 }, (_, index) => `thread-${index}`);
  scriptServer(
    Object.fromEntries(threads.map((id) => [`GET /chat/conversations/${id}/messages`, { data: { messages: [] } }])),
  );
  for (const id of threads) await chatService.getMessages(id);
  // 32 copies are kept, so reading the 33rd drops the first. Looking a copy up does not count as
  // use.
  expect(threads.filter((id) => !chatService.lastKnownThread(id))).toEqual(['thread-0']);
  clearAllMemoryReadCaches();
  expect(threads.filter((id) => chatService.lastKnownThread(id))).toEqual([]);
});

test('a photo without an answer fails after a minute with a text, a cancelled one without', async () => {
  scriptServer({ [`POST /chat/conversations/${CONVERSATION}/images`]: 'silent' });
  const send = (signal: AbortSignal) => chatService.sendImage(CONVERSATION, 'data:image/jpeg;base64,', 'key', signal);
  // The expectation is attached before the clock moves, so the rejection already has a handler
  // when it comes.
  const late = expect(send(new AbortController().signal)).rejects.toThrow('Gửi ảnh quá lâu. Bạn có thể thử gửi lại.');
  await jest.advanceTimersByTimeAsync(60_000);
  await late;

  const leaving = new AbortController();
  const left = expect(send(leaving.signal)).rejects.toMatchObject({ code: 'ERR_CANCELED' });
  await jest.advanceTimersByTimeAsync(1_000);
  leaving.abort();
  await left;
});
