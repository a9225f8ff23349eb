import { beforeEach, expect, jest, test } from '@jest/globals';
import { StackActions } from '@react-navigation/native';
import { act, fireEvent, screen } from '@testing-library/react-native';
import { connectSocket } from '@/core/api/connectSocket';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { type ScriptedAnswer, scriptServer } from '@/core/api/scriptedServer';
import { serverNow } from '@/core/api/serverClock';
import { testSocket } from '@/core/api/testSocket';
import { AppUpdateEntryProvider } from '@/core/config/AppUpdateEntryProvider';
import { rememberPermissionIntroState } from '@/core/permissions/introductionState';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { appIs, later, openScreen, returnToScreen, shownParams } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { testDevice } from '@/platform/testDevice';
import { useRideNoticeStore } from '@/rides/live/rideNoticeStore';
import type { Ride } from '@/rides/record/ride';
import { aRide } from '@/rides/record/testRides';
import { useDriverStore } from '../dispatch/driverStore';
import { DashboardScreen } from './DashboardScreen';
import { DashboardTopBar } from './DashboardTopBar';
import { startOfferPoll } from './offerPoll';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));
jest.mock('./DashboardTopBar', () => ({
  DashboardTopBar: jest.fn(jest.requireActual<typeof import('./DashboardTopBar')>('./DashboardTopBar').DashboardTopBar),
}));

const Home = () => (
  <AppUpdateEntryProvider account="d1">
    <DashboardScreen />
  </AppUpdateEntryProvider>
);

const notice = () => useRideNoticeStore.getState().notice;
const shownRoute = () => rootNavigationRef.getCurrentRoute()?.name;
const ownRide = (ride: Partial<Ride>) => aRide({ id: 'ride-1', driverId: 'd1', ...ride });

type Answer = ScriptedAnswer | (() => ScriptedAnswer);

async function openHome(history: Answer, driver: Answer) {
  const server = scriptServer({
    'GET /drivers/me': driver,
    'GET /drivers/me/offers': { data: { offers: [] } },
    'GET /rides/': history,
    'GET /rides/ride-1': { data: ownRide({ status: 'ON_RIDE' }) },
  });
  await openScreen('DriverDashboard', Home, { leadsTo: ['DriverRideRequest', 'DriverHistory'] });
  await later(1_000);
  return server;
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearAllMemoryReadCaches();
  useDriverStore.getState().reset();
  useAuthStore.setState({
    token: 'token',
    role: 'driver',
    profile: { id: 'd1', role: 'driver', phone: '0907654321' },
  });
  testSocket.connected = true;
  connectSocket('token');
});

const OFFLINE = { data: { id: 'd1', isOnline: false } };

test('what the home reads at its start redraws only the parts that show it', async () => {
  jest.mocked(DashboardTopBar).mockClear();
  const vehicle = { vehicleCategory: 'bike', onboarding: { version: 2 } }; // decides which builds are good enough
  await openHome({ data: [] }, { data: { id: 'd1', isOnline: true, ...vehicle } });
  expect(screen.getByRole('switch', { name: 'Đang hoạt động' })).toBeTruthy();
  expect(DashboardTopBar).toHaveBeenCalledTimes(1);
});

test('an active ride opens by itself, once, even if the connection comes later than the home', async () => {
  const lineComesAt = Date.now() + 60_000;
  const onceThereIsALine = (answer: ScriptedAnswer) => () => (Date.now() < lineComesAt ? 'lost' : answer);
  await openHome(onceThereIsALine({ data: [ownRide({ status: 'ON_RIDE' })] }), onceThereIsALine(OFFLINE));
  await later(50_000);
  expect(shownRoute()).toBe('DriverDashboard');
  // The app does not know yet whether the driver is free.
  expect(screen.queryByText('Sẵn sàng cho hành trình mới?')).toBeNull();
  expect(screen.getByText('Đang tải chuyến của bạn…')).toBeTruthy();
  await later(60_000);
  expect(shownRoute()).toBe('DriverRideRequest');
  expect(shownParams()).toEqual({ rideId: 'ride-1' });
  await returnToScreen();
  await later(10_000);
  expect(shownRoute()).toBe('DriverDashboard');
});

