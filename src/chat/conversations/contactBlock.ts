import { fieldsOf } from '@/core/api/answerFields';

/** Whether rider and driver of a ride have blocked each other, from the view of one of them. */
export interface ContactBlock {
  blockedByMe: boolean;
  blockedByPeer: boolean;
  /** True if at least one of them has blocked the other. */
  contactBlocked: boolean;
  /** Rises with each change. */
  contactRevision: number;
}

/** A block, and whom it is about: a ride may get another driver. */
export interface ContactBlockUpdate extends ContactBlock {
  riderId: string;
  driverId: string;
}

/** Used until the server has told the real state. */
export const EMPTY_CONTACT_BLOCK: ContactBlock = {
  blockedByMe: false,
  blockedByPeer: false,
  contactBlocked: false,
  contactRevision: 0,
};

export function isContactBlockUpdate(value: unknown): value is ContactBlockUpdate {
  const { riderId, driverId, blockedByMe, blockedByPeer, contactBlocked, contactRevision } = fieldsOf(value);
  return (
    typeof riderId === 'string' &&
    typeof driverId === 'string' &&
    typeof blockedByMe === 'boolean' &&
    typeof blockedByPeer === 'boolean' &&
    contactBlocked === (blockedByMe || blockedByPeer) &&
    Number.isSafeInteger(contactRevision) &&
    Number(contactRevision) >= 0
  );
}

/** The newer of two states. An event may arrive after an answer that already holds a later change. */
export const newerContactBlock = <Known extends ContactBlock, News extends ContactBlock>(
  current: Known,
  incoming: News,
): Known | News => (incoming.contactRevision >= current.contactRevision ? incoming : current);

export type Parties = Pick<ContactBlockUpdate, 'riderId' | 'driverId'>;

export const isAboutSameParties = (one: Parties | null, other: Parties): boolean =>
  one?.riderId === other.riderId && one.driverId === other.driverId;
