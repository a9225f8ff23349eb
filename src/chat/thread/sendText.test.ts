import { expect, test } from '@jest/globals';
import { setApiAuthToken } from '@/core/api/apiToken';
import { scriptServer } from '@/core/api/scriptedServer';
import type { ChatMessage } from '../conversations/chatRecords';
import { sendTextOnce } from './sendText';

test('a text that is looked for before it is sent again does not go out for the next account', async () => {
  setApiAuthToken('an');
  const messages = 'GET /chat/conversations/c1/messages';
  const server = scriptServer({
    [messages]: () => {
      setApiAuthToken('binh');
      return { data: { messages: [], hasMore: false } };
    },
  });
  const message = { conversationId: 'c1', senderRole: 'RIDER', kind: 'TEXT', body: 'Tôi ở cổng sau' } as ChatMessage;
  await expect(sendTextOnce({ message, known: new Set() }, true)).rejects.toThrow();
  expect(server.calls()).toEqual([messages]);
});
