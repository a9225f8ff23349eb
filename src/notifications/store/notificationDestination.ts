/*
 * Turns a notification and the user's role into a destination, which names a place but not yet a
 * screen. Inbox entries and pushes take the same path: type and ride id are first settled from the
 * two spots where they may stand, then the rules run down to the bare ride id as the last resort.
 * Moving a rule can change the result, because one notification may satisfy several.
 */
import type { UserRole } from '@/core/config/appVariant';
import { DRIVER_REGISTRATION_SECTIONS } from '@/core/screen/registrationSections';
import type { NotificationData } from './notificationData';

/** Where a notification leads. */
export type NotificationDestination =
  | { kind: 'none' | 'inbox' | 'news' | 'wallet' | 'referralWallet' }
  | { kind: 'riderHome' | 'riderHistory' | 'riderAvatar' }
  | { kind: 'driverHistory' | 'driverQueue' | 'deliveryQueue' }
  | { kind: 'delivery'; deliveryId: string }
  | { kind: 'supportTicket'; ticketId: string }
  | { kind: 'riderProfile'; personal: boolean; fieldKeys?: string[] }
  | { kind: 'driverProfile'; personal: boolean; section?: string }
  | { kind: 'chat'; conversationId?: string; rideId?: string }
  | { kind: 'driverRide' | 'riderRide'; rideId: string };

/** A notification of the inbox, or a push, which has only `data`. */
interface Leading {
  type?: string;
  rideId?: string | null;
  data: NotificationData;
}

const REWARD_TYPES = ['REFERRAL_COMMISSION_PAID', 'REFERRAL_WITHDRAWAL_PAID', 'REFERRAL_WITHDRAWAL_REJECTED'];
/**
 * Exactly 36 hex digits or hyphens, in either case. An id that fails does not end the search: the
 * later rules still get their turn.
 */
const DELIVERY_ID = /^[0-9a-f-]{36}$/i;

/** The first rule that applies decides. */
export function notificationDestination(notification: Leading, role: UserRole): NotificationDestination {
  const { data } = notification;
  const { screen = '', status = '', conversationId, fieldKeys } = data;
  const isDriver = role === 'driver';
  const rideId = data.rideId ?? notification.rideId ?? undefined;
  // `||` instead of `??`, so that an empty type also gives way to the one in the push data.
  const type = notification.type || data.notificationType || '';

  // Has to precede the parcel rule: with both ids present, the driver would otherwise land on the
  // parcel instead of the queue.
  if (isDriver && data.deliveryOfferId) return { kind: 'deliveryQueue' };
  if (data.deliveryId && DELIVERY_ID.test(data.deliveryId)) return { kind: 'delivery', deliveryId: data.deliveryId };
  if (!isDriver && type === 'REGISTRATION_COMPLETED' && screen === 'RiderHome') return { kind: 'riderHome' };
  // Tested before the ticket and the ride, or a failed search with `rideId` r1 would open that
  // ride.
  if (data.type === 'RIDE_SEARCH_FAILED') return { kind: 'inbox' };
  if (data.supportTicketId) return { kind: 'supportTicket', ticketId: data.supportTicketId };

  if (!isDriver && screen === 'RiderPersonalInfo' && fieldKeys?.includes('avatar')) return { kind: 'riderAvatar' };
  if (!isDriver && ['RiderDocumentsUpdate', 'RiderRegistration', 'RiderPersonalInfo'].includes(screen)) {
    return { kind: 'riderProfile', personal: screen === 'RiderPersonalInfo', ...(fieldKeys && { fieldKeys }) };
  }
  if (isDriver && screen === 'DriverRegistration') {
    // An unknown section such as `tax` gives undefined: `personal` is then false and `section` is
    // left out.
    const section = DRIVER_REGISTRATION_SECTIONS.find(({ id }) => id === data.registrationSection)?.id;
    return { kind: 'driverProfile', personal: section === 'personal', ...(section && { section }) };
  }

  if (screen === 'News') return { kind: 'news' };
  // Stands before the status rule, so a message with status COMPLETED still opens its chat.
  if (type === 'CHAT_MESSAGE' && (conversationId || rideId)) return { kind: 'chat', conversationId, rideId };
  if (screen === 'RiderWallet' || screen === 'DriverWallet') return { kind: 'wallet' };
  if (REWARD_TYPES.includes(type) || screen === 'ReferralWallet') return { kind: 'referralWallet' };
  if (isDriver && (screen === 'DriverOpenBoard' || screen === 'DriverFixedRoutes')) return { kind: 'driverQueue' };

  // Ended rides go to the history even when they have a `rideId`, so this must come before the
  // ride rule.
  if (type === 'RIDE_CANCELLED' || status === 'CANCELLED' || status === 'COMPLETED') {
    return { kind: isDriver ? 'driverHistory' : 'riderHistory' };
  }
  if (rideId) return { kind: isDriver ? 'driverRide' : 'riderRide', rideId };
  return { kind: 'none' };
}
