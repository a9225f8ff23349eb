import { useEffect } from 'react';
import { registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import { useServerRecord } from '@/core/screen/useServerRecord';
import { useLatest } from '@/platform/useLatest';
import { readConversationUpdate } from './chatAnswers';
import type { ChatConversation, ChatConversationUpdate } from './chatRecords';
import { chatService } from './chatService';
import { useTripContactUnreadStore } from './tripContactUnreadStore';

/** The list as it was last shown. Without a connection, the user can still open the conversations that the phone knows. */
let lastKnown: ChatConversation[] | null = null;
registerAccountCacheClearer(() => {
  lastKnown = null;
});

export function useChatList() {
  const list = useServerRecord<ChatConversation[]>({
    subject: 'conversation-list',
    read: ({ signal }) => chatService.listConversations(signal),
    known: () => lastKnown,
    failure: { title: 'Chưa tải được tin nhắn', text: 'Không tải được tin nhắn.' },
    events: {
      'chat:conversationUpdated'(event): boolean {
        const update = readConversationUpdate(event);
        const changed = update && withUpdate(lastKnown ?? [], update);
        if (!changed) return true;
        lastKnown = changed; // another event may come before the list is drawn
        list.take(changed);
        return !isUpToDate.current;
      },
    },
  });
  const isUpToDate = useLatest(!list.loading && list.error === null);
  useEffect(() => {
    lastKnown = list.value;
  }, [list.value]);

  return {
    /** Null until they have been read. */
    conversations: list.value,
    loading: list.loading,
    failed: list.error !== null,
    retry: list.refresh,
    markAllRead,
  };
}

/** The list after an event, the latest conversation first. Null if it does not have the conversation. */
function withUpdate(rows: ChatConversation[], update: ChatConversationUpdate): ChatConversation[] | null {
  const row = rows.find(({ id }) => id === update.conversationId);
  if (!row) return null;
  const changed = {
    ...row,
    lastMessageAt: update.lastMessageAt ?? row.lastMessageAt,
    lastMessage: update.lastMessage ?? row.lastMessage,
    canSend: row.canSend && !update.closedAt,
  };
  return rows
    .map((other) => (other === row ? changed : other))
    .sort((a, b) => Date.parse(b.lastMessageAt) - Date.parse(a.lastMessageAt));
}

async function markAllRead(signal: AbortSignal) {
  const { receipts } = await chatService.markAllRead(signal);
  useTripContactUnreadStore.getState().applyReadReceipts(receipts);
}
