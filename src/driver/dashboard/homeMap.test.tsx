import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { renderHook } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import type { LocationFix } from '@/core/geo/locationFix';
import { later } from '@/core/screen/testScreen';
import type { GoongMapHandle } from '@/maps/map/mapTypes';
import { testDevice } from '@/platform/testDevice';
import { aRide } from '@/rides/record/testRides';
import type { DriverProfile } from '@/rides/service/driverProfile';
import { tripCardRide } from './DashboardTripCard';
import { useDestinationArrival } from './destination';
import { createDriverRecord } from './driverRecord';
import { useDashboardCamera } from './useDashboardCamera';
import { watchDriver } from './useDashboardPosition';

const HOME = { lat: 10.7725, lng: 106.698 };
const METRE = 1 / 111_300; // of latitude, in degrees
const northOfHome = (metres: number) => ({ lat: HOME.lat + metres * METRE, lng: HOME.lng });

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
});
afterEach(() => void jest.useRealTimers());

test('the map follows the driver until they move it, and not while they stand', async () => {
  const { result } = await renderHook(useDashboardCamera);
  const camera = result.current;
  const moves = jest.fn();
  camera.map.current = { animateToRegion: moves } as unknown as GoongMapHandle;
  testDevice.set('locationPermission', 'granted');
  const report = jest.fn();
  const stop = watchDriver({ camera, isOnRide: true, accept: () => true, report });
  const driveTo = async (metres: number) => {
    await later(2_000);
    const { lat, lng } = northOfHome(metres);
    testDevice.set('position', { latitude: lat, longitude: lng });
    await later(0);
    return moves.mock.calls.splice(0).length > 0;
  };

  expect(await driveTo(0)).toBe(true);
  expect(await driveTo(2)).toBe(false);
  expect(await driveTo(20)).toBe(true);
  camera.onRegionChangeStart({ isUserInteraction: true });
  expect(await driveTo(40)).toBe(false);
  camera.follow(northOfHome(40));
  expect(await driveTo(60)).toBe(true);
  expect(report).toHaveBeenCalledTimes(5);
  stop();
  expect(await driveTo(80)).toBe(false);
});

test('a map that comes to rest elsewhere stops following, unless the app moved it there', async () => {
  const { result } = await renderHook(useDashboardCamera);
  const camera = result.current;
  const visible = { height: 800, insetTop: 0, insetBottom: 0 };
  const restAt = (metres: number) => {
    const { lat, lng } = northOfHome(metres);
    const region = { latitude: lat, longitude: lng, latitudeDelta: 0.02, longitudeDelta: 0.02 };
    camera.onRegionChangeComplete(region, HOME, visible);
    return camera.isFollowing();
  };
  await later(1_000);
  expect(restAt(300)).toBe(true);
  camera.centerMapOn(northOfHome(900));
  expect(restAt(900)).toBe(true);
  await later(1_000);
  expect(restAt(900)).toBe(false);
});

test('a destination is switched off once, within a kilometre, and again after a failure', async () => {
  const path = 'PATCH /drivers/me/destination';
  const server = scriptServer({ [path]: ['lost', { data: {} }] });
  const record = createDriverRecord();
  const there = northOfHome(5_000);
  record.replace({ id: 'd1', destinationLat: there.lat, destinationLng: there.lng } as DriverProfile);
  const { rerender } = await renderHook(
    ({ position }: { position: LocationFix }) => {
      const home = { ...record, driver: record.get(), loadDriverProfile: async () => {} };
      useDestinationArrival(home, position);
    },
    { initialProps: { position: HOME } },
  );
  const requestsAfterDrivingTo = async (metres: number) => {
    await rerender({ position: northOfHome(metres) });
    await later(0);
    return server.requests.length;
  };
  expect(await requestsAfterDrivingTo(3_990)).toBe(0);
  expect(await requestsAfterDrivingTo(4_010)).toBe(1);
  expect(await requestsAfterDrivingTo(4_020)).toBe(2);
  expect(record.get()).toMatchObject({ destinationLat: null, destinationLng: null });
  expect(await requestsAfterDrivingTo(4_030)).toBe(2);
});

test('the home shows the active ride, else the next one, else the next reservation', () => {
  const running = aRide({ id: 'running', status: 'ON_RIDE' });
  const offer = aRide({ id: 'offer', status: 'SEARCHING' });
  const next = aRide({ id: 'next', status: 'RESERVED' });
  const tomorrow = aRide({ id: 'tomorrow', status: 'RESERVED' });
  const shown = (
    activeRide: typeof running | null,
    heldRelayRide: typeof next | null,
    homeScheduledRides = [tomorrow],
  ) => tripCardRide({ activeRide, heldRelayRide, homeScheduledRides })?.id;
  expect(shown(running, next)).toBe('running');
  expect(shown(offer, next)).toBe('next');
  expect(shown(null, offer)).toBe('tomorrow');
  expect(shown(null, null, [])).toBeUndefined();
});
