// Notifications as they are made: kept for the inbox, and sent at once.
import { randomUUID } from 'node:crypto';
import type { Account } from './accounts.ts';
import { timeText } from './clock.ts';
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

const state = keep('notices', () => ({ notices: new Map<string, Notice[]>() })); // by account, latest last

export const noticesOf = (account: Account): readonly Notice[] => state.notices.get(account.id) ?? [];

export function notify(
  account: Account,
  fields: Pick<Notice, 'type' | 'title' | 'body'> & Partial<Pick<Notice, 'data' | 'rideId'>>,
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
