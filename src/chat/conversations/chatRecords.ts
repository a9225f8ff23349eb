import type { ContactBlockUpdate } from './contactBlock';

type Time = string;

/** A message as it is read from answers and events. */
export interface ChatMessage {
  /** `call-…` for the line of a call, `local-…` while the server has not confirmed the message. */
  id: string;
  conversationId: string;
  senderRole: 'RIDER' | 'DRIVER' | 'SYSTEM';
  kind: 'TEXT' | 'IMAGE' | 'LOCATION';
  /** Of a photo or place: a word for it. */
  body: string;
  /** The shared place; absent when it lies nowhere on earth. */
  attachment?: { latitude: number; longitude: number };
  /** The key that a photo or place was sent with. */
  clientRequestId?: string;
  createdAt: Time;
}

/** A row of the chat list. */
export interface ChatConversation {
  id: string;
  rideId: string;
  peerName: string;
  peerPhone: string | null;
  lastMessageAt: Time;
  lastMessage: { kind: string; body: string } | null;
  closedAt: Time | null;
  canSend: boolean;
}

export interface OpenedConversation {
  conversationId: string;
  canSend: boolean;
  reportedAt: Time | null;
  peerPhone: string | null;
}

export interface ChatThread {
  conversationId: string;
  rideId: string | null;
  closedAt: Time | null;
  canSend: boolean;
  reportedAt: Time | null;
  /** Null when the server sent none that can be read. */
  contactBlock: ContactBlockUpdate | null;
  messages: ChatMessage[];
}

/** The event "chat:message". */
export interface ChatMessageEvent {
  conversationId: string;
  rideId: string | null;
  message: ChatMessage;
}

/** The event "chat:conversationUpdated". */
export interface ChatConversationUpdate {
  conversationId: string;
  /** Null: it has not ended, as far as the event tells. */
  closedAt: Time | null;
  contactRevision?: number;
}

/** A place in the order of messages: by time, then by id, both compared as text. */
export interface ContactCursor {
  id: string;
  createdAt: Time;
}

/** What one party of a ride has not read yet of the other. */
export interface ContactUnreadReply {
  conversationId: string | null;
  readThrough: ContactCursor | null;
  unreadMessages: ContactCursor[];
  missedCalls: ContactCursor[];
}

export interface ChatReadReceipt {
  rideId: string;
  conversationId: string;
  readThrough: ContactCursor;
}
