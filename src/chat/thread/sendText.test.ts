import { expect, test } from '@jest/globals';
import { setApiAuthToken } from '@/core/api/apiToken';
import { scriptServer } from '@/core/api/scriptedServer';
import type { ChatMessage } from '../conversations/chatRecords';
import { sendTextOnce } from './sendText';

const messages = 'GET /chat/conversations/c1/messages';
const message = { conversationId: 'c1', senderRole: 'RIDER', kind: 'TEXT', body: 'Tôi ở cổng sau' } as ChatMessage;

test('after a sign-out, the next account does not look for a text whose answer was lost', async () => {
  setApiAuthToken('an');
  const server = scriptServer({
    'POST /chat/conversations/c1/messages': () => {
      setApiAuthToken('binh');
      return 'lost';
    },
    [messages]: { data: { messages: [], hasMore: false } },
  });
  await expect(sendTextOnce({ message, known: new Set() }, false)).rejects.toThrow();
  expect(server.calls()).toEqual(['POST /chat/conversations/c1/messages']);
});

test('after a sign-out, a text that was being looked for is not sent by the next account', async () => {
  setApiAuthToken('an');
  const server = scriptServer({
    [messages]: () => {
      setApiAuthToken('binh');
      return { data: { messages: [], hasMore: false } };
    },
  });
  await expect(sendTextOnce({ message, known: new Set() }, true)).rejects.toThrow();
  expect(server.calls()).toEqual([messages]);
});
