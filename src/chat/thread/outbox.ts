import { create } from 'zustand';
import { registerOutgoingClearer } from '@/core/api/memoryReadCache';
import type { ChatMessage } from '../conversations/chatRecords';
import type { ChatLocation } from '../conversations/chatService';
import { type SentText, storedAs } from './sendText';

/**
 * What the user writes and sends in one conversation. It is kept when the screen closes, and deleted at the sign-out.
 */
export interface Outgoing {
  /** The text in the entry. */
  text: string;
  sending: SentText | null;
  /** A text that went back to the entry because no answer came. It may still turn up in the conversation. */
  unanswered: SentText | null;
  draft: ChatAttachmentDraft | null;
  sendingDraft: boolean;
  /** Why the draft could not be made or sent. */
  error: string | null;
}

/** A photo or position that is about to be sent. Each try has the same key, so that the server stores it only once. */
export type ChatAttachmentDraft = { conversationId: string; key: string } & (
  | { kind: 'IMAGE'; uri: string }
  | { kind: 'LOCATION'; location: ChatLocation }
);

const NOTHING: Outgoing = {
  text: '',
  sending: null,
  unanswered: null,
  draft: null,
  sendingDraft: false,
  error: null,
};

const useOutbox = create<Record<string, Outgoing>>(() => ({}));

registerOutgoingClearer(() => useOutbox.setState({}, true));

export const outgoingOf = (conversationId: string): Outgoing => useOutbox.getState()[conversationId] ?? NOTHING;

export const useOutgoing = (conversationId: string): Outgoing => useOutbox((all) => all[conversationId] ?? NOTHING);

export const useTextBeingSent = (conversationId: string | null): SentText | null =>
  useOutbox((all) => all[conversationId ?? '']?.sending ?? null);

/** An empty conversation is removed, because a long working day has many of them. */
export const changeOutgoing = (conversationId: string, change: Partial<Outgoing>): void =>
  useOutbox.setState(({ [conversationId]: before = NOTHING, ...others }) => {
    const after = { ...before, ...change };
    return isEmpty(after) ? others : { ...others, [conversationId]: after };
  }, true);

const isEmpty = (outgoing: Outgoing) =>
  Object.entries(NOTHING).every(([part, nothing]) => outgoing[part as keyof Outgoing] === nothing);

/**
 * Removes texts and drafts that are in the conversation although their answer was lost: they must not be sent again.
 */
export function dropStored(conversationId: string, messages: readonly ChatMessage[]): void {
  const { text, sending, unanswered, draft, sendingDraft } = outgoingOf(conversationId);
  if (unanswered && !sending && storedAs(messages, unanswered)) {
    changeOutgoing(conversationId, { unanswered: null, ...(isSameText(unanswered, text) && { text: '' }) });
  }
  if (draft && !sendingDraft && messages.some((message) => confirms(message, draft))) {
    changeOutgoing(conversationId, { draft: null, error: null });
  }
}

/** Whether the entry still holds the text that went back to it. If the user has added to it, it is another message. */
export const isSameText = ({ message }: SentText, text: string): boolean => message.body === text.trim();

export const confirms = (message: ChatMessage, { conversationId, key, kind }: ChatAttachmentDraft): boolean =>
  message.conversationId === conversationId && message.clientRequestId === key && message.kind === kind;
