import { isRouteThere, rootNavigationRef } from '@/core/screen/rootNavigation';
import type { RiderRoutes } from '@/core/screen/routes';

/**
 * Shows the booking screen from outside the screens: the one that is open, wherever it lies, or a new one. Without a
 * signed-in rider it does nothing.
 */
export function openBookingScreen(params?: RiderRoutes['RiderBooking']): void {
  if (!isRouteThere({ name: 'RiderBooking' })) return;
  rootNavigationRef.navigate('RiderBooking', params, { pop: true, merge: true });
}
