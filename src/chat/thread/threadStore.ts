import { createStore, type StoreApi } from 'zustand';
import type { AppRoutes } from '@/core/screen/routes';
import { chatService } from '../conversations/chatService';
import { newThreadView, type ThreadView, withThread } from './threadView';

/** The conversation of one visit. Read the state again after each `await`. */
export interface ThreadStore extends StoreApi<ThreadView> {
  change(change: (view: ThreadView) => ThreadView): void;
}

/** Begins with the last known copy, until the thread is read anew. */
export function createThreadStore({
  conversationId,
  rideId,
  peerName,
  peerPhone,
}: AppRoutes['ChatThread']): ThreadStore {
  const copy = conversationId
    ? chatService.lastKnownThread(conversationId)
    : rideId && chatService.lastKnownThreadOfRide(rideId);
  const view = newThreadView({
    conversationId: conversationId ?? (copy ? copy.conversationId : null),
    rideId: rideId ?? null,
    peerName: peerName ?? null,
    peerPhone: peerPhone ?? null,
  });
  const store = createStore<ThreadView>(() =>
    // The route's name is newer than the copy's driver.
    copy ? { ...withThread(view, copy, view), parties: null } : view,
  );
  return { ...store, change: (change) => store.setState(change) };
}
