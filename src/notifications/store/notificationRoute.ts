/*
 * Translates a destination into the name and parameters of a screen, the last step before
 * navigating. Most destinations become a screen of their own through `to`, while the rider's tabs
 * are reached through `toTab`. Every kind has a case that returns, so a new kind needs one here as
 * well.
 */
import type { UserRole } from '@/core/config/appVariant';
import type { AppRoutes, RiderTabRoutes } from '@/core/screen/routes';
import { riderRideRoute } from '@/rides/record/riderRoutes';
import { useRideStore } from '@/rides/store/rideStore';
import type { NotificationDestination } from './notificationDestination';

interface NotificationRoute {
  name: keyof AppRoutes;
  params?: object;
}

/**
 * The screen of a destination, or the notifications tab if there is none. `peerName` is the title of a chat until the
 * chat has been read.
 */
export function notificationRoute(
  destination: NotificationDestination,
  role: UserRole,
  peerName?: string,
): NotificationRoute {
  const isDriver = role === 'driver';
  switch (destination.kind) {
    case 'chat': {
      const { conversationId, rideId } = destination;
      // Either id may be undefined: a chat can be opened by its conversation or by its ride alone.
      return to('ChatThread', { conversationId, rideId, peerName });
    }
    case 'delivery': {
      const { deliveryId } = destination;
      return to(isDriver ? 'DriverDelivery' : 'RiderDelivery', { deliveryId });
    }
    case 'supportTicket': {
      const { ticketId } = destination;
      return to(isDriver ? 'DriverSupportTicketDetails' : 'RiderSupportTicketDetails', { ticketId });
    }
    case 'wallet':
      return to(isDriver ? 'DriverWallet' : 'RiderWallet');
    case 'referralWallet':
      return to(isDriver ? 'DriverReferralWallet' : 'RiderReferralWallet');

    case 'deliveryQueue':
      return to('DriverDeliveries');
    case 'driverQueue':
      return to('DriverCustomers', { highlightQueue: true });
    case 'driverRide':
      return to('DriverRideRequest', { rideId: destination.rideId });
    case 'driverHistory':
      return to('DriverHistory');
    case 'driverProfile':
      // The detail follows `personal`, and the section is passed on even if undefined. Thus
      // `personal` opens `account`, while an unknown section opens `verification` without a
      // section.
      return to('DriverAccountSection', {
        section: 'private',
        detail: destination.personal ? 'account' : 'verification',
        registrationSection: destination.section,
      });

    case 'riderRide': {
      // Reads the active ride at the moment of the call, because the route depends on it. The
      // result is not updated if that ride changes later.
      const [name, params] = riderRideRoute(destination.rideId, useRideStore.getState().activeRide);
      return { name, params };
    }
    case 'riderHistory':
      return toTab('RiderHistory');
    case 'riderHome':
      return toTab('RiderHome');
    case 'riderAvatar':
      return toTab('RiderProfile', { openAvatar: true });
    case 'riderProfile':
      // The field keys go only to the documents screen; the personal one is opened without them.
      if (destination.personal) return to('RiderPersonalInfo');
      return to('RiderDocumentsUpdate', { fieldKeys: destination.fieldKeys });

    case 'news':
    case 'inbox':
    case 'none':
      // A destination of kind `none` still gives a route, so the caller needs no special case for
      // it.
      return inboxRoute(role, destination.kind === 'news' ? 'news' : 'notifications');
  }
}

/**
 * The inbox is a screen of its own for drivers but a tab for riders, hence the two helpers.
 */
export function inboxRoute(role: UserRole, tab: 'news' | 'notifications'): NotificationRoute {
  return role === 'driver' ? to('NotificationInbox', { tab }) : toTab('NotificationInbox', { tab });
}

const to = <Name extends keyof AppRoutes>(name: Name, params?: AppRoutes[Name]): NotificationRoute => ({
  name,
  params: params as object | undefined,
});

/**
 * The route is that of the tab navigator, with the wanted tab and its parameters nested inside:
 * `RiderHome` becomes `RiderTabs` with `screen` set to `RiderHome`.
 */
const toTab = <Name extends keyof RiderTabRoutes>(screen: Name, params?: RiderTabRoutes[Name]): NotificationRoute => ({
  name: 'RiderTabs',
  params: { screen, params },
});
