// For tests: messages as the server sends them.
import type { ChatMessage } from './chatRecords';

export const CONVERSATION = '7f0d3a52-5b1e-4a0e-9c55-0d8a4f6f1c01';
const START = Date.parse('2026-03-02T01:30:00.000Z');

/** A message with a higher `minute` is newer. */
export const aMessage = (id: string, minute: number, more: Partial<ChatMessage> = {}): ChatMessage => ({
  id,
  conversationId: CONVERSATION,
  senderRole: 'DRIVER',
  kind: 'TEXT',
  body: `Tin ${id}`,
  createdAt: new Date(START + minute * 60_000).toISOString(),
  ...more,
});

export const cursorOf = ({ id, createdAt }: ChatMessage) => ({ id, createdAt });
