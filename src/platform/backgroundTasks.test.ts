/*
 * Checks geofences and location tasks against mocks of the Expo packages. The location mock
 * rejects its geofence calls, and the task manager mock keeps defined tasks in `mockTasks`, so a
 * test can run one as the phone would.
 */
import { expect, jest, test } from '@jest/globals';

type Run = (event: object) => Promise<void>;
/**
 * Jest moves `jest.mock` above the imports and lets its factory use an outer variable like this
 * only if the name starts with `mock`.
 */
const mockTasks = new Map<string, Run>();
jest.mock('expo-task-manager', () => ({ defineTask: (name: string, run: Run) => mockTasks.set(name, run) }));
jest.mock('expo-location', () => {
  const refuse = async () => {
    throw new Error('Not authorized to use background location services');
  };
  return { hasStartedGeofencingAsync: refuse, startGeofencingAsync: refuse, stopGeofencingAsync: refuse };
});

import { defineTask, geofenceRunning, startGeofence, stopGeofence } from './backgroundTasks.ts';
import { testDevice } from './testDevice';

test('without the background permission no geofence runs, and stopping it does not fail', async () => {
  testDevice.set('backgroundLocationPermission', 'denied');
  expect(await geofenceRunning('near')).toBe(false);
  // The package rejects here, but there is nothing to stop, so the caller must not see an error. A
  // refused start, in contrast, must reach the caller.
  await stopGeofence('near');
  const region = { identifier: 'pickup', latitude: 10.77, longitude: 106.7, radius: 500 };
  await expect(startGeofence('near', region)).rejects.toThrow();
});

test("if the phone's clock is slow, positions are moved back to the present, all by the same time", async () => {
  jest.spyOn(Date, 'now').mockReturnValue(100_000);
  const received: unknown[] = [];
  defineTask('travel', async ({ data }) => void received.push(data));
  const coords = { latitude: 10.77, longitude: 106.7, accuracy: 5, heading: -1 };
  // The newest position is 15,000 ms ahead of the clock, so both move back by 15,000: to 95,000
  // and 100,000. The 5,000 ms between them remain.
  const locations = [110_000, 115_000].map((timestamp) => ({ coords, timestamp }));
  await mockTasks.get('travel')?.({ data: { locations }, error: null });
  // A heading of -1 must arrive as `null`.
  const place = { ...coords, heading: null };
  const dated = [95_000, 100_000].map((timestamp) => ({ coords: place, timestamp }));
  expect(received).toEqual([{ locations: dated }]);
});
