/*
 * Checks when `DriverRideScreenAwake` takes and releases its hold on the screen, including
 * releases that fail and holds that come late. The two platform functions are mocked to add a tag
 * to a set and to remove it, so the size of `holds` tells whether the screen would stay on. The
 * driver store and the app state of the test device drive the component, and each test starts with
 * an accepted ride and an empty set.
 */
import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, render } from '@testing-library/react-native';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { appInfo } from '@/platform/appInfo';
import * as screenLock from '@/platform/keepAwake';
import { testDevice } from '@/platform/testDevice';
import { aRide } from '@/rides/record/testRides';
import { DriverRideScreenAwake } from './DriverRideScreenAwake';

const ME = 'driver-1';
const ride = aRide({ status: 'ACCEPTED', driverId: ME });

/** What keeps the phone's screen on. */
const holds = new Set<string>();
const keepAwake = jest.spyOn(screenLock, 'keepAwake');
const allowSleep = jest.spyOn(screenLock, 'allowSleep');
const show = (activeRide: typeof ride | null) => act(() => useDriverStore.setState({ activeRide }));
const move = (state: 'active' | 'background') => act(() => testDevice.set('appState', state));

beforeEach(() => {
  appInfo.applicationId = 'com.kivra.driver';
  testDevice.reset();
  holds.clear();
  useDriverStore.setState({ activeRide: ride });
  keepAwake.mockReset().mockImplementation(async (tag) => void holds.add(tag));
  allowSleep.mockReset().mockImplementation(async (tag) => void holds.delete(tag));
});

test('the screen stays awake during the whole ride, and may turn off at all other times', async () => {
  const { rerender } = await render(<DriverRideScreenAwake authenticated driverId={ME} />);
  const [first] = holds;
  await show({ ...ride, status: 'ARRIVED_DROPOFF' });
  // The tag must be the same one: a new status within the ride does not renew the hold.
  expect([...holds]).toEqual([first]);

  await move('background');
  expect(holds.size).toBe(0);
  await move('active');
  expect(holds.size).toBe(1);
  // Each return takes a new tag, so a late release of the old one cannot end the new hold.
  expect(holds.has(first)).toBe(false);

  for (const other of [{ ...ride, status: 'COMPLETED' as const }, { ...ride, driverId: 'driver-2' }, null]) {
    await show(other);
    expect(holds.size).toBe(0);
    await show(ride);
    expect(holds.size).toBe(1);
  }
  await rerender(<DriverRideScreenAwake authenticated={false} driverId={undefined} />);
  expect(holds.size).toBe(0);
});

test('if the phone does not release the screen, it is asked again when the driver comes back', async () => {
  await render(<DriverRideScreenAwake authenticated driverId={ME} />);
  // Only this one release fails. The tag stays in the set until the return to the foreground
  // repeats the release.
  allowSleep.mockRejectedValueOnce(new Error('no activity'));
  await show(null);
  expect(holds.size).toBe(1);
  await move('background');
  await move('active');
  expect(holds.size).toBe(0);
});

test('a hold that comes into effect after the end of the ride does not stay', async () => {
  let takeEffect = () => {};
  // The tag is added only when `takeEffect` is called, after the ride has ended. A release made
  // before that would remove nothing, so one has to follow.
  keepAwake.mockImplementation((tag) => {
    return new Promise((resolve) => {
      takeEffect = () => resolve(void holds.add(tag));
    });
  });
  await render(<DriverRideScreenAwake authenticated driverId={ME} />);
  await show(null);
  await act(async () => takeEffect());
  expect(holds.size).toBe(0);
});
