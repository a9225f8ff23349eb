import {
  flag,
  isRecord,
  list,
  type Readers,
  readFields,
  readText,
  record,
  requiredText,
  text,
  time,
} from '@/core/api/readFields';

export type SupportStatus = 'RECEIVED' | 'IN_PROGRESS' | 'NEEDS_INFO' | 'RESOLVED' | 'CLOSED';

export interface SupportMessage {
  id: string;
  /** "ADMIN" is the support team, anybody else the user. */
  sender: string;
  body: string;
  createdAt?: string | null;
}

/** The stops of the ride that a ticket is about. */
interface TicketRide {
  pickupAddress?: string | null;
  intermediateDestinationAddress?: string | null;
  dropoffAddress?: string | null;
}

/** A question to the support team about one ride or one parcel, with its conversation. */
export interface SupportTicket {
  id: string;
  rideId?: string | null;
  deliveryId?: string | null;
  status: SupportStatus;
  urgent?: boolean | null;
  subject: string;
  createdAt?: string | null;
  /** The latest answer of the support team. */
  adminReply?: string | null;
  /** The oldest first. */
  messages?: SupportMessage[] | null;
  ride?: TicketRide | null;
  /** Whether the user found the help useful. Empty until they have said so. */
  feedbackHelpful?: boolean | null;
  feedbackComment?: string | null;
}

export interface TicketPage {
  tickets: SupportTicket[];
  nextCursor: string | null;
}

const MESSAGE: Readers<SupportMessage> = {
  id: requiredText,
  sender: requiredText,
  body: requiredText,
  createdAt: time,
};

const TICKET: Readers<SupportTicket> = {
  id: requiredText,
  rideId: text,
  deliveryId: text,
  status: requiredText,
  urgent: flag,
  subject: requiredText,
  createdAt: time,
  adminReply: text,
  messages: list(readMessage),
  ride: record<TicketRide>({ pickupAddress: text, intermediateDestinationAddress: text, dropoffAddress: text }),
  feedbackHelpful: flag,
  feedbackComment: text,
};

/** Null if the answer holds no ticket. */
export function readTicket(value: unknown): SupportTicket | null {
  return isRecord(value) && readText(value.id) ? readFields(value, TICKET) : null;
}

export function readMessage(value: unknown): SupportMessage | null {
  return isRecord(value) && readText(value.id) ? readFields(value, MESSAGE) : null;
}
