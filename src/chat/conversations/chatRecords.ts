import type { ContactBlockUpdate } from './contactBlock';

type Time = string;

export interface ChatMessage {
  /** `call-…` for a line about a call, `local-…` until the server has confirmed the message. */
  id: string;
  conversationId: string;
  senderRole: 'RIDER' | 'DRIVER' | 'SYSTEM';
  kind: 'TEXT' | 'IMAGE' | 'LOCATION';
  /** For a photo or place: a word such as "Hình ảnh". */
  body: string;
  /** The shared place; undefined if its coordinates are invalid. */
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
  /** Null if the server sent none or an invalid one. */
  contactBlock: ContactBlockUpdate | null;
  messages: ChatMessage[];
}

/** The event "chat:message". */
export interface ChatMessageEvent {
  conversationId: string;
  rideId: string | null;
  message: ChatMessage;
}

/** The event "chat:conversationUpdated". Null: this has not changed. */
export interface ChatConversationUpdate {
  conversationId: string;
  lastMessageAt: Time | null;
  lastMessage: ChatConversation['lastMessage'];
  closedAt: Time | null;
  contactRevision?: number;
}

/** A position in the order of messages: by time, then by id, both compared as text. */
export interface ContactCursor {
  id: string;
  createdAt: Time;
}

/** The other party's messages and missed calls that the user has not seen yet. */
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
