// Sends what the user writes in a conversation. This goes on when they leave the screen, so an alert names what failed.
import { wasRefused } from '@/core/api/apiErrors';
import { markActionConnectionFailure } from '@/core/network/actionFailures';
import { lastingRequest } from '@/core/network/lastingRequest';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { useAuthStore } from '@/core/session/authStore';
import { announce } from '@/platform/announce';
import { isViewingConversation } from '../conversations/activeChatFocus';
import type { ChatMessage } from '../conversations/chatRecords';
import { ChatRequestError, chatFailureText } from '../conversations/chatRequestError';
import { chatService } from '../conversations/chatService';
import { draftPosition, isOutdated } from './draftPosition';
import { type ChatAttachmentDraft, changeOutgoing, confirms, dropStored, isSameText, outgoingOf } from './outbox';
import { type SentText, sendTextOnce, TextUnanswered } from './sendText';

/** Sends the text in the entry. `shown`: the messages on the screen. */
export async function sendTyped(conversationId: string, shown: readonly ChatMessage[]): Promise<void> {
  const { text: entry, sending, unanswered } = outgoingOf(conversationId);
  const text = entry.trim();
  if (!text || sending) return;

  const repeated = unanswered && isSameText(unanswered, text) ? unanswered : null;
  const sent: SentText = {
    message: shownBeforeAnswer(conversationId, text),
    known: repeated?.known ?? new Set(shown.map(({ id }) => id)),
  };
  const isCurrent = () => outgoingOf(conversationId).sending === sent; // False after a sign-out.
  changeOutgoing(conversationId, { text: '', sending: sent });
  try {
    const message = await sendTextOnce(sent, repeated !== null);
    if (!isCurrent()) return;
    chatService.cacheIncomingMessage(message);
    changeOutgoing(conversationId, { sending: null, unanswered: null });
  } catch (error) {
    if (!isCurrent()) return;
    const { text: later } = outgoingOf(conversationId);
    changeOutgoing(conversationId, {
      sending: null,
      text: later ? `${text}\n${later}` : text,
      ...(error instanceof TextUnanswered && { unanswered: sent }),
    });
    const reason = chatFailureText(error, 'Không gửi được tin nhắn.');
    const isWaiting = () => outgoingOf(conversationId).text !== '' && !outgoingOf(conversationId).sending;
    if (reason) void showQueuedAlert('Chưa gửi được tin nhắn', aboutMessage(reason), { isCurrent: isWaiting });
  }
}

/** Alerts are shown without their title, so the text must say what has failed. */
const aboutMessage = (reason: string) => (/tin nhắn/i.test(reason) ? reason : `Chưa gửi được tin nhắn. ${reason}`);

function shownBeforeAnswer(conversationId: string, body: string): ChatMessage {
  const id = `local-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;
  const senderRole = useAuthStore.getState().role === 'driver' ? 'DRIVER' : 'RIDER';
  return { id, conversationId, senderRole, kind: 'TEXT', body, createdAt: new Date().toISOString() };
}

const DRAFT_NOT_SENT = { IMAGE: 'Chưa gửi được ảnh.', LOCATION: 'Chưa gửi được vị trí.' };

/**
 * Sends the chosen photo or position. A failure is shown beside it, and in an alert if the user is on another screen.
 */
export async function sendDraft(conversationId: string): Promise<void> {
  const { draft: chosen, sendingDraft } = outgoingOf(conversationId);
  if (!chosen || sendingDraft) return;
  let draft = chosen;
  const isWaiting = () => outgoingOf(conversationId).draft === draft; // False after a sign-out.

  changeOutgoing(conversationId, { sendingDraft: true, error: null });
  try {
    if (isOutdated(draft)) {
      const current = await draftPosition(conversationId);
      if (!isWaiting()) return;
      draft = current;
      changeOutgoing(conversationId, { draft });
    }
    const message = await lastingRequest((signal) => request(draft, signal));
    if (!confirms(message, draft)) throw new ChatRequestError('Chưa xác nhận được tin đã gửi.');
    if (!isWaiting()) return;
    changeOutgoing(conversationId, { sendingDraft: false, draft: null });
    if (isViewingConversation(conversationId)) announce('Đã gửi');
  } catch (failure) {
    if (!isWaiting()) return;
    // The key makes another try safe, so the user need not check the conversation first.
    markActionConnectionFailure(failure);
    const error = chatFailureText(failure, 'Chưa gửi được. Vui lòng thử lại.');
    changeOutgoing(conversationId, { sendingDraft: false, error });
    dropStored(conversationId, chatService.lastKnownThread(conversationId)?.messages ?? []);
    const isElsewhere = () => isWaiting() && !isViewingConversation(conversationId);
    if (!isElsewhere()) return;
    // Only a refusal tells a reason that helps on another screen.
    const advice = wasRefused(failure) ? error : 'Mở lại hội thoại để gửi lại.';
    void showQueuedAlert('Chưa gửi được', `${DRAFT_NOT_SENT[draft.kind]} ${advice}`, { isCurrent: isElsewhere });
  }
}

const request = (draft: ChatAttachmentDraft, signal: AbortSignal) =>
  draft.kind === 'IMAGE'
    ? chatService.sendImage(draft.conversationId, draft.uri, draft.key, signal)
    : chatService.sendLocation(draft.conversationId, draft.location, draft.key, signal);
