import type { ChatMessage } from './chatRecords';

/** Both lists as one, oldest first. A later copy replaces the earlier one. Messages without a time are last. */
export function mergeChatMessages(current: readonly ChatMessage[], incoming: readonly ChatMessage[]): ChatMessage[] {
  const messages = new Map([...current, ...incoming].map((message) => [message.id, message]));
  return [...messages.values()]
    .map((message) => ({ message, sentAt: Date.parse(message.createdAt) || Infinity }))
    .sort((a, b) => a.sentAt - b.sentAt || (a.message.id < b.message.id ? -1 : 1))
    .map(({ message }) => message);
}

/** Adds a message, unless the thread has it already. */
export const withMessage = <Thread extends { messages: ChatMessage[] }>(
  thread: Thread,
  message: ChatMessage,
): Thread =>
  thread.messages.some(({ id }) => id === message.id)
    ? thread
    : { ...thread, messages: mergeChatMessages(thread.messages, [message]) };
