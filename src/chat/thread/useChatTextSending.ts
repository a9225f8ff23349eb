import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAuthStore } from '@/core/session/authStore';
import type { ChatMessage } from '../conversations/chatRecords';
import { chatFailureText } from '../conversations/chatRequestError';
import { type SentText, sendTextOnce, storedAs, TextUnanswered } from './sendText';
import type { ThreadStore } from './threadStore';
import { withMessage, withoutMessage } from './threadView';

/**
 * Sends the texts of a conversation, one at a time. `onStored` tells of a text that was given back for want of an answer,
 * and then turned up in the conversation after all.
 */
export function useChatTextSending(thread: ThreadStore, onStored: (text: string) => void) {
  const [sending, setSending] = useState(false);
  const running = useRef<SentText>(null);
  const unanswered = useRef<SentText>(null);
  const tellStored = useEffectEvent(onStored);

  useEffect(
    () =>
      thread.subscribe(({ messages }) => {
        const text = unanswered.current;
        if (!text || running.current || !storedAs(messages, text)) return;
        unanswered.current = null;
        tellStored(text.text);
      }),
    [thread],
  );

  /** Shows the text at once. False: it was not sent, and its writer gets it back. */
  const send = async (text: string): Promise<boolean> => {
    const { conversationId, canSend, contactBlock, messages } = thread.getState();
    if (running.current || !conversationId || !canSend || contactBlock.contactBlocked) return false;

    const { role, token } = useAuthStore.getState();
    const isRepetition = unanswered.current?.text === text;
    const sent: SentText = {
      conversationId,
      text,
      senderRole: role === 'driver' ? 'DRIVER' : 'RIDER',
      known: (isRepetition && unanswered.current?.known) || new Set(messages.map(({ id }) => id)),
    };
    const shown = shownBeforeAnswer(sent);
    running.current = sent;
    setSending(true);
    thread.change((view) => ({ ...view, messages: [...view.messages, shown] }));
    try {
      const message = await sendTextOnce(sent, isRepetition);
      thread.change((view) => withMessage(withoutMessage(view, shown.id), message));
      unanswered.current = null;
      return true;
    } catch (error) {
      thread.change((view) => withoutMessage(view, shown.id));
      if (error instanceof TextUnanswered) unanswered.current = sent;
      const failure = chatFailureText(error, 'Không gửi được tin nhắn.');
      // Also after the screen was left: its writer takes the text for sent.
      const isRelevant = () => !running.current && useAuthStore.getState().token === token;
      if (failure) void showQueuedAlert('Chưa gửi được tin nhắn', failure, { isCurrent: isRelevant });
      return false;
    } finally {
      running.current = null;
      setSending(false);
    }
  };

  return { sending, send };
}

function shownBeforeAnswer({ conversationId, senderRole, text }: SentText): ChatMessage {
  const id = `local-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;
  return { id, conversationId, senderRole, kind: 'TEXT', body: text, createdAt: new Date().toISOString() };
}
