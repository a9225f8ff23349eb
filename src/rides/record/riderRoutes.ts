import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import type { RiderRoutes } from '@/core/screen/routes';
import type { Ride } from './ride';
import { isOpenRideStatus } from './rideStatus';

/** Closes all screens above the tabs and shows the home. */
export function goRiderHome(
  navigation: Pick<NativeStackNavigationProp<RiderRoutes>, 'canGoBack' | 'popToTop' | 'navigate'>,
): void {
  if (navigation.canGoBack()) navigation.popToTop();
  navigation.navigate('RiderTabs', { screen: 'RiderHome' });
}

type RideRoute = ['RiderBooking'] | ['RiderTripDetails', { rideId: string }];

/** The screen that shows a ride to its rider, as arguments for `navigate`. `currentRide` is the ride in the store. */
export function riderRideRoute(rideId: string, currentRide: Pick<Ride, 'id' | 'status'> | null): RideRoute {
  const isRunning = currentRide?.id === rideId && isOpenRideStatus(currentRide.status);
  return isRunning ? ['RiderBooking'] : ['RiderTripDetails', { rideId }];
}
