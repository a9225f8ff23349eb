import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { answerStatus } from '@/core/api/apiErrors';
import { runNetworkAction } from '@/core/network/networkAction';
import { onBackOnline } from '@/core/network/onBackOnline';
import { showQueuedAlert } from '@/core/popups/queuedAlert';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import type { AppRoutes } from '@/core/screen/routes';
import { useFocusedRequestScope } from '@/core/screen/useFocusedRequestScope';
import { useVisit } from '@/core/screen/useVisit';
import { onAppState } from '@/platform/appState';
import { setActiveChatFocus } from '../conversations/activeChatFocus';
import { ChatRequestError, chatFailureText } from '../conversations/chatRequestError';
import { loadThread } from './loadThread';
import { followThreadEvents } from './threadEvents';
import { createThreadStore } from './threadStore';

/**
 * The conversation of this screen. It is read on each visit, each return to the app and each reconnection; only the
 * newest read counts. `read(true)` is one that the user does not wait for: it may take long, and its failure is told
 * only if nothing has been shown yet.
 */
export function useChatThread(params: AppRoutes['ChatThread']) {
  const [thread] = useState(() => createThreadStore(params));
  const subject = `chat-thread:${params.conversationId ?? params.rideId ?? ''}`;
  const begin = useVisit(subject);
  const isOnScreen = useFocusedRequestScope(subject);
  const [failed, setFailed] = useState(false);
  /** "awaited" until the user has seen the messages or the alert about the failure. */
  const outcome = useRef<'awaited' | 'read' | 'failure told'>('awaited');

  const read = useCallback(
    async (isQuiet: boolean) => {
      const visit = begin();
      if (!visit) return;
      const load = () => loadThread(thread, visit);

      const tell = async (error: unknown) => {
        const isCurrent = () => {
          if (visit.isCurrent()) outcome.current = 'failure told';
          return visit.isCurrent(); // If a later read has begun, it tells its own failure.
        };
        const title = error instanceof ChatRequestError ? 'Chưa mở được hội thoại' : 'Chưa tải được tin nhắn';
        const text = chatFailureText(error, 'Không tải được tin nhắn.');
        if (text) await showQueuedAlert(title, text, { isCurrent });
        if (answerStatus(error) === 404 && outcome.current === 'failure told' && isOnScreen()) leave();
      };

      if (!isQuiet) outcome.current = 'awaited';
      setFailed(false);
      try {
        const hasRead = await (isQuiet ? load() : runNetworkAction(visit.signal, load));
        if (hasRead && visit.isCurrent()) outcome.current = 'read';
      } catch (error) {
        if (!visit.isCurrent()) return;
        setFailed(true);
        if (outcome.current === 'awaited') void tell(error);
      }
    },
    [begin, isOnScreen, thread],
  );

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
  useEffect(() => {
    if (failed) return onBackOnline(() => void read(true));
  }, [failed, read]);

  return { thread, view: useStore(thread), failed, read };
}

/**
 * An old notification may belong to another account's conversation. Retrying would be pointless, so the screen closes.
 */
function leave() {
  if (rootNavigationRef.isReady() && rootNavigationRef.canGoBack()) rootNavigationRef.goBack();
}
