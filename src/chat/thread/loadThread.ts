import { hooks } from '@/core/hooks';
import type { Visit } from '@/core/screen/visit';
import { appState } from '@/platform/appState';
import { setActiveChatFocus } from '../conversations/activeChatFocus';
import type { ChatMessage } from '../conversations/chatRecords';
import { ChatRequestError } from '../conversations/chatRequestError';
import { chatService } from '../conversations/chatService';
import { useTripContactUnreadStore } from '../conversations/tripContactUnreadStore';
import type { ThreadStore } from './threadStore';
import { withOpenedConversation, withThread } from './threadView';

/**
 * Reads the conversation, and opens it first if necessary. After that, the messages on the screen count as read.
 * Returns false if the user has left the screen or the app in the meantime.
 */
export async function loadThread(thread: ThreadStore, { signal, isCurrent }: Visit): Promise<boolean> {
  // If the app is not in front, nothing is read: the return to the app does so.
  const isInFront = () => isCurrent() && appState() === 'active';
  if (!isInFront()) return false;
  const before = thread.getState();
  if (before.rideId && (!before.conversationId || before.driverChanged)) {
    const opened = await chatService.openForRide(before.rideId, signal);
    if (!isInFront()) return false;
    thread.change((view) => withOpenedConversation(view, opened, before));
  }
  const { conversationId } = thread.getState();
  if (!conversationId) throw new ChatRequestError('Không mở được hội thoại.');

  setActiveChatFocus(conversationId);
  const answer = await chatService.getMessages(conversationId, signal);
  if (!isInFront()) return false;
  thread.change((view) => withThread(view, answer, before));

  hooks.conversationRead(conversationId);
  const latest = thread.getState().messages.at(-1);
  if (latest) markThreadRead(thread, latest);
  return true;
}

/** Marks everything up to this message as read. */
export function markThreadRead(thread: ThreadStore, message: ChatMessage): void {
  const { conversationId, rideId } = thread.getState();
  if (conversationId) void useTripContactUnreadStore.getState().read(conversationId, message, rideId);
}
