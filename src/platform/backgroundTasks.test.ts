import { expect, jest, test } from '@jest/globals';

jest.mock('expo-task-manager', () => ({}));
jest.mock('expo-location', () => {
  const refuse = async () => {
    throw new Error('Not authorized to use background location services');
  };
  return { hasStartedGeofencingAsync: refuse, startGeofencingAsync: refuse, stopGeofencingAsync: refuse };
});

import { geofenceRunning, startGeofence, stopGeofence } from './backgroundTasks.ts';
import { testDevice } from './testDevice';

test('without the background permission no geofence runs, and stopping it is no failure', async () => {
  testDevice.set('backgroundLocationPermission', 'denied');
  expect(await geofenceRunning('near')).toBe(false);
  await stopGeofence('near');
  const region = { identifier: 'pickup', latitude: 10.77, longitude: 106.7, radius: 500 };
  await expect(startGeofence('near', region)).rejects.toThrow();
});
