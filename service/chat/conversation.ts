// The conversations. Each ride has one, between its rider and its present driver.
import { randomUUID } from 'node:crypto';
import { type Account, accountById } from '../base/accounts.ts';
import { timeText } from '../base/clock.ts';
import { dropChatNotices } from '../base/notices.ts';
import { refuse } from '../base/refusal.ts';
import { sendEvent } from '../base/sockets.ts';
import { keep } from '../base/state.ts';
import { findRide, followRides, isParty, type Ride } from '../rides/ride.ts';

/** The position of a message in the conversation. */
export interface Cursor {
  id: string;
  createdAt: string;
}

export interface Message extends Cursor {
  senderRole: 'RIDER' | 'DRIVER' | 'SYSTEM';
  kind: 'TEXT' | 'IMAGE' | 'LOCATION';
  body: string;
  attachment?: { latitude: number; longitude: number };
  clientRequestId?: string;
  /** The ride's driver when it was written. Other drivers do not see it. */
  driverId: string;
  /** For a photo only. */
  picturePath?: string;
  /** For the entry of a missed call only: the side that called. */
  missedCallFrom?: 'RIDER' | 'DRIVER';
}

export interface Conversation {
  id: string;
  rideId: string;
  riderId: string;
  driverId: string | null;
  /** The drivers who no longer have the ride, and since when. They can still read the conversation. */
  formerDrivers: Map<string, string>;
  createdAt: string;
  closedAt: string | null;
  messages: Message[];
  /** By account: the last message that it has read. */
  readThrough: Map<string, Cursor>;
  reportedAt: Map<string, string>;
  blockedBy: Set<string>;
  contactRevision: number;
}

const state = keep('chat', () => ({
  conversations: new Map<string, Conversation>(),
  byRide: new Map<string, Conversation>(),
}));

/** The ride's conversation. Makes it if there is none yet. */
export function conversationOfRide(ride: Ride): Conversation {
  const known = state.byRide.get(ride.id);
  if (known) return known;
  const conversation: Conversation = {
    id: randomUUID(),
    rideId: ride.id,
    riderId: ride.riderId,
    driverId: ride.driverId,
    formerDrivers: new Map(),
    createdAt: timeText(),
    closedAt: hasEnded(ride) ? (ride.arrivedDropoffAt ?? timeText()) : null,
    messages: [],
    readThrough: new Map(),
    reportedAt: new Map(),
    blockedBy: new Set(),
    contactRevision: 0,
  };
  state.conversations.set(conversation.id, conversation);
  state.byRide.set(ride.id, conversation);
  return conversation;
}

/** The conversation, if the account has or had a part in it. */
export function conversationOf(account: Account, id: string): Conversation {
  const conversation = state.conversations.get(id);
  return conversation && isMember(account, conversation) ? conversation : refuse(404, 'Không tìm thấy hội thoại.');
}

/** The ride's conversation, or null if there is none or the account has no part in it. */
export function findConversation(account: Account, rideId: string): Conversation | null {
  const conversation = state.byRide.get(rideId);
  return conversation && isMember(account, conversation) ? conversation : null;
}

export const conversationsOf = (account: Account) =>
  [...state.conversations.values()].filter((conversation) => isMember(account, conversation));

const isMember = ({ id }: Account, { riderId, driverId, formerDrivers }: Conversation) =>
  id === riderId || id === driverId || formerDrivers.has(id);

export const sideOf = ({ role }: Account) => (role === 'driver' ? 'DRIVER' : 'RIDER');

export function peerOf({ role }: Account, { riderId, driverId }: Conversation) {
  const peerId = role === 'driver' ? riderId : driverId;
  return peerId === null ? null : accountById(peerId);
}

export const messagesFor = ({ id, role }: Account, { messages }: Conversation) =>
  role === 'rider' ? messages : messages.filter((message) => message.driverId === id);

export const closedAtFor = ({ id }: Account, { closedAt, formerDrivers }: Conversation) =>
  closedAt ?? formerDrivers.get(id) ?? null;