test.each<[string, ScriptedAnswer]>([
  ['has no list', { data: {} }],
  ['is refused', { status: 400 }],
  ['is lost', 'lost'],
])('without a list of rides, the home asks for it every five seconds: the answer %s', async (_, rides) => {
  const server = await openHome(rides, { ...OFFLINE, afterMs: 300 });
  await later(30_000); // the first request is repeated sooner
  const callsBefore = server.calls().length;
  await later(60_000);
  const calls = server.calls().slice(callsBefore);
  const count = (call: string) => calls.filter((made) => made === call).length;
  expect([count('GET /rides/'), count('GET /drivers/me'), count('GET /drivers/me/offers')]).toEqual([12, 0, 0]);

  server.answer('GET /rides/', { data: [ownRide({ status: 'ON_RIDE' })] });
  await later(5_000);
  expect(shownRoute()).toBe('DriverRideRequest');
});

test('a ride that the service gives the driver opens once they are at the home', async () => {
  const server = await openHome({ data: [] }, { data: { id: 'd1', isOnline: true } });
  await act(async () => rootNavigationRef.navigate('DriverHistory'));
  const ride = ownRide({ status: 'ACCEPTED' });
  server.answer('GET /rides/', { data: [ride] });
  server.answer('GET /rides/ride-1', { data: ride });
  await act(async () => testSocket.emit('ride:updated', ride));
  await later(1_000);
  expect(shownRoute()).toBe('DriverHistory');
  expect(notice()).toMatchObject({ message: 'Bạn có chuyến đang chạy. Về trang chủ để xem.', duration: 30_000 });
  await returnToScreen();
  await later(0);
  expect([shownParams(), notice()]).toEqual([{ rideId: 'ride-1' }, null]);
  await returnToScreen();
  await later(10_000);
  expect(shownRoute()).toBe('DriverDashboard');
});

test('a found ride whose page the driver has opened does not open again', async () => {
  await openHome({ data: [] }, { data: { id: 'd1', isOnline: true } });
  await act(async () => rootNavigationRef.navigate('DriverHistory'));
  const scheduledAt = new Date(Date.now() + 1.8e6).toISOString();
  const reservation = ownRide({ status: 'ACCEPTED', scheduledPhase: 'OWNER_LOCKED', scheduledAt });
  await act(async () => testSocket.emit('ride:updated', reservation));
  await act(async () => rootNavigationRef.navigate('DriverRideRequest', { rideId: 'ride-1' }));
  await act(async () => rootNavigationRef.dispatch(StackActions.popToTop()));
  await later(1_000);
  expect(shownRoute()).toBe('DriverDashboard');
});

test('an offline driver gets the events of a ride that they still have', async () => {
  await openHome({ data: [ownRide({ status: 'ON_RIDE' })] }, OFFLINE);
  await act(async () => testSocket.emit('ride:updated', ownRide({ status: 'CANCELLED', cancelledBy: 'RIDER' })));
  expect(useDriverStore.getState().activeRide).toBeNull();
  await later(0);
  expect(useDriverStore.getState().subscribed).toBe(false);
});

test('a reservation opens when it begins, even if the driver is offline by then', async () => {
  const scheduledAt = new Date(Date.now() + 9e6).toISOString();
  const reservation = ownRide({ status: 'RESERVED', scheduledPhase: 'OWNER_HELD', scheduledAt });
  const server = await openHome({ data: [reservation] }, { data: { id: 'd1', isOnline: true } });
  server.answer('GET /drivers/me', OFFLINE);
  await act(async () => testSocket.emit('driver:availabilityChanged', {}));
  await later(1_000);
  expect(screen.getByText('Chuyến lên lịch')).toBeTruthy();

  await act(async () =>
    testSocket.emit('ride:updated', { ...reservation, status: 'ACCEPTED', scheduledPhase: 'OWNER_LOCKED' }),
  );
  expect(shownParams()).toEqual({ rideId: 'ride-1' });
});

test('when the running ride is cancelled, the next one opens', async () => {
  await openHome({ data: [ownRide({ status: 'ON_RIDE' })] }, { data: { id: 'd1', isOnline: true } });
  await returnToScreen();
  await act(async () => useDriverStore.getState().setActiveRide(ownRide({ id: 'ride-2', status: 'ACCEPTED' })));
  await act(async () => testSocket.emit('ride:updated', ownRide({ status: 'CANCELLED', cancelledByAdmin: true })));
  expect([shownParams(), notice()?.message]).toEqual([{ rideId: 'ride-2' }, 'Chuyến trước đã bị huỷ.']);
});

