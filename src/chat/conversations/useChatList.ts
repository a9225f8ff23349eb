import { registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import { useServerRecord } from '@/core/screen/useServerRecord';
import type { ChatConversation } from './chatRecords';
import { chatService } from './chatService';
import { useTripContactUnreadStore } from './tripContactUnreadStore';

/** The last answer. Without a connection, the user can still open the conversations that the phone knows. */
let lastKnown: ChatConversation[] | null = null;
registerAccountCacheClearer(() => {
  lastKnown = null;
});

export function useChatList() {
  const list = useServerRecord({
    subject: 'conversation-list',
    async read({ signal, isCurrent }) {
      const conversations = await chatService.listConversations(signal);
      if (isCurrent()) lastKnown = conversations;
      return conversations;
    },
    known: () => lastKnown,
    failure: { title: 'Chưa tải được tin nhắn', text: 'Không tải được tin nhắn.' },
    events: { 'chat:conversationUpdated': () => true },
  });
  return {
    /** Null until they have been read. */
    conversations: list.value,
    loading: list.loading,
    failed: list.error !== null,
    retry: list.refresh,
    markAllRead,
  };
}

async function markAllRead(signal: AbortSignal) {
  const { receipts } = await chatService.markAllRead(signal);
  useTripContactUnreadStore.getState().applyReadReceipts(receipts);
}
