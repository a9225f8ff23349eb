import { isRouteThere, rootNavigationRef } from '@/core/screen/rootNavigation';
import type { RiderRoutes } from '@/core/screen/routes';

/**
 * For code outside the screens. Returns to the open booking screen, wherever it is in the stack, or opens a new one.
 * Does nothing if no rider is signed in.
 */
export function openBookingScreen(params?: RiderRoutes['RiderBooking']): void {
  if (!isRouteThere({ name: 'RiderBooking' })) return;
  rootNavigationRef.navigate('RiderBooking', params, { pop: true, merge: true });
}
