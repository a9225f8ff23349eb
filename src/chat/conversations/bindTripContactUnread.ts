import type { Socket } from 'socket.io-client';
import { appState, onAppState } from '@/platform/appState';
import { readChatMessageEvent } from './chatAnswers';
import { chatService } from './chatService';
import { useTripContactUnreadStore } from './tripContactUnreadStore';

/**
 * Counts messages that arrive over the socket. After each reconnection and each return to the app, reads the counts
 * again, because messages may have been missed. Returns the function that stops this.
 */
export function bindTripContactUnread(socket: Socket): () => void {
  const onMessage = (payload: unknown) => {
    const event = readChatMessageEvent(payload);
    if (!event) return;
    chatService.cacheIncomingMessage(event.message);
    useTripContactUnreadStore.getState().receive(event.message, event.rideId);
  };
  const catchUp = () => {
    if (appState() === 'active') useTripContactUnreadStore.getState().refreshWatched();
  };

  socket.on('chat:message', onMessage).on('connect', catchUp);
  const stopListening = onAppState((state) => {
    if (state === 'active') catchUp();
    else useTripContactUnreadStore.getState().stopRefreshing();
  });
  if (socket.connected) catchUp();
  return () => {
    socket.off('chat:message', onMessage).off('connect', catchUp);
    stopListening();
  };
}
