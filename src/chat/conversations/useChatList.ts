import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { followSocket } from '@/core/api/followSocket';
import { registerAccountCacheClearer } from '@/core/api/memoryReadCache';
import { readConversationUpdate } from './chatAnswers';
import type { ChatConversation, ChatConversationUpdate } from './chatRecords';
import { chatFailureText } from './chatRequestError';
import { chatService, newestFirst } from './chatService';
import { useTripContactUnreadStore } from './tripContactUnreadStore';
import { useNewestLoad } from './useNewestLoad';

/** As the list was last shown. Without a connection it still leads to the conversations that the phone knows. */
let lastKnown: ChatConversation[] = [];
registerAccountCacheClearer(() => {
  lastKnown = [];
});

/** The user's conversations: read on each visit, and changed as the server tells. */
export function useChatList() {
  const [conversations, setConversations] = useState(lastKnown);
  const latest = useRef(conversations); // events may follow one another before the next draw
  const show = useCallback((rows: ChatConversation[]) => {
    latest.current = rows;
    lastKnown = rows;
    setConversations(rows);
  }, []);
  const { loading, failed, load } = useNewestLoad('conversation-list', explainFailure);

  const read = useCallback(
    ({ force = false, quiet = false } = {}) =>
      load(async (visit) => {
        const rows = await chatService.listConversations({ force, signal: visit.signal });
        if (visit.isCurrent()) show(rows);
        return true;
      }, quiet),
    [load, show],
  );
  useFocusEffect(useCallback(() => void read(), [read]));

  const applyUpdate = useEffectEvent((payload: unknown) => {
    const update = readConversationUpdate(payload);
    if (!update) return;
    const row = latest.current.find(({ id }) => id === update.conversationId);
    if (!row) {
      return void read({ force: true, quiet: true });
    }
    const changes = changesOf(update, row);
    show(newestFirst(latest.current.map((other) => (other === row ? { ...row, ...changes } : other))));
    chatService.patchCachedConversation(row.id, changes);
  });
  const catchUp = useEffectEvent(() => read({ force: true, quiet: true }));
  useEffect(() => followSocket({ 'chat:conversationUpdated': applyUpdate }, catchUp), []);

  return { conversations, loading, failed, retry: () => read({ force: true }), markAllRead };
}

const changesOf = (
  { conversationId: _, contactRevision: __, ...changes }: ChatConversationUpdate,
  row: ChatConversation,
) => ({
  ...changes,
  canSend: row.canSend && !changes.closedAt,
});

async function markAllRead(signal: AbortSignal) {
  const { receipts } = await chatService.markAllRead(signal);
  useTripContactUnreadStore.getState().applyReadReceipts(receipts);
}

const explainFailure = (error: unknown) => ({
  title: 'Chưa tải được tin nhắn',
  text: chatFailureText(error, 'Không tải được tin nhắn.'),
});
