import { fieldsOf, textIn } from '@/core/api/answerFields';
import { serverNow } from '@/core/api/serverClock';
import { type NotificationData, readNotificationData } from './notificationData';

/** One notification of the inbox. */
export interface AppNotification {
  id: string;
  type: string;
  title: string;
  body: string;
  data: NotificationData;
  /** Null if unread. */
  readAt: string | null;
  createdAt: string;
  recipientRole: 'DRIVER' | 'RIDER';
  rideId: string | null;
}

declare module '@/core/screen/routes' {
  interface RouteRecords {
    notification: AppNotification;
  }
}

/** Reads a notification from an answer or an event. Null without an id. Any other invalid field is left empty. */
export function readNotification(value: unknown): AppNotification | null {
  const record = fieldsOf(value);
  const text = (field: string) => textIn(record[field]) ?? '';
  const id = textIn(record.id);
  if (!id) return null;
  return {
    id,
    type: text('type'),
    title: text('title'),
    body: text('body'),
    data: readNotificationData(record.data),
    readAt: textIn(record.readAt),
    createdAt: text('createdAt'),
    recipientRole: record.recipientRole === 'DRIVER' ? 'DRIVER' : 'RIDER',
    rideId: textIn(record.rideId),
  };
}

type Kind = Pick<AppNotification, 'type' | 'data'>;

/** Changes of a ride. They count for the badge of the history, and are not listed in the inbox. */
export const RIDE_ACTIVITY_NOTIFICATION_TYPES: readonly string[] = [
  'RIDE_CANCELLED',
  'RIDE_STATUS_UPDATED',
  'PICKUP_CHANGED',
  'DROPOFF_CHANGED',
];

const SILENT_TYPES = [
  'REGISTRATION_COMPLETED',
  'VOUCHER_REFERRAL',
  'REFERRAL_COMMISSION_PAID',
  'RIDE_SCHEDULED_CREATED',
  'RIDE_SCHEDULED_DISPATCHING',
  'DROPOFF_CHANGED',
];
const SOUNDING_STATUSES = ['ACCEPTED', 'ARRIVED', 'ARRIVED_DROPOFF'];
const PICKUP_WARNING_LIFE_MS = 30 * 60_000;

/** A search that found no driver does not count: the rider reads about it in the inbox. */
export const isRideActivityNotification = ({ type, data }: Kind): boolean =>
  RIDE_ACTIVITY_NOTIFICATION_TYPES.includes(type) &&
  !(type === 'RIDE_STATUS_UPDATED' && data.type === 'RIDE_SEARCH_FAILED');

/** Chats have screens of their own. */
export const isInboxExcludedNotification = (notification: Kind): boolean =>
  notification.type === 'CHAT_MESSAGE' || isRideActivityNotification(notification);

export function shouldPlayInboxSound({ type, data }: Kind): boolean {
  if (type === 'RIDE_STATUS_UPDATED') return SOUNDING_STATUSES.includes(data.status ?? '');
  return !SILENT_TYPES.includes(type);
}

/** When a driver's warning about a waiting rider expires, in epoch ms. Null if the notification never expires. */
export function notificationExpiryAt({ recipientRole, type, data, createdAt }: AppNotification): number | null {
  const isWarning = recipientRole === 'DRIVER' && type === 'ADMIN_MESSAGE' && data.type === 'PICKUP_TIMEOUT_WARNING';
  const expiry = Date.parse(createdAt) + PICKUP_WARNING_LIFE_MS;
  return isWarning && !Number.isNaN(expiry) ? expiry : null;
}

export function isNotificationExpired(notification: AppNotification, now = serverNow()): boolean {
  const expiry = notificationExpiryAt(notification);
  return expiry !== null && expiry <= now;
}
