import { beforeEach, expect, jest, test } from '@jest/globals';
import { useIsFocused, useNavigation } from '@react-navigation/native';
import { act } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { later, openScreen, returnToScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { aRide } from '@/rides/record/testRides';
import { useRideStore } from '@/rides/store/rideStore';
import { useCompletedRideRelease } from '../home/useCompletedRideRelease';
import { useRiderCompletedTransition } from './useRiderCompletedTransition';

const shown = () => {
  const route = rootNavigationRef.getCurrentRoute();
  return [route?.name, (route?.params as { rideId?: string } | undefined)?.rideId];
};

function Trip() {
  useCompletedRideRelease();
  useRiderCompletedTransition(
    useRideStore((state) => state.activeRide),
    useIsFocused(),
    useNavigation(),
  );
  return null;
}

beforeEach(() => {
  jest.useFakeTimers();
  useAuthStore.setState({ token: 'token', role: 'rider' });
  useRideStore.setState(
    { ...useRideStore.getInitialState(), activeRide: aRide({ id: 'first', status: 'ON_RIDE' }) },
    true,
  );
});

test.each([
  ['shows what it cost on the way back', aRide({ id: 'next', status: 'ACCEPTED' }), ['RiderArrivalPayment', 'first']],
  [
    'does not come before a total that is due',
    aRide({ id: 'next', status: 'ARRIVED_DROPOFF', paymentSummaryReadyAt: '2027-01-01T12:00:00Z' }),
    ['RiderBooking', undefined],
  ],
])('a ride that ended below the chat gives way to the next one, and %s', async (_name, next, expected) => {
  scriptServer({ 'GET /rides/open': { data: next }, 'GET /rides/next': { data: next } });
  await openScreen('RiderBooking', Trip, { leadsTo: ['ChatThread', 'RiderArrivalPayment'] });
  await act(async () => rootNavigationRef.navigate('ChatThread', { rideId: 'first' } as never));
  await act(async () => useRideStore.getState().takeRecord(aRide({ id: 'first', status: 'COMPLETED' })));
  await later(100);
  expect([useRideStore.getState().activeRide?.id, shown()]).toEqual(['next', ['ChatThread', 'first']]);

  await returnToScreen();
  await later(100);
  expect(shown()).toEqual(expected);
});
