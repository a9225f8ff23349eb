import { createStore, type StoreApi } from 'zustand';
import type { AppRoutes } from '@/core/screen/routes';
import { chatService } from '../conversations/chatService';
import { newThreadView, type ThreadView, withThread } from './threadView';

/** The conversation of one visit. Read the state again after each `await`. */
export interface ThreadStore extends StoreApi<ThreadView> {
  change(change: (view: ThreadView) => ThreadView): void;
}

/** Starts with the last known copy of the conversation, if there is one. */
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
    // The driver in the copy may be a former one, so the name from the route stays.
    copy ? { ...withThread(view, copy, view), parties: null } : view,
  );
  return { ...store, change: (change) => store.setState(change) };
}
