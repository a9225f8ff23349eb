import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, render } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { hooks } from '@/core/hooks';
import { acceptDriverBackgroundLocation, acceptDriverPrivacyLocal } from '@/core/session/driverPrivacyAcceptance';
import { aDelivery, aDeliveryRun } from '@/delivery/model/testDeliveries';
import { useDeliveryStore } from '@/delivery/store/deliveryStore';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { syncDeliveryTravelTracking } from '@/driver/position/deliveryTracking';
import { syncRideTravelTracking } from '@/driver/position/travelTracking';
import { isDeliveryTrackingRunning, isRideTravelTrackingRunning } from '@/driver/position/travelUpdates';
import { appInfo } from '@/platform/appInfo';
import { rideActivity } from '@/platform/rideActivity';
import { storage } from '@/platform/storage';
import { testDevice } from '@/platform/testDevice';
import { recordActiveRideMovement } from '@/rides/live/rideMovement';
import { aRide } from '@/rides/record/testRides';
import { useRideStore } from '@/rides/store/rideStore';
import { ActiveRideActivityCoordinator } from './ActiveRideActivityCoordinator';

const RIDER = 'rider';
const sync = jest.spyOn(rideActivity, 'sync');
const end = jest.spyOn(rideActivity, 'end');
const shown = () => sync.mock.calls.map(([{ title, movementProgress }]) => [title, movementProgress]);
const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));

beforeEach(() => {
  jest.useFakeTimers();
  sync.mockReset().mockResolvedValue(true);
  end.mockReset().mockResolvedValue(true);
});

afterEach(() => {
  jest.useRealTimers();
});

test("the phone's notification follows the rider's ride until they sign out", async () => {
  const { rerender } = await render(<ActiveRideActivityCoordinator authenticated={false} role={RIDER} />);
  await pass(0);
  expect(end).toHaveBeenCalledTimes(1); // Ends the notification of an earlier run.

  await rerender(<ActiveRideActivityCoordinator authenticated role={RIDER} />);
  const ride = aRide({ status: 'ACCEPTED' });
  await act(() => useRideStore.setState({ activeRide: aRide() }));
  await act(() => useRideStore.setState({ activeRide: ride }));
  const sample = { rideId: ride.id, status: ride.status, position: { lat: 10.77, lng: 106.7 } };
  await act(() => recordActiveRideMovement({ ...sample, remainingDistanceKm: 4 }));
  await act(() =>
    recordActiveRideMovement({ ...sample, position: { lat: 10.78, lng: 106.7 }, remainingDistanceKm: 3 }),
  );
  await pass(0);
  expect(shown()).toEqual([
    ['Đang tìm tài xế', undefined],
    ['Tài xế đang đến đón', undefined],
    ['Tài xế đang đến đón', 0.25],
  ]);

  await rerender(<ActiveRideActivityCoordinator authenticated={false} role={RIDER} />);
  await pass(0);
  expect(end).toHaveBeenLastCalledWith(ride.id);
});

test('if the phone refuses the notification, it is tried once more, and again on the return to the app', async () => {
  sync.mockResolvedValue(false);
  useRideStore.setState({ activeRide: aRide({ id: 'refused' }) });
  await render(<ActiveRideActivityCoordinator authenticated role={RIDER} />);
  await pass(60_000);
  expect(sync).toHaveBeenCalledTimes(2);
  await act(() => testDevice.set('appState', 'background'));
  await act(() => testDevice.set('appState', 'active'));
  await pass(0);
  expect(sync).toHaveBeenCalledTimes(3);
});

test("a driver's trip is shown and recorded with a passenger on board, even if the permission comes late", async () => {
  appInfo.applicationId = 'com.kivra.driver';
  testDevice.set('backgroundLocationPermission', 'denied');
  await acceptDriverPrivacyLocal();
  await acceptDriverBackgroundLocation();
  const ride = aRide({ status: 'ARRIVED', startedAt: null });
  useDriverStore.setState({ activeRide: ride });
  const { rerender } = await render(<ActiveRideActivityCoordinator authenticated role="driver" />);
  await pass(0);
  expect(shown()).toEqual([['Chờ chở khách', undefined]]);

  await act(() => {
    useDriverStore.setState({ activeRide: { ...ride, status: 'ON_RIDE', startedAt: new Date().toISOString() } });
  });
  await pass(0);
  expect(isRideTravelTrackingRunning(ride.id)).toBe(false);
  await act(() => testDevice.set('appState', 'background')); // The driver allows it in the phone's settings.
  testDevice.set('backgroundLocationPermission', 'granted');
  await act(() => testDevice.set('appState', 'active'));
  await pass(0);
  expect(isRideTravelTrackingRunning(ride.id)).toBe(true);

  await rerender(<ActiveRideActivityCoordinator authenticated={false} role="rider" />);
  await pass(0);
  expect(isRideTravelTrackingRunning(ride.id)).toBe(false);
  expect(end).toHaveBeenLastCalledWith(ride.id);
});

