/*
 * Feeds socket events and cached chat messages into the store of one open conversation. Each
 * handler reads its untyped payload first, drops what concerns another conversation or ride, and
 * changes the view through the functions of `threadView.ts`. New messages take two steps: the
 * socket handler hands them to `chatService`, and only the `followMessages` subscription puts them
 * into the view.
 */
import { fieldsOf, textIn } from '@/core/api/answerFields';
import { followSocket } from '@/core/api/followSocket';
import { appState } from '@/platform/appState';
import { isViewingConversation } from '../conversations/activeChatFocus';
import { readChatMessageEvent, readContactBlock, readConversationUpdate } from '../conversations/chatAnswers';
import { chatService } from '../conversations/chatService';
import { withMessage } from '../conversations/mergeChatMessages';
import { markThreadRead } from './loadThread';
import type { ThreadStore } from './threadStore';
import { closedThread, withContactUpdate, withDriver, withEndedRide } from './threadView';

const RIDE_IS_OVER = ['ARRIVED_DROPOFF', 'COMPLETED', 'CANCELLED'];

/**
 * Keeps an open conversation up to date. `readAnew` is called if an event does not tell everything, or some were
 * missed. Returns the function that stops this.
 */
export function followThreadEvents(thread: ThreadStore, readAnew: () => void): () => void {
  // Asks the store at each event, because a conversation opened through its ride may learn its id
  // later. While the id is null, nothing matches.
  const isThis = (conversationId: string) => conversationId === thread.getState().conversationId;

  const onMessage = (payload: unknown) => {
    const event = readChatMessageEvent(payload);
    if (!event || !isThis(event.conversationId)) return;
    chatService.cacheIncomingMessage(event.message);
    if (isViewingConversation(event.conversationId) && appState() === 'active') markThreadRead(thread, event.message);
  };

  const onConversation = (payload: unknown) => {
    const update = readConversationUpdate(payload);
    // Only the closing matters here. If the update has no revision, `closedThread` takes one above
    // the known: 4 becomes 5.
    if (update?.closedAt && isThis(update.conversationId)) {
      thread.change((view) => closedThread(view, update.contactRevision));
    }
  };

  const onContactBlock = (payload: unknown) => {
    const update = readContactBlock(payload);
    const { conversationId, rideId } = fieldsOf(payload);
    const view = thread.getState();
    // An id rules the event out only if both sides know it and they differ. The parties are
    // compared afterwards, in `withContactUpdate`.
    const isAboutAnother = (named: unknown, known: string | null) =>
      Boolean(named) && known !== null && named !== known;
    if (!update || isAboutAnother(conversationId, view.conversationId) || isAboutAnother(rideId, view.rideId)) return;
    thread.change(() => withContactUpdate(view, update));
  };

  const onRide = (payload: unknown) => {
    const { id, status, driverId, driver } = fieldsOf(payload);
    const view = thread.getState();
    if (id !== view.rideId) return;
    // Comes before the look at the driver: an ended ride needs no new reading for a changed
    // driver.
    if (RIDE_IS_OVER.includes(String(status))) return thread.change(withEndedRide);
    const driverName = textIn(fieldsOf(driver).name);
    // A missing `driverId` says nothing about the driver, while null means that there is none.
    // `withDriver` returns the same object if nothing changes, so the comparison below can go by
    // identity.
    const changed = driverId === undefined ? view : withDriver(view, textIn(driverId), driverName);
    if (changed === view) return;
    thread.change(() => changed);
    readAnew();
  };

  // Includes messages from this phone: the server may confirm one after the user has left and come back.
  const stopFollowing = chatService.followMessages((message) => {
    if (isThis(message.conversationId)) thread.change((view) => withMessage(view, message));
  });
  const leaveSocket = followSocket(
    {
      'chat:message': onMessage,
      'chat:conversationUpdated': onConversation,
      'chat:contactUpdated': onContactBlock,
      'ride:updated': onRide,
    },
    readAnew,
  );
  return () => {
    stopFollowing();
    leaveSocket();
  };
}
