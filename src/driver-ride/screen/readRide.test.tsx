import { beforeEach, expect, jest, test } from '@jest/globals';
import { act, screen } from '@testing-library/react-native';
import { scriptServer } from '@/core/api/scriptedServer';
import { later, openScreen, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { publishResolvedStyle } from '@/maps/map/mapStyleService';
import { testDevice } from '@/platform/testDevice';
import { aRide } from '@/rides/record/testRides';
import { RideRequestScreen } from '../screens';

const accepted = aRide({ id: 'r', status: 'ACCEPTED', driverId: 'me' });

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  publishResolvedStyle({ version: 8, sources: {}, layers: [{ id: 'streets' }] }, 0);
  useAuthStore.setState({ token: 'token', role: 'driver', profile: { id: 'me' } as never });
  useDriverStore.getState().reset();
});

test('a step of the ride is not missed when two readings cross', async () => {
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

test('a ride that the phone knows is read until the server answers', async () => {
  const server = scriptServer({
    'GET /rides/r': [{ status: 500 }, { status: 500 }, { status: 500 }, { data: { ...accepted, status: 'ARRIVED' } }],
    'GET /drivers/me': { data: { id: 'd' } },
  });
  useDriverStore.setState({ activeRide: accepted });
  await openScreen('DriverRideRequest', RideRequestScreen, { params: { rideId: 'r' } });
  await later(16_000);
  expect(screen.getByText('Chờ chở khách')).toBeTruthy();
  expect(server.requests.filter(({ call }) => call === 'GET /rides/r')).toHaveLength(4);
});

test('without a socket, a driver on the way to the pickup sees that it has moved, and that the rider has cancelled', async () => {
  const server = scriptServer({ 'GET /rides/r': { data: accepted }, 'GET /drivers/me': { data: { id: 'd' } } });
  await openScreen('DriverRideRequest', RideRequestScreen, { params: { rideId: 'r' }, leadsTo: ['DriverDashboard'] });
  await later(1_000);
  server.answer('GET /rides/r', { data: { ...accepted, pickupAddress: 'Hồ Con Rùa' } });
  await later(10_000);
  expect(screen.getByText(/Hồ Con Rùa/)).toBeTruthy();
  server.answer('GET /rides/r', { data: { ...accepted, status: 'CANCELLED' } });
  await later(10_000);
  expect(screen.getByText('DriverDashboard')).toBeTruthy();
});

test('without a socket, a slow line gets no more readings than it can carry', async () => {
  const server = scriptServer({
    'GET /rides/r': () => ({ data: { ...accepted }, afterMs: 14_000 }),
    'GET /drivers/me': { data: { id: 'd' } },
  });
  await openScreen('DriverRideRequest', RideRequestScreen, { params: { rideId: 'r' } });
  for (let minute = 0; minute < 5; minute += 1) await later(60_000);
  expect(server.requests.filter(({ call }) => call === 'GET /rides/r').length).toBeLessThan(20);
});

test('while the server is away, the page of a driver on the way to the pickup asks it six times a minute', async () => {
  const server = scriptServer({ 'GET /rides/r': { data: accepted }, 'GET /drivers/me': { data: { id: 'd' } } });
  await openScreen('DriverRideRequest', RideRequestScreen, { params: { rideId: 'r' } });
  await later(1_000);
  server.answer('GET /rides/r', 'lost');
  server.answer('GET /rides/r/rider-location', 'lost');
  const before = server.requests.length;
  await later(60_000);
  expect(server.requests.length - before).toBe(6);
});

test('a page that is opened for a ride that ended long ago shows its details', async () => {
  scriptServer({
    'GET /rides/r': { data: { ...accepted, status: 'COMPLETED' }, afterMs: 500 },
    'GET /drivers/me': { data: { id: 'd' } },
  });
  await openScreen('DriverRideRequest', RideRequestScreen, {
    params: { rideId: 'r' },
    leadsTo: ['DriverDashboard', 'DriverTripDetails'],
  });
  await later(1_000);
  expect([screen.queryByText('DriverTripDetails') !== null, shownParams()]).toEqual([true, { rideId: 'r' }]);
});
