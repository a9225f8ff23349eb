// How answers and events change an open conversation.
import type { ChatMessage, ChatThread, OpenedConversation } from '../conversations/chatRecords';
import {
  type ContactBlock,
  type ContactBlockUpdate,
  EMPTY_CONTACT_BLOCK,
  isAboutSameParties,
  newerContactBlock,
  type Parties,
} from '../conversations/contactBlock';
import { mergeChatMessages } from '../conversations/mergeChatMessages';

export interface ThreadView {
  /** The messages are known, at least from an earlier visit. */
  isRead: boolean;
  conversationId: string | null;
  rideId: string | null;
  peerName: string | null;
  peerPhone: string | null;
  /** The ride has another driver: the conversation must be opened again to learn their phone number. */
  driverChanged: boolean;
  /** Oldest first. */
  messages: ChatMessage[];
  canSend: boolean;
  /**
   * Rises whenever an event tells that the conversation has ended. An answer from before that must not open it again.
   */
  endings: number;
  reportedAt: string | null;
  contactBlock: ContactBlock;
  /** Whom the block is about. Null until the server has told; blocking is not offered before. */
  parties: Parties | null;
}

/** The state before anything is read. */
export const newThreadView = (
  known: Pick<ThreadView, 'conversationId' | 'rideId' | 'peerName' | 'peerPhone'>,
): ThreadView => ({
  ...known,
  isRead: false,
  driverChanged: false,
  messages: [],
  canSend: false,
  endings: 0,
  reportedAt: null,
  contactBlock: EMPTY_CONTACT_BLOCK,
  parties: null,
});

/** `before`: the view when the request was sent. */
export function withOpenedConversation(
  view: ThreadView,
  { conversationId, canSend, reportedAt, peerPhone }: OpenedConversation,
  before: ThreadView,
): ThreadView {
  return {
    ...view,
    conversationId,
    canSend: view.endings === before.endings ? canSend : view.canSend,
    reportedAt,
    peerPhone: peerPhone ?? view.peerPhone,
    driverChanged: false,
  };
}

/** The thread as it was read, and the messages that came since `before`. Older messages that it lacks were removed. */
export function withThread(view: ThreadView, thread: ChatThread, before: ThreadView): ThreadView {
  const known = new Set(before.messages.map(({ id }) => id));
  const { contactBlock, messages } = thread;
  return {
    // If the driver has changed while the phone was offline, their name comes when the conversation is opened again.
    ...(contactBlock ? withDriver(view, contactBlock.driverId || null, null) : view),
    isRead: true,
    rideId: thread.rideId ?? view.rideId,
    messages: mergeChatMessages(
      messages,
      view.messages.filter(({ id }) => !known.has(id)),
    ),
    canSend: view.endings === before.endings ? thread.canSend : view.canSend,
    reportedAt: thread.reportedAt,
    ...(contactBlock && {
      contactBlock: isAboutSameParties(view.parties, contactBlock)
        ? newerContactBlock(view.contactBlock, contactBlock)
        : contactBlock,
      parties: { riderId: contactBlock.riderId, driverId: contactBlock.driverId },
    }),
  };
}

/** Applies a new state of the block, if it is about the same two people. */
export const withContactUpdate = (view: ThreadView, update: ContactBlockUpdate): ThreadView =>
  isAboutSameParties(view.parties, update)
    ? { ...view, contactBlock: newerContactBlock(view.contactBlock, update) }
    : view;

/** The ride has another driver, or none (null). Name and phone number of the former one are removed at once. */
export function withDriver(view: ThreadView, driverId: string | null, peerName: string | null): ThreadView {
  const { parties } = view;
  if (!parties || parties.driverId === (driverId ?? '')) return view;
  return {
    ...view,
    parties: { ...parties, driverId: driverId ?? '' },
    peerName,
    peerPhone: null,
    driverChanged: driverId !== null,
  };
}

/** Closes the conversation because the ride is over. Only a later answer can open it again. */
export const withEndedRide = (view: ThreadView): ThreadView => ({
  ...view,
  canSend: false,
  endings: view.endings + 1,
});

/** The server has closed the conversation. That also ends the blocks. */
export function closedThread(view: ThreadView, contactRevision?: number): ThreadView {
  const known = view.contactBlock.contactRevision;
  return {
    ...withEndedRide(view),
    contactBlock: { ...EMPTY_CONTACT_BLOCK, contactRevision: Math.max(known, contactRevision ?? known + 1) },
  };
}
