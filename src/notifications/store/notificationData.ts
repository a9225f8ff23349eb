import { fieldsOf, rowsIn, textIn } from '@/core/api/answerFields';

/** The data of a notification in the inbox, or of a push. Any field may be missing. */
export interface NotificationData {
  /** In a push: the `type` that the notification has in the inbox. */
  notificationType?: string;
  /** The notification of the inbox that a push repeats. */
  notificationId?: string;
  /** A more exact kind, such as RIDE_SEARCH_FAILED. Not the `type` of the notification itself. */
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

/** Reads the known fields of a data block. Empty texts and values of another type are left out. */
export function readNotificationData(value: unknown): NotificationData {
  const record = fieldsOf(value);
  const texts = TEXTS.filter((key) => textIn(record[key]));
  const { fieldKeys } = record;
  return {
    ...Object.fromEntries(texts.map((key) => [key, record[key]])),
    ...(Array.isArray(fieldKeys) && { fieldKeys: rowsIn(fieldKeys, textIn) }),
  };
}
