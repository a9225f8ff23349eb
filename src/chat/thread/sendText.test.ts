import { expect, test } from '@jest/globals';
import { setApiAuthToken } from '@/core/api/apiToken';
import { scriptServer } from '@/core/api/scriptedServer';
import type { ChatMessage } from '../conversations/chatRecords';
import { sendTextOnce } from './sendText';

const messages = 'GET /chat/conversations/c1/messages';
const message = { conversationId: 'c1', senderRole: 'RIDER', kind: 'TEXT', body: 'Tôi ở cổng sau' } as ChatMessage;

test('a text whose answer is lost after its writer has signed out is not looked for by the next account', async () => {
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

test('a text that is looked for before it is sent again does not go out for the next account', async () => {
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
