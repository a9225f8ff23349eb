import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { answerStatus } from '@/core/api/apiErrors';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import type { AppRoutes } from '@/core/screen/routes';
import { onAppState } from '@/platform/appState';
import { setActiveChatFocus } from '../conversations/activeChatFocus';
import { ChatRequestError, chatFailureText } from '../conversations/chatRequestError';
import { useNewestLoad } from '../conversations/useNewestLoad';
import { loadThread } from './loadThread';
import { followThreadEvents } from './threadEvents';
import { createThreadStore } from './threadStore';

/** The conversation of this screen: read on each visit, each return to the app and each reconnection. */
export function useChatThread(params: AppRoutes['ChatThread']) {
  const [thread] = useState(() => createThreadStore(params));
  const identity = `chat-thread:${params.conversationId ?? params.rideId ?? ''}`;
  const { loading, failed, load } = useNewestLoad(identity, explainFailure);

  const read = useCallback((quiet: boolean) => load((visit) => loadThread(thread, visit), quiet), [thread, load]);

  useFocusEffect(
    useCallback(() => {
      void read(false);
      const stopListening = onAppState((state) => {
        if (state === 'active') void read(true);
        else setActiveChatFocus(null);
      });
      return () => {
        stopListening();
        setActiveChatFocus(null);
      };
    }, [read]),
  );
  useEffect(() => followThreadEvents(thread, () => read(true)), [thread, read]);

  return { thread, view: useStore(thread), loading, failed, read };
}

const explainFailure = (error: unknown) => ({
  title: error instanceof ChatRequestError ? 'Chưa mở được hội thoại' : 'Chưa tải được tin nhắn',
  text: chatFailureText(error, 'Không tải được tin nhắn.'),
  goOn: answerStatus(error) === 404 ? leave : undefined,
});

/** A notification that was left on the phone may speak of another account's conversation: there is nothing to try again. */
function leave() {
  if (rootNavigationRef.isReady() && rootNavigationRef.canGoBack()) rootNavigationRef.goBack();
}
