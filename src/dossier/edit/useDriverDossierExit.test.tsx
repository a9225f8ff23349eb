import { beforeEach, expect, jest, test } from '@jest/globals';
import { StackActions } from '@react-navigation/native';
import { act, screen } from '@testing-library/react-native';
import { useRef } from 'react';
import { Text } from 'react-native';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { later, openScreen } from '@/core/screen/testScreen';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { useDriverDossierExit } from './useDriverDossierExit';

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
});

const dispatch = async (action: Parameters<typeof rootNavigationRef.dispatch>[0]) => {
  await act(async () => rootNavigationRef.dispatch(action));
  await later(100);
};
const answer = async (text: string) => {
  await act(async () => pressAlert(text));
  await later(100);
};
const shownRoute = () => rootNavigationRef.getCurrentRoute()?.name;

let state: 'dirty' | 'busy' | 'submitted';

function Form() {
  useDriverDossierExit(useRef(state === 'submitted'), true, state === 'busy');
  return <Text>form</Text>;
}

/** A form above the wallet, with unsent entries or while it sends. */
async function openForm(wanted: typeof state) {
  state = wanted;
  await openScreen('DriverWallet', () => <Text>wallet</Text>, {
    opens: { DriverProfileEdit: Form },
    leadsTo: ['DriverRideRequest'],
  });
  await dispatch(StackActions.push('DriverProfileEdit', { fieldKey: 'bank' }));
  expect(screen.getByText('form')).toBeTruthy();
}

test('leaving with unsent entries needs a confirmation, leaving after a successful send does not', async () => {
  await openForm('dirty');
  await dispatch(StackActions.pop());
  await answer('Tiếp tục chỉnh sửa');
  expect(shownRoute()).toBe('DriverProfileEdit');
  await dispatch(StackActions.pop());
  await answer('Bỏ thay đổi');
  expect(shownRoute()).toBe('DriverWallet');

  await screen.unmount();
  await openForm('submitted');
  await dispatch(StackActions.pop());
  expect(shownAlert()).toBeNull();
  expect(shownRoute()).toBe('DriverWallet');
});

test('a running send keeps its form open, but not if the driver leaves from a ride above it', async () => {
  await openForm('busy');
  await dispatch(StackActions.pop());
  expect([shownRoute(), shownAlert()]).toEqual(['DriverProfileEdit', null]);
  await dispatch(StackActions.push('DriverRideRequest', { rideId: 'ride-1' }));
  await dispatch(StackActions.popToTop());
  expect(shownRoute()).toBe('DriverWallet');
});

test('after a ride in between, the driver can return to the entries', async () => {
  await openForm('dirty');
  await dispatch(StackActions.push('DriverRideRequest', { rideId: 'ride-1' }));
  await dispatch(StackActions.popToTop());
  await answer('Tiếp tục chỉnh sửa');
  expect(shownRoute()).toBe('DriverProfileEdit');
  expect(rootNavigationRef.getRootState()?.routes).toHaveLength(2);
});
