// Notifications: each one is stored for the inbox and sent to the account's open apps.
import { randomUUID } from 'node:crypto';
import type { Account } from './accounts.ts';
import { now, timeText } from './clock.ts';
import { sendEvent } from './sockets.ts';
import { keep } from './state.ts';

export interface Notice {
  id: string;
  type: string;
  title: string;
  body: string;
  data?: Record<string, unknown>;
  rideId: string | null;
  readAt: string | null;
  createdAt: string;
  recipientRole: 'DRIVER' | 'RIDER';
}

type Choice = (notice: Notice) => boolean;

const ACTIVITY_TYPES = ['RIDE_CANCELLED', 'RIDE_STATUS_UPDATED', 'PICKUP_CHANGED', 'DROPOFF_CHANGED'];
const PICKUP_WARNING_LIFE_MS = 30 * 60_000;

const state = keep('notices', () => ({ notices: new Map<string, Notice[]>() })); // by account, latest last

export const noticesOf = (account: Account): Notice[] =>
  (state.notices.get(account.id) ?? []).filter((notice) => !isOver(notice));

export function notify(
  account: Account,
  fields: Pick<Notice, 'type' | 'title' | 'body'> & Partial<Pick<Notice, 'data' | 'rideId' | 'readAt' | 'createdAt'>>,
): Notice {
  const notice: Notice = {
    id: randomUUID(),
    rideId: null,
    readAt: null,
    createdAt: timeText(),
    recipientRole: account.role === 'driver' ? 'DRIVER' : 'RIDER',
    ...fields,
  };
  const notices = state.notices.get(account.id) ?? [];
  notices.push(notice);
  state.notices.set(account.id, notices);
  sendEvent(account, 'notification:new', notice);
  return notice;
}

/** Marks notifications as read. Those that were read before keep their time. */
export function readNotices(account: Account, chosen: Choice) {
  for (const notice of noticesOf(account)) if (chosen(notice)) notice.readAt ??= timeText();
}

/** Removes the notifications of a ride's chat from an account that has lost access to that chat. */
export function dropChatNotices(account: Account, rideId: string) {
  const notices = state.notices.get(account.id) ?? [];
  const kept = notices.filter((notice) => !isChat(notice) || notice.rideId !== rideId);
  if (kept.length === notices.length) return;
  state.notices.set(account.id, kept);
  sendEvent(account, 'notification:chat-cleared', { rideId });
}

export const isChat: Choice = ({ type }) => type === 'CHAT_MESSAGE';

/** Whether a notification is counted at the ride history instead of the inbox. A failed search counts at the inbox. */
export const isActivity: Choice = ({ type, data }) =>
  ACTIVITY_TYPES.includes(type) && !(type === 'RIDE_STATUS_UPDATED' && data?.type === 'RIDE_SEARCH_FAILED');

const isOver: Choice = ({ recipientRole, data, createdAt }) =>
  recipientRole === 'DRIVER' &&
  data?.type === 'PICKUP_TIMEOUT_WARNING' &&
  Date.parse(createdAt) + PICKUP_WARNING_LIFE_MS <= now();