test('a reminder of the last run stays until the ride is known, and goes with the ride or the session', async () => {
  const KEY = '@kivra/ride_proximity_state_v1';
  const regions = () => testDevice.records('geofences').map(({ identifier }) => identifier);
  testDevice.reset();
  appInfo.applicationId = 'com.kivra.driver';
  testDevice.set('backgroundLocationPermission', 'granted');
  testDevice.set('notificationPermission', 'granted');
  await acceptDriverBackgroundLocation();
  const regionIdentifier = 'kivra-ride-proximity:near:pickup';
  const given = { rideId: 'near', regionIdentifier, target: 'pickup', title: 'Sắp đến Chợ', fired: true };
  await storage.set(KEY, JSON.stringify(given));

  useDriverStore.getState().reset();
  const { rerender } = await render(<ActiveRideActivityCoordinator authenticated role="driver" />);
  await pass(0);
  const ride = aRide({ id: 'near', status: 'ACCEPTED' });
  await act(() => useDriverStore.setState({ activeRide: ride }));
  await pass(0);
  expect(regions()).toEqual([]); // The driver has already been reminded.
  await act(() => useDriverStore.setState({ activeRide: { ...ride, status: 'ON_RIDE' } }));
  await pass(0);
  expect(regions()).toEqual([expect.stringContaining('near:destination')]);
  await rerender(<ActiveRideActivityCoordinator authenticated={false} role="rider" />);
  await pass(0);
  expect(await storage.get(KEY)).toBeNull();

  await act(() => useDriverStore.getState().reset());
  await storage.set(KEY, JSON.stringify(given));
  await rerender(<ActiveRideActivityCoordinator authenticated role="driver" />);
  await pass(0);
  expect(await storage.get(KEY)).not.toBeNull();
  scriptServer({ 'GET /rides/': { data: [] }, 'GET /drivers/me/offers': { data: [] } });
  await act(() => useDriverStore.getState().restoreOpenRide()); // The ride has ended since then.
  await pass(0);
  expect(await storage.get(KEY)).not.toBeNull(); // The reminder may belong to a parcel.
  await act(() => useDeliveryStore.setState({ loaded: true }));
  await pass(0);
  expect(await storage.get(KEY)).toBeNull();
});

test('for a driver with a passenger and parcels, the passenger comes first, and then the parcels', async () => {
  testDevice.reset();
  appInfo.applicationId = 'com.kivra.driver.local';
  testDevice.set('backgroundLocationPermission', 'granted');
  testDevice.set('notificationPermission', 'granted');
  await acceptDriverPrivacyLocal();
  await acceptDriverBackgroundLocation();
  const parcels = ['a', 'b'].map((id) => aDelivery({ id, status: 'ACCEPTED', runId: 'run-1', runVersion: 1 }));
  const run = aDeliveryRun(parcels);
  const ride = aRide({ id: 'ride-1', status: 'ON_RIDE', startedAt: new Date().toISOString() });
  useDriverStore.getState().reset();
  useDeliveryStore.setState({ loaded: true, run, active: parcels[0] });
  const works = () => ({
    shown: sync.mock.lastCall?.[0].subtitle,
    reminder: testDevice.records('geofences').at(-1)?.identifier.split(':').slice(1, 3).join(' '),
    tracked: [isDeliveryTrackingRunning('run-1'), isRideTravelTrackingRunning('ride-1')],
  });

  await syncRideTravelTracking(ride); // As the last run of the app did.
  await render(<ActiveRideActivityCoordinator authenticated role="driver" />);
  await pass(0);
  expect(works()).toEqual({ shown: undefined, reminder: undefined, tracked: [false, true] });

  await act(() => useDriverStore.setState({ activeRide: ride, isActiveRideRead: true }));
  await pass(0);
  expect(works()).toEqual({ shown: 'Khách hàng', reminder: 'ride-1 destination', tracked: [false, true] });

  await act(() => useDriverStore.setState({ activeRide: { ...ride, status: 'ARRIVED_DROPOFF' } }));
  await act(() => useDriverStore.setState({ activeRide: null }));
  await pass(0);
  const ofParcels = { shown: 'Giao ngay · 2 đơn đang giao', reminder: 'delivery a', tracked: [true, false] };
  expect(works()).toEqual(ofParcels);
  await act(() => useDriverStore.setState({ isActiveRideRead: false })); // A later read of the rides has failed.
  await pass(0);
  expect(works()).toEqual(ofParcels);
  expect(end).toHaveBeenCalledTimes(1); // The one call came before anything was known.
  expect(hooks.carriedDelivery()).toEqual({ deliveryRunId: 'run-1' });

  const delivered = parcels.map((parcel) => ({ ...parcel, status: 'DELIVERED' as const }));
  await act(() => useDeliveryStore.setState({ run: aDeliveryRun(delivered), active: null }));
  await pass(0);
  expect(works().tracked).toEqual([false, false]);
  expect(hooks.carriedDelivery()).toBeNull();
});

test('the tracking of a parcel by the last run ends once the server has said that there is none', async () => {
  testDevice.reset();
  appInfo.applicationId = 'com.kivra.driver.local';
  testDevice.set('backgroundLocationPermission', 'granted');
  await acceptDriverPrivacyLocal();
  await acceptDriverBackgroundLocation();
  await syncDeliveryTravelTracking({ deliveryRunId: 'run-1' });
  useDriverStore.getState().reset();
  useDeliveryStore.getState().clear();
  await render(<ActiveRideActivityCoordinator authenticated role="driver" />);
  await act(() => useDriverStore.setState({ isActiveRideRead: true }));
  await pass(0);
  expect(isDeliveryTrackingRunning('run-1')).toBe(true);
  await act(() => useDeliveryStore.setState({ loaded: true }));
  await pass(0);
  expect(isDeliveryTrackingRunning('run-1')).toBe(false);
});
