import { fieldsOf } from '@/core/api/answerFields';

/** Whether rider and driver of a ride may reach each other, as one of them sees it. */
export interface ContactBlock {
  blockedByMe: boolean;
  blockedByPeer: boolean;
  /** One of the two is true. */
  contactBlocked: boolean;
  /** Grows with each change. */
  contactRevision: number;
}

/** The same with the two it is about: a ride may get another driver. */
export interface ContactBlockUpdate extends ContactBlock {
  riderId: string;
  driverId: string;
}

/** Before anything is known. */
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

/** An event may arrive after the answer that already holds a later change. */
export const newerContactBlock = <Known extends ContactBlock, News extends ContactBlock>(
  current: Known,
  incoming: News,
): Known | News => (incoming.contactRevision >= current.contactRevision ? incoming : current);

export type Parties = Pick<ContactBlockUpdate, 'riderId' | 'driverId'>;

export const isAboutSameParties = (one: Parties | null, other: Parties): boolean =>
  one?.riderId === other.riderId && one.driverId === other.driverId;
