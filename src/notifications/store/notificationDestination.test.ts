/*
 * Checks where notifications lead for riders and drivers, with input that has passed through
 * `readNotification` and `readNotificationData`. Each row of the table is tried as an inbox entry
 * and as a push, for both roles. Several rows carry fields that fit more than one rule, so they
 * also pin the order in which the rules are tried.
 */
import { expect, test } from '@jest/globals';
import type { UserRole } from '@/core/config/appVariant';
import { readNotification } from './appNotification';
import { readNotificationData } from './notificationData';
import { type NotificationDestination, notificationDestination } from './notificationDestination';

/**
 * 36 characters in mixed case, so the id check has to accept capital letters too. The row that
 * appends a `0` has 37 and must lead nowhere.
 */
const PARCEL = '5b0c2f4e-93a1-4e0c-8a5d-3F6F0C1B7A02';

type Case = [
  story: string,
  type: string,
  data: object,
  rider: NotificationDestination,
  driver: NotificationDestination,
];

/**
 * Rows with competing fields guard the precedence: the failed search also names a ticket and a
 * ride, yet must end in the inbox, and the message with status COMPLETED must open the chat, not
 * the history. A `7` among the field keys, or a text in place of the list, must be dropped on
 * reading.
 */
const cases: Case[] = [
  [
    'an offered parcel',
    '',
    { deliveryOfferId: 'o1', deliveryId: PARCEL },
    { kind: 'delivery', deliveryId: PARCEL },
    { kind: 'deliveryQueue' },
  ],
  ['an invalid parcel id', '', { deliveryId: `${PARCEL}0` }, { kind: 'none' }, { kind: 'none' }],
  [
    'a finished registration',
    'REGISTRATION_COMPLETED',
    { screen: 'RiderHome', rideId: 'r1' },
    { kind: 'riderHome' },
    { kind: 'driverRide', rideId: 'r1' },
  ],
  [
    'a search without a driver',
    'RIDE_STATUS_UPDATED',
    { type: 'RIDE_SEARCH_FAILED', rideId: 'r1', supportTicketId: 't1' },
    { kind: 'inbox' },
    { kind: 'inbox' },
  ],
  [
    'an answer of the support',
    'ADMIN_MESSAGE',
    { supportTicketId: 't1', rideId: 'r1' },
    { kind: 'supportTicket', ticketId: 't1' },
    { kind: 'supportTicket', ticketId: 't1' },
  ],
  [
    'a missing portrait',
    '',
    { screen: 'RiderPersonalInfo', fieldKeys: ['avatar', 'email'] },
    { kind: 'riderAvatar' },
    { kind: 'none' },
  ],
  [
    'a missing e-mail address',
    '',
    { screen: 'RiderPersonalInfo', fieldKeys: ['email', 7] },
    { kind: 'riderProfile', personal: true, fieldKeys: ['email'] },
    { kind: 'none' },
  ],
  [
    'documents without a list of fields',
    '',
    { screen: 'RiderDocumentsUpdate', fieldKeys: 'avatar' },
    { kind: 'riderProfile', personal: false },
    { kind: 'none' },
  ],
  [
    'a section of the dossier',
    '',
    { screen: 'DriverRegistration', registrationSection: 'personal' },
    { kind: 'none' },
    { kind: 'driverProfile', personal: true, section: 'personal' },
  ],
  [
    'an unknown section',
    '',
    { screen: 'DriverRegistration', registrationSection: 'tax' },
    { kind: 'none' },
    { kind: 'driverProfile', personal: false },
  ],
  ['news', '', { screen: 'News', rideId: 'r1' }, { kind: 'news' }, { kind: 'news' }],
  [
    'a message',
    'CHAT_MESSAGE',
    { conversationId: 'c1', status: 'COMPLETED' },
    { kind: 'chat', conversationId: 'c1' },
    { kind: 'chat', conversationId: 'c1' },
  ],
  ['a message without a conversation', 'CHAT_MESSAGE', { conversationId: '' }, { kind: 'none' }, { kind: 'none' }],
  ['the wallet', '', { screen: 'RiderWallet' }, { kind: 'wallet' }, { kind: 'wallet' }],
  ['a reward', 'REFERRAL_WITHDRAWAL_PAID', {}, { kind: 'referralWallet' }, { kind: 'referralWallet' }],
  ['waiting customers', '', { screen: 'DriverFixedRoutes' }, { kind: 'none' }, { kind: 'driverQueue' }],
  [
    'a finished ride',
    'RIDE_STATUS_UPDATED',
    { status: 'COMPLETED', rideId: 'r1' },
    { kind: 'riderHistory' },
    { kind: 'driverHistory' },
  ],
  [
    'a running ride',
    'RIDE_STATUS_UPDATED',
    { status: 'ARRIVED', rideId: 'r1' },
    { kind: 'riderRide', rideId: 'r1' },
    { kind: 'driverRide', rideId: 'r1' },
  ],
  ['an unknown notification', 'SOMETHING_NEW', { screen: 'Elsewhere' }, { kind: 'none' }, { kind: 'none' }],
];

// The push carries its type only as `notificationType` inside `data`. If `readNotification`
// refused the entry, `leading &&` would pass on its empty result and the comparison would fail.
// `toEqual` ignores undefined properties, so the chat rows need not list the missing `rideId`.
test.each(cases)('%s leads to the same place from the inbox and from a push', (_, type, data, rider, driver) => {
  const listed = readNotification({ id: 'n1', type, data });
  const pushed = { data: readNotificationData({ ...data, notificationType: type }) };
  const both = (role: UserRole) => [listed, pushed].map((leading) => leading && notificationDestination(leading, role));
  expect(both('rider')).toEqual([rider, rider]);
  expect(both('driver')).toEqual([driver, driver]);
});

// With `data` null, the ride can only come from the notification itself. No ticket id is present
// either, so ADMIN_MESSAGE matches no earlier rule and the ride rule decides.
test('the ride may stand outside the data', () => {
  const notification = readNotification({ id: 'n1', type: 'ADMIN_MESSAGE', rideId: 'r1', data: null });
  expect(notification && notificationDestination(notification, 'rider')).toEqual({ kind: 'riderRide', rideId: 'r1' });
});
