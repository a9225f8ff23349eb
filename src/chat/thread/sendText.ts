import { isCancel } from 'axios';
import { answerStatus, extractApiError, isOutcomeUnknown } from '@/core/api/apiErrors';
import { captureApiAuthSession } from '@/core/api/apiToken';
import { requestWithDeadline } from '@/core/api/requestWithDeadline';
import { cancellation } from '@/core/network/actionFailures';
import { lastingRequest } from '@/core/network/lastingRequest';
import type { ChatMessage } from '../conversations/chatRecords';
import { ChatRequestError } from '../conversations/chatRequestError';
import { chatService } from '../conversations/chatService';

const READ_LIMIT_MS = 10_000;
const NOT_SENT = 'Không gửi được tin nhắn.';
const UNCONFIRMED = 'Chưa xác nhận được tin nhắn đã gửi. Vui lòng xem lại hội thoại trước khi gửi lại.';

export interface SentText {
  /** The message as its sender sees it until the server has confirmed it. */
  message: ChatMessage;
  /** The ids of the messages that were there before. */
  known: ReadonlySet<string>;
}

/** The text was sent, but no answer came: the server may have stored it, or may still do so. */
export class TextUnanswered extends ChatRequestError {}

/** The stored message that this text has become, if there is one. */
export const storedAs = (messages: readonly ChatMessage[], { message, known }: SentText) =>
  messages.find(
    ({ id, senderRole, kind, body }) =>
      senderRole === message.senderRole && kind === 'TEXT' && body === message.body && !known.has(id),
  );

/**
 * Sends a text, once. The server could not recognise a second copy, because a text has no key. So if the answer is
 * unclear, the thread is read to look for the text. `isRepetition`: an earlier try of the same text got no answer.
 */
export function sendTextOnce(sent: SentText, isRepetition: boolean): Promise<ChatMessage> {
  const { conversationId, body } = sent.message;
  const isSameSession = captureApiAuthSession();
  // `lastingRequest` waits for the connection, but its requests do not: if one is lost, the text is looked for at once.
  return lastingRequest(async () => {
    const earlier = isRepetition && (await findStored(sent));
    if (earlier) return earlier;
    if (!isSameSession()) throw cancellation();
    try {
      return await chatService.sendText(conversationId, body);
    } catch (error) {
      if (isCancel(error) || !isOutcomeUnknown(error) || !isSameSession()) throw error;
      const stored = await findStored(sent);
      if (stored) return stored;
      throw new TextUnanswered(answerStatus(error) ? extractApiError(error, NOT_SENT) : NOT_SENT);
    }
  });
}

async function findStored(sent: SentText): Promise<ChatMessage | undefined> {
  const { conversationId } = sent.message;
  const read = (signal: AbortSignal) => chatService.getMessages(conversationId, signal);
  try {
    return storedAs((await requestWithDeadline(read, READ_LIMIT_MS)).messages, sent);
  } catch {
    throw new TextUnanswered(UNCONFIRMED);
  }
}
