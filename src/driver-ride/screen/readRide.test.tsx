import { expect, jest, test } from '@jest/globals';
import { act, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { later, openScreen } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { publishResolvedStyle } from '@/maps/map/mapStyleService';
import { testDevice } from '@/platform/testDevice';
import { aRide } from '@/rides/record/testRides';
import { RideRequestScreen } from '../screens';

test('a step that the ride took while two readings of it crossed is not missed', async () => {
  jest.useFakeTimers();
  testDevice.reset();
  publishResolvedStyle({ version: 8, sources: {}, layers: [{ id: 'streets' }] }, 0);
  useAuthStore.setState({ token: 'token', role: 'driver', profile: { id: 'me' } as never });
  const accepted = aRide({ id: 'r', status: 'ACCEPTED', driverId: 'me' });
  const server = scriptServer({
    'GET /rides/r': { data: { ...accepted, status: 'ARRIVED' }, afterMs: 500 },
    'GET /drivers/me': { data: { id: 'd' } },
  });
  await openScreen('DriverRideRequest', RideRequestScreen, { params: { rideId: 'r' } });
  await later(100);
  await act(async () => useDriverStore.setState({ activeRide: accepted })); // read before the step
  await later(5_000);
  expect(screen.getByText('Chờ chở khách')).toBeTruthy();
  expect(server.requests.filter(({ call }) => call === 'GET /rides/r').length).toBeLessThan(4);
});