/** Whether the conversation is open for the account. Blocks do not count here. */
export const canSend = (account: Account, conversation: Conversation) =>
  closedAtFor(account, conversation) === null && conversation.driverId !== null;

/** Why the account can neither write to the other party nor call them now, or null if it can. */
export function whyNoContact(account: Account, conversation: Conversation): string | null {
  if (closedAtFor(account, conversation) !== null) return 'Hội thoại của chuyến này đã kết thúc.';
  if (conversation.driverId === null) return 'Chuyến đi chưa có tài xế.';
  if (conversation.blockedBy.has(account.id)) return 'Bạn đã chặn liên hệ trong chuyến này.';
  if (conversation.blockedBy.size > 0) return 'Liên hệ trong chuyến này đang bị chặn.';
  return null;
}

/** The block as one party sees it. */
export function blockFor(account: Account, { riderId, driverId, blockedBy, contactRevision }: Conversation) {
  const peerId = account.role === 'driver' ? riderId : driverId;
  return {
    riderId,
    driverId: driverId ?? '',
    blockedByMe: blockedBy.has(account.id),
    blockedByPeer: peerId !== null && blockedBy.has(peerId),
    contactBlocked: blockedBy.size > 0,
    contactRevision,
  };
}

export function setBlocked(account: Account, conversation: Conversation, blocked: boolean) {
  const { blockedBy } = conversation;
  if (blockedBy.has(account.id) === blocked) return;
  if (blocked) blockedBy.add(account.id);
  else blockedBy.delete(account.id);
  conversation.contactRevision += 1;
  tellOfBlock(conversation);
}

function tellOfBlock(conversation: Conversation) {
  const { id: conversationId, rideId } = conversation;
  for (const account of partiesOf(conversation)) {
    sendEvent(account, 'chat:contactUpdated', { ...blockFor(account, conversation), conversationId, rideId });
  }
}

export const partiesOf = ({ riderId, driverId }: Conversation) =>
  [riderId, driverId].map((id) => (id === null ? null : accountById(id))).filter((account) => account !== null);

const hasEnded = ({ status }: Ride) => ['ARRIVED_DROPOFF', 'COMPLETED', 'CANCELLED'].includes(status);

followRides((ride) => {
  const conversation = state.byRide.get(ride.id);
  if (!conversation) return;
  if (conversation.driverId !== ride.driverId) changeDriver(conversation, ride.driverId);
  if (conversation.closedAt === null && hasEnded(ride)) close(conversation);
});

function changeDriver(conversation: Conversation, driverId: string | null) {
  const { id: conversationId, driverId: formerId, formerDrivers, blockedBy } = conversation;
  const former = formerId === null ? null : accountById(formerId);
  if (former) {
    const closedAt = timeText();
    formerDrivers.set(former.id, closedAt);
    sendEvent(former, 'chat:conversationUpdated', { conversationId, closedAt });
    dropChatNotices(former, conversation.rideId);
  }
  if (driverId !== null) formerDrivers.delete(driverId);
  conversation.driverId = driverId;
  if (blockedBy.size === 0) return;
  blockedBy.clear();
  conversation.contactRevision += 1;
  tellOfBlock(conversation);
}

function close(conversation: Conversation) {
  conversation.closedAt = timeText();
  conversation.blockedBy.clear();
  conversation.contactRevision += 1;
  const { id: conversationId, closedAt, contactRevision } = conversation;
  for (const account of partiesOf(conversation)) {
    sendEvent(account, 'chat:conversationUpdated', { conversationId, closedAt, contactRevision });
  }
}

/** The ride, if the account may open its conversation. */
export function rideToTalkAbout(account: Account, rideId: string): Ride {
  const ride = findRide(rideId);
  return ride && (isParty(account, ride) || findConversation(account, rideId))
    ? ride
    : refuse(404, 'Không tìm thấy chuyến đi.');
}
