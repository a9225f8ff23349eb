import type { AxiosRequestConfig } from 'axios';
import { fieldsOf, textIn } from '@/core/api/answerFields';
import { apiClient } from '@/core/api/apiClient';
import { isApiConnectionError } from '@/core/api/apiErrors';
import { pathId } from '@/core/api/pathId';
import { requestWithDeadline } from '@/core/api/requestWithDeadline';
import { appendFile } from '@/platform/pictures';
import {
  readChatMessage,
  readChatThread,
  readContactCursor,
  readContactUnread,
  readConversations,
  readOpenedConversation,
  readReadReceipts,
} from './chatAnswers';
import type {
  ChatConversation,
  ChatMessage,
  ChatReadReceipt,
  ChatThread,
  ContactCursor,
  ContactUnreadReply,
  OpenedConversation,
} from './chatRecords';
import { ChatRequestError } from './chatRequestError';
import { knownThreads } from './knownThreads';

export interface ChatLocation {
  latitude: number;
  longitude: number;
  accuracy: number;
  sampledAt: string;
}

const IMAGE_LIMIT_MS = 60_000;
const FIRST_TRY_MS = 5_000;

/** All requests below `/chat`, except for contact blocks. */
export const chatService = {
  async listConversations(signal?: AbortSignal): Promise<ChatConversation[]> {
    return readConversations((await apiClient.get<unknown>('/chat/conversations', { signal })).data);
  },

  /**
   * Opening twice does no harm, so a lost request is repeated at once. Only the second one waits for the connection.
   */
  async openForRide(rideId: string, signal?: AbortSignal): Promise<OpenedConversation> {
    const open = (options: AxiosRequestConfig) =>
      apiClient.post<unknown>(`/chat/rides/${pathId(rideId)}/open`, undefined, options);
    const { data } = await open({ timeout: FIRST_TRY_MS, skipNetworkNotice: true }).catch((error) => {
      if (!isApiConnectionError(error)) throw error;
      return open({ signal, resumeReadOnReconnect: true });
    });
    return readOpenedConversation(data);
  },

  getMessages(conversationId: string, signal?: AbortSignal): Promise<ChatThread> {
    const path = chatPath(conversationId, '/messages');
    const ask = async () => readChatThread((await apiClient.get<unknown>(path, { signal })).data, conversationId);
    return knownThreads.read(conversationId, ask);
  },

  /** The last known copy of a thread, to be shown while it is read again. */
  lastKnownThread: knownThreads.copy,
  lastKnownThreadOfRide: knownThreads.copyOfRide,

  /** The caller tells the user if the connection is lost. */
  async sendText(conversationId: string, body: string): Promise<ChatMessage> {
    const options = { skipNetworkNotice: true };
    const { data } = await apiClient.post<unknown>(chatPath(conversationId, '/messages'), { body }, options);
    return stored(data, conversationId);
  },

  /** Each try of one photo must have the same `clientRequestId`, so that the server stores the photo only once. */
  async sendImage(
    conversationId: string,
    uri: string,
    clientRequestId: string,
    signal: AbortSignal,
  ): Promise<ChatMessage> {
    const form = new FormData();
    form.append('clientRequestId', clientRequestId);
    await appendFile(form, 'file', { uri, name: 'chat.jpg', type: 'image/jpeg' });
    const upload = (uploadSignal: AbortSignal) =>
      apiClient.post<unknown>(chatPath(conversationId, '/images'), form, {
        headers: { 'Content-Type': 'multipart/form-data' },
        timeout: IMAGE_LIMIT_MS,
        signal: uploadSignal,
      });
    try {
      const { data } = await requestWithDeadline(upload, IMAGE_LIMIT_MS, signal, { skipNetworkNotice: true });
      return stored(data, conversationId, signal);
    } catch (error) {
      const tookTooLong = isApiConnectionError(error) && error.code === 'ECONNABORTED';
      throw tookTooLong ? new ChatRequestError('Gửi ảnh quá lâu. Bạn có thể thử gửi lại.') : error;
    }
  },

  async sendLocation(
    conversationId: string,
    location: ChatLocation,
    clientRequestId: string,
    signal: AbortSignal,
  ): Promise<ChatMessage> {
    const body = { location, clientRequestId };
    const { data } = await apiClient.post<unknown>(chatPath(conversationId, '/locations'), body, { signal });
    return stored(data, conversationId, signal);
  },

  /** Null if the answer is not readable. */
  async contactUnread(rideId: string, signal: AbortSignal): Promise<ContactUnreadReply | null> {
    const options = { signal, timeout: 10_000, skipTransientReadRetry: true };
    return readContactUnread((await apiClient.get<unknown>(`/chat/rides/${pathId(rideId)}/unread`, options)).data);
  },

  /** Returns up to which message the server now counts the conversation as read. */
  async markMessagesRead(conversationId: string, messageId: string): Promise<{ readThrough: ContactCursor }> {
    const options = { timeout: 10_000 };
    const { data } = await apiClient.post<unknown>(chatPath(conversationId, '/read'), { messageId }, options);
    const readThrough = readContactCursor(fieldsOf(data).readThrough);
    if (!readThrough) throw new Error('The answer names no read position.');
    return { readThrough };
  },

  async markAllRead(signal?: AbortSignal): Promise<{ receipts: ChatReadReceipt[] }> {
    const { data } = await apiClient.post<unknown>('/chat/read-all', {}, { timeout: 30_000, signal });
    return { receipts: readReadReceipts(data) };
  },

  /** The caller tells the user if the connection is lost. */
  async reportConversation(conversationId: string, reason?: string): Promise<{ reportedAt: string }> {
    const options = { skipNetworkNotice: true };
    const { data } = await apiClient.post<unknown>(chatPath(conversationId, '/report'), { reason }, options);
    return { reportedAt: textIn(fieldsOf(data).reportedAt) ?? new Date().toISOString() };
  },

  /** Adds a message from the socket to the known copy of its thread, and to the open conversation. */
  cacheIncomingMessage: knownThreads.add,

  /** Both change the known copy of a thread, so that it does not offer what is no longer possible. */
  cacheContactBlock: knownThreads.setContactBlock,
  cacheEnd: knownThreads.end,

  /** Calls the listener with each message that this phone sends or receives. Returns the function that unsubscribes. */
  followMessages: knownThreads.follow,
};

const chatPath = (conversationId: string, below: string) => `/chat/conversations/${pathId(conversationId)}${below}`;

/** The message as the server has stored it. If the sender has given up (`signal`), it is not added to the thread. */
function stored(answer: unknown, conversationId: string, signal?: AbortSignal): ChatMessage {
  const message = readChatMessage(answer, conversationId);
  if (!message) throw new ChatRequestError('Chưa xác nhận được tin đã gửi.');
  if (!signal?.aborted) knownThreads.add(message);
  return message;
}