test('an offer during a ride opens from any screen, unless it has lapsed', async () => {
  await openHome({ data: [ownRide({ status: 'ON_RIDE' })] }, OFFLINE);
  await returnToScreen();
  await act(async () => rootNavigationRef.navigate('DriverHistory'));
  const offer = { source: 'RELAY', offerId: 'offer-2' } as const;
  const inTenSeconds = new Date(Date.now() + 10_000).toISOString();
  const past = new Date(Date.now() - 1_000).toISOString();

  await act(async () =>
    useDriverStore.setState({ pendingRelayOffer: aRide({ id: 'ride-2', ...offer, offerExpiresAt: past }) }),
  );
  expect(shownRoute()).toBe('DriverHistory');
  await act(async () =>
    useDriverStore.setState({ pendingRelayOffer: aRide({ id: 'ride-3', ...offer, offerExpiresAt: inTenSeconds }) }),
  );
  expect(shownParams()).toMatchObject({ rideId: 'ride-3', mode: 'relay', activeRideId: 'ride-1' });
});

test('offers are asked for more often without a live socket, and not from the background', async () => {
  const asked = jest.fn(async (_withRides: boolean) => {});
  const countIn = async (ms: number) => {
    asked.mockClear();
    await later(ms);
    return asked.mock.calls.length;
  };
  const stop = startOfferPoll(null, asked);
  expect(asked).toHaveBeenCalledTimes(1);
  const perMinute = await countIn(60_000);
  expect(perMinute).toBeGreaterThanOrEqual(6); // every 8 s, give or take a fifth
  expect(perMinute).toBeLessThanOrEqual(10);

  expect(asked).not.toHaveBeenCalledWith(true);

  testSocket.emit('disconnect');
  const failures = setInterval(() => testSocket.emit('connect_error', new Error('timeout')), 1_500);
  const withoutSocket = await countIn(60_000);
  clearInterval(failures);
  expect(withoutSocket).toBeGreaterThanOrEqual(19); // every 2.5 s
  const withRides = asked.mock.calls.filter(([isWanted]) => isWanted);
  expect(Math.abs(withRides.length - withoutSocket / 3)).toBeLessThan(1);
  await appIs('background');
  expect(await countIn(60_000)).toBe(0);
  await appIs('active');
  asked.mockClear();
  testSocket.emit('connect');
  expect(asked).toHaveBeenCalledTimes(1);
  stop();
  expect(await countIn(60_000)).toBe(0);
});

test('after midnight, a pickup "tomorrow" becomes one "today"', async () => {
  jest.setSystemTime(new Date('2031-03-04T23:58:00'));
  const scheduledAt = '2031-03-05T07:00:00';
  const reservation = ownRide({ status: 'RESERVED', scheduledPhase: 'OWNER_HELD', scheduledAt });
  await openHome({ data: [reservation] }, { data: { id: 'd1', isOnline: true } });
  expect(screen.getByText('Đặt trước · Đón lúc 07:00 ngày mai')).toBeTruthy();
  await later(3 * 60_000);
  expect(screen.getByText('Đặt trước · Đón lúc 07:00 hôm nay')).toBeTruthy();
});

test('the driver’s destination leaves the map when it expires, even if they stand still', async () => {
  const destinationExpiresAt = new Date(serverNow() + 60_000).toISOString();
  const destination = { destinationLat: 10.85, destinationLng: 106.7, destinationExpiresAt };
  testDevice.set('locationPermission', 'granted');
  await rememberPermissionIntroState('driver', 'seen');
  await openHome({ data: [] }, { data: { id: 'd1', isOnline: true, vehicleType: 'BIKE_GAS', ...destination } });
  const layout = { width: 390, height: 700 };
  await fireEvent(screen.getByTestId('map-box'), 'layout', { nativeEvent: { layout } });
  await later(1_000);
  const isOnMap = () => screen.queryByTestId('marker-driver-destination') !== null;
  expect(isOnMap()).toBe(true);
  await later(95_000);
  expect(isOnMap()).toBe(false);
});

test('while the menu covers the home, a screen reader finds only the menu', async () => {
  await openHome({ data: [] }, OFFLINE);
  const names = () => ['Mở menu tài xế', 'Đóng menu'].map((name) => screen.queryByRole('button', { name }) !== null);
  expect(names()).toEqual([true, false]);
  await fireEvent.press(screen.getByRole('button', { name: 'Mở menu tài xế' }));
  await later(1_000);
  expect(names()).toEqual([false, true]);
  expect(testDevice.records('announcedTexts')).toContain('Menu');
  await fireEvent.press(screen.getByRole('button', { name: 'Đóng menu' }));
  await later(1_000);
  expect(names()).toEqual([true, false]);
});
