import { beforeEach, expect, jest, test } from '@jest/globals';
import { useIsFocused, useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { act, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import type { RiderRoutes } from '@/core/screen/routes';
import { later, openScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { testDevice } from '@/platform/testDevice';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { useRideStore } from '@/rides/store/rideStore';
import { RiderArrivalPaymentScreen } from '../payment/RiderArrivalPaymentScreen';
import { useRiderCompletedTransition } from './useRiderCompletedTransition';

const completed = aRide({ status: 'COMPLETED' });

function Booking() {
  const ride = useRideStore((state) => state.activeRide);
  // Renders nothing once the store has no active ride, so `Trip` can rely on having one.
  return ride && <Trip ride={ride} />;
}

function Trip({ ride }: { ride: Ride }) {
  useRiderCompletedTransition(ride, useIsFocused(), useNavigation<NativeStackNavigationProp<RiderRoutes>>());
  return null;
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  useAuthStore.setState({ token: 'token', role: 'rider' });
  // The `true` replaces the whole state instead of merging, so nothing of an earlier test remains.
  useRideStore.setState({ ...useRideStore.getInitialState(), activeRide: aRide({ status: 'ON_RIDE' }) }, true);
});

test('if a ride ends while the chat is open, its costs show on the return, and the next step back leads to the home', async () => {
  scriptServer({ 'GET /rides/open': { data: null }, [`GET /rides/${completed.id}`]: { data: completed } });
  await openScreen('RiderTabs', () => null, {
    leadsTo: ['ChatThread'],
    opens: { RiderBooking: Booking, RiderArrivalPayment: RiderArrivalPaymentScreen },
  });
  await act(async () => rootNavigationRef.navigate('RiderBooking'));
  await act(async () => rootNavigationRef.navigate('ChatThread', { rideId: completed.id } as never));
  // The booking screen is still mounted under the chat but not focused, so the hook sees the
  // completed ride and must not navigate yet.
  await act(async () => useRideStore.getState().takeRecord(completed));
  await later(100);
  expect(rootNavigationRef.getCurrentRoute()?.name).toBe('ChatThread');

  await returnToScreen();
  await later(100);
  screen.getByText('Chuyến đi hoàn thành');
  // The payment page gets the ride by its id in the route, so it still shows the costs when the
  // store has let go of the ride.
  expect(useRideStore.getState().activeRide).toBeNull();

  // The booking screen was replaced, not covered, so the step back skips it and reaches the tabs.
  await act(async () => void testDevice.send('hardwareBack'));
  expect(rootNavigationRef.getCurrentRoute()).toMatchObject({ name: 'RiderTabs', params: { screen: 'RiderHome' } });
});
