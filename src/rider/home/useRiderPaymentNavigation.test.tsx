import { beforeEach, expect, jest, test } from '@jest/globals';
import { act } from '@testing-library/react-native';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { later, openScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { aRide } from '@/rides/record/testRides';
import { useRideStore } from '@/rides/store/rideStore';
import { useRiderPaymentNavigation } from './useRiderPaymentNavigation';

const shownRoute = () => rootNavigationRef.getCurrentRoute()?.name;
const atDropoff = (paymentSummaryReadyAt: string | null) =>
  act(async () =>
    useRideStore.setState({ activeRide: aRide({ riderId: 'an', status: 'ARRIVED_DROPOFF', paymentSummaryReadyAt }) }),
  );

function Page() {
  useRiderPaymentNavigation();
  return null;
}

beforeEach(() => {
  jest.useFakeTimers();
  useRideStore.setState(useRideStore.getInitialState(), true);
  useAuthStore.setState({ token: 'token', role: 'rider', profile: { id: 'an', role: 'rider', phone: '0901234567' } });
});

test('the total opens once it is known, and only once', async () => {
  await openScreen('RiderTabs', Page, { leadsTo: ['RiderBooking'] });
  await atDropoff(null);
  expect(shownRoute()).toBe('RiderTabs');
  await atDropoff('2027-01-01T12:00:00Z');
  expect(shownRoute()).toBe('RiderBooking');
  await returnToScreen();
  await atDropoff('2027-01-01T12:00:00Z');
  expect(shownRoute()).toBe('RiderTabs');

  await act(async () => useAuthStore.setState({ token: 'renewed' }));
  expect(shownRoute()).toBe('RiderTabs');
  await act(async () => useAuthStore.setState({ token: null }));
  await act(async () => useAuthStore.setState({ token: 'after another sign-in' }));
  expect(shownRoute()).toBe('RiderBooking');
});

test('a rider who is reading about an earlier ride is not interrupted by the total', async () => {
  await openScreen('RiderTripDetails', Page, {
    params: { rideId: 'earlier', fromHistory: true },
    leadsTo: ['ChatList', 'RiderBooking'],
  });
  await atDropoff('2027-01-01T12:00:00Z');
  expect(shownRoute()).toBe('RiderTripDetails');
  await act(async () => rootNavigationRef.navigate('ChatList'));
  await later(100);
  expect(shownRoute()).toBe('RiderBooking');
});

test('the page with the costs of an earlier ride is replaced by the next total', async () => {
  await openScreen('RiderArrivalPayment', Page, { params: { rideId: 'earlier' }, leadsTo: ['RiderBooking'] });
  await atDropoff('2027-01-01T12:00:00Z');
  expect(shownRoute()).toBe('RiderBooking');
});
