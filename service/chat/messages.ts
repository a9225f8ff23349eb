// Adds messages to a conversation, and tells the apps of both sides.
import { randomUUID } from 'node:crypto';
import { type Account, accountById } from '../base/accounts.ts';
import { now, timeText } from '../base/clock.ts';
import { notify } from '../base/notices.ts';
import { sendEvent } from '../base/sockets.ts';
import type { Ride } from '../rides/ride.ts';
import { type Conversation, conversationOfRide, type Message, partiesOf, sideOf } from './conversation.ts';

type Content = Omit<Message, 'id' | 'createdAt' | 'driverId' | 'senderRole'>;

/** An ended call. */
interface EndedCall {
  id: string;
  callerRole: 'RIDER' | 'DRIVER';
  /** Null if the two never talked. */
  talkedSec: number | null;
  /** The called party declined, so they did not miss the call. */
  isDeclined?: boolean;
}

export const photo = (picturePath: string) => ({ kind: 'IMAGE' as const, body: 'Hình ảnh', picturePath });

export const sharedPlace = (latitude: number, longitude: number) => ({
  kind: 'LOCATION' as const,
  body: 'Vị trí',
  attachment: { latitude, longitude },
});

/** Stores a message of one party, sends it to both, and notifies the other. */
export function post(account: Account, conversation: Conversation, content: Content): Message {
  const message = store(conversation, { ...content, senderRole: sideOf(account) });
  announce(conversation, message, sideOf(account));
  return message;
}

/** Adds the entry of an ended call to the conversation. A party who has missed the call also gets a notification. */
export function writeCallLine(ride: Ride, call: EndedCall) {
  const conversation = conversationOfRide(ride);
  const message = store(conversation, callLine(call));
  announce(conversation, message, message.missedCallFrom ?? null);
}

export const callLine = ({ id, callerRole, talkedSec, isDeclined }: EndedCall) => ({
  id: `call-${id}`,
  senderRole: 'SYSTEM' as const,
  kind: 'TEXT' as const,
  body: talkedSec === null ? MISSED_CALL[callerRole] : `Cuộc gọi đã kết thúc · ${minutesAndSeconds(talkedSec)}`,
  ...(talkedSec === null && !isDeclined ? { missedCallFrom: callerRole } : {}),
});

const MISSED_CALL = { DRIVER: 'Cuộc gọi nhỡ từ tài xế', RIDER: 'Cuộc gọi nhỡ từ khách' };

const minutesAndSeconds = (seconds: number) =>
  `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`;

/** Adds a message at the end. Sends no events. */
export function store(
  conversation: Conversation,
  content: Omit<Message, 'id' | 'createdAt' | 'driverId'> & { id?: string },
  atMs = now(),
): Message {
  const { messages, driverId } = conversation;
  const latest = messages.at(-1);
  // Each message gets a time of its own. Two with the same time would be sorted by their random ids.
  const createdAt = timeText(latest ? Math.max(atMs, Date.parse(latest.createdAt) + 1) : atMs);
  const message: Message = { id: randomUUID(), ...content, createdAt, driverId: driverId ?? '' };
  messages.push(message);
  return message;
}

/** Sends the message to both apps. If `from` is not null, the other side also gets a notification. */
function announce(conversation: Conversation, message: Message, from: 'RIDER' | 'DRIVER' | null) {
  const { id: conversationId, rideId } = conversation;
  const { kind, body, createdAt: lastMessageAt } = message;
  for (const account of partiesOf(conversation)) {
    sendEvent(account, 'chat:message', { conversationId, rideId, message: messageView(conversation, message) });
    sendEvent(account, 'chat:conversationUpdated', { conversationId, lastMessageAt, lastMessage: { kind, body } });
  }
  const [senderId, receiverId] =
    from === 'DRIVER' ? [conversation.driverId, conversation.riderId] : [conversation.riderId, conversation.driverId];
  const receiver = from && receiverId !== null ? accountById(receiverId) : null;
  if (!receiver) return;
  const sender = senderId === null ? null : accountById(senderId);
  const title = sender?.name ?? (from === 'DRIVER' ? 'Tài xế' : 'Khách hàng');
  notify(receiver, { type: 'CHAT_MESSAGE', title, body, rideId, data: { conversationId, rideId } });
}

/** A message as clients read it. */
export const messageView = (
  { id: conversationId }: Conversation,
  { id, senderRole, kind, body, attachment, clientRequestId, createdAt }: Message,
) => ({ id, conversationId, senderRole, kind, body, attachment, clientRequestId, createdAt });
