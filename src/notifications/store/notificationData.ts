import { fieldsOf, rowsIn, textIn } from '@/core/api/answerFields';

/** What a notification says besides its texts, in the inbox and on the phone's own list. Any of it may be missing. */
export interface NotificationData {
  /** The kind of the notification, in pushes: what `type` is in the inbox. */
  notificationType?: string;
  /** The notification of the inbox that a push repeats. */
  notificationId?: string;
  type?: string;
  status?: string;
  screen?: string;
  rideId?: string;
  offerId?: string;
  conversationId?: string;
  peerName?: string;
  callId?: string;
  supportTicketId?: string;
  deliveryId?: string;
  deliveryOfferId?: string;
  imageUrl?: string;
  registrationSection?: string;
  fieldKeys?: string[];
}

const TEXTS = [
  'notificationType',
  'notificationId',
  'type',
  'status',
  'screen',
  'rideId',
  'offerId',
  'conversationId',
  'peerName',
  'callId',
  'supportTicketId',
  'deliveryId',
  'deliveryOfferId',
  'imageUrl',
  'registrationSection',
] as const satisfies (keyof NotificationData)[];

/** The known keys of a data block from outside. An empty text says nothing, and another type costs that key alone. */
export function readNotificationData(value: unknown): NotificationData {
  const record = fieldsOf(value);
  const texts = TEXTS.filter((key) => textIn(record[key]));
  const { fieldKeys } = record;
  return {
    ...Object.fromEntries(texts.map((key) => [key, record[key]])),
    ...(Array.isArray(fieldKeys) && { fieldKeys: rowsIn(fieldKeys, textIn) }),
  };
}
