// Reads the answers and events of the chat. An invalid field costs only that field or its row, never the whole screen.
import { fieldsOf, requireRows, rowsIn, textIn } from '@/core/api/answerFields';
import type {
  ChatConversation,
  ChatConversationUpdate,
  ChatMessage,
  ChatMessageEvent,
  ChatReadReceipt,
  ChatThread,
  ContactCursor,
  ContactUnreadReply,
  OpenedConversation,
} from './chatRecords';
import { ChatRequestError } from './chatRequestError';
import { isContactBlockUpdate } from './contactBlock';

/** Null if the message has no id or nothing to show. `conversation` counts if the message does not name its own. */
export function readChatMessage(value: unknown, conversation?: string): ChatMessage | null {
  const fields = fieldsOf(value);
  const id = textIn(fields.id);
  const conversationId = textIn(fields.conversationId) ?? conversation;
  if (!id || !conversationId) return null;
  const body = textIn(fields.body) ?? '';
  const attachment = readPlace(fields.attachment);
  if (!body && !attachment && fields.kind !== 'IMAGE') return null;
  const clientRequestId = textIn(fields.clientRequestId);
  return {
    id,
    conversationId,
    senderRole: fields.senderRole === 'RIDER' || fields.senderRole === 'DRIVER' ? fields.senderRole : 'SYSTEM',
    kind: fields.kind === 'IMAGE' || fields.kind === 'LOCATION' ? fields.kind : 'TEXT',
    body,
    ...(attachment && { attachment }),
    ...(clientRequestId && { clientRequestId }),
    createdAt: textIn(fields.createdAt) ?? '',
  };
}

function readPlace(value: unknown): ChatMessage['attachment'] {
  const { latitude, longitude } = fieldsOf(value);
  const isWithin = (degrees: unknown, limit: number): degrees is number =>
    typeof degrees === 'number' && Math.abs(degrees) <= limit;
  return isWithin(latitude, 90) && isWithin(longitude, 180) ? { latitude, longitude } : undefined;
}

export const readConversations = (answer: unknown): ChatConversation[] => requireRows(answer, readConversation);

function readConversation(value: unknown): ChatConversation | null {
  const fields = fieldsOf(value);
  const id = textIn(fields.id);
  if (!id) return null;
  return {
    id,
    rideId: textIn(fields.rideId) ?? '',
    peerName: textIn(fields.peerName) ?? '',
    peerPhone: textIn(fields.peerPhone),
    lastMessageAt: textIn(fields.lastMessageAt) ?? '',
    lastMessage: readLastMessage(fields.lastMessage),
    closedAt: textIn(fields.closedAt),
    canSend: fields.canSend === true,
  };
}

function readLastMessage(value: unknown): ChatConversation['lastMessage'] {
  const { kind, body } = fieldsOf(value);
  return typeof body === 'string' ? { kind: textIn(kind) ?? 'TEXT', body } : null;
}

export function readOpenedConversation(answer: unknown): OpenedConversation {
  const { conversationId, canSend, reportedAt, peerPhone } = fieldsOf(answer);
  const id = textIn(conversationId);
  if (!id) throw new ChatRequestError('Không mở được hội thoại.');
  return {
    conversationId: id,
    canSend: canSend === true,
    reportedAt: textIn(reportedAt),
    peerPhone: textIn(peerPhone),
  };
}

/** Throws if the answer has neither messages nor `canSend`: it is no thread. */
export function readChatThread(answer: unknown, conversationId: string): ChatThread {
  const fields = fieldsOf(answer);
  if (!Array.isArray(fields.messages) && typeof fields.canSend !== 'boolean')
    throw new Error('The answer holds no thread.');
  return {
    conversationId,
    rideId: textIn(fields.rideId),
    closedAt: textIn(fields.closedAt),
    canSend: fields.canSend === true,
    reportedAt: textIn(fields.reportedAt),
    contactBlock: readContactBlock(answer),
    messages: rowsIn(fields.messages, (message) => readChatMessage(message, conversationId)),
  };
}

export function readContactBlock(value: unknown) {
  if (!isContactBlockUpdate(value)) return null;
  const { riderId, driverId, blockedByMe, blockedByPeer, contactBlocked, contactRevision } = value;
  return { riderId, driverId, blockedByMe, blockedByPeer, contactBlocked, contactRevision };
}

export function readChatMessageEvent(payload: unknown): ChatMessageEvent | null {
  const fields = fieldsOf(payload);
  const message = readChatMessage(fields.message, textIn(fields.conversationId) ?? undefined);
  return message && { conversationId: message.conversationId, rideId: textIn(fields.rideId), message };
}

export function readConversationUpdate(payload: unknown): ChatConversationUpdate | null {
  const fields = fieldsOf(payload);
  const conversationId = textIn(fields.conversationId);
  if (!conversationId) return null;
  return {
    conversationId,
    lastMessageAt: textIn(fields.lastMessageAt),
    lastMessage: readLastMessage(fields.lastMessage),
    closedAt: textIn(fields.closedAt),
    ...(Number.isSafeInteger(fields.contactRevision) && { contactRevision: Number(fields.contactRevision) }),
  };
}

export function readContactCursor(value: unknown): ContactCursor | null {
  const { id, createdAt } = fieldsOf(value);
  return textIn(id) && textIn(createdAt) ? { id: String(id), createdAt: String(createdAt) } : null;
}

/** Null if one of the two lists is missing. */
export function readContactUnread(answer: unknown): ContactUnreadReply | null {
  const { conversationId, readThrough, unreadMessages, missedCalls } = fieldsOf(answer);
  if (!Array.isArray(unreadMessages) || !Array.isArray(missedCalls)) return null;
  return {
    conversationId: textIn(conversationId),
    readThrough: readContactCursor(readThrough),
    unreadMessages: rowsIn(unreadMessages, readContactCursor),
    missedCalls: rowsIn(missedCalls, readContactCursor),
  };
}

export const readReadReceipts = (answer: unknown): ChatReadReceipt[] =>
  rowsIn(fieldsOf(answer).receipts, (value) => {
    const fields = fieldsOf(value);
    const rideId = textIn(fields.rideId);
    const conversationId = textIn(fields.conversationId);
    const readThrough = readContactCursor(fields.readThrough);
    return rideId && conversationId && readThrough ? { rideId, conversationId, readThrough } : null;
  });
