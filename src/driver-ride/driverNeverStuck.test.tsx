// Random shifts on the real screens, over a line that loses and delays messages. The driver presses what they see.
// `RUNS=100` plays more shifts, `SEED=17 RUNS=1` only number 17.
import { afterEach, beforeEach, expect, jest, test } from '@jest/globals';
import { act, screen } from '@testing-library/react-native';
import { connectSocket } from '@/core/api/connectSocket';
import { clearAllMemoryReadCaches } from '@/core/api/memoryReadCache';
import { connect, happens } from '@/core/api/poorLine';
import { randomNumbers } from '@/core/api/randomNumbers';
import { testSocket } from '@/core/api/testSocket';
import { AppUpdateEntryProvider } from '@/core/config/AppUpdateEntryProvider';
import { rootNavigationRef } from '@/core/screen/rootNavigation';
import { later, openScreen, press, swipe } from '@/core/screen/testScreen';
import { useAuthStore } from '@/core/session/authStore';
import { DashboardScreen } from '@/driver/dashboard/DashboardScreen';
import { DriverIncomingOfferHost } from '@/driver/dispatch/DriverIncomingOfferHost';
import { useDriverStore } from '@/driver/dispatch/driverStore';
import { happenSomething, startServer } from '@/driver/dispatch/randomServer';
import { publishResolvedStyle } from '@/maps/map/mapStyleService';
import { pressAlert, shownAlert } from '@/platform/alert.fake';
import { testDevice } from '@/platform/testDevice';
import { RideRequestScreen } from './screens';

jest.mock('socket.io-client', () => require('@/core/api/testSocket'));

const RUNS = Number(process.env.RUNS ?? 3);
const FIRST_SEED = Number(process.env.SEED ?? 1);
const SHIFT_SECONDS = 200;
const STUCK_SECONDS = 90;

const ME = 'driver-1';
const SWIPES = ['Vuốt tới điểm đón', 'Vuốt để chở khách', 'Vuốt để đến nơi'];
const BUTTONS = ['Nhận chuyến', 'Nhận chuyến nối', 'Hoàn thành', 'Kiểm tra lại', 'Thử lại', 'Tiếp tục', 'Xong'];

const Home = () => (
  <AppUpdateEntryProvider account={ME}>
    <DriverIncomingOfferHost hasParcel={false} />
    <DashboardScreen />
  </AppUpdateEntryProvider>
);

async function goOn() {
  const alert = shownAlert();
  if (alert) return act(async () => pressAlert(alert.buttons.at(-1)?.text));
  const isOffered = (name: string) => screen.queryByRole('button', { name, disabled: false }) !== null;
  const [step, button] = [SWIPES.find(isOffered), BUTTONS.find(isOffered)];
  if (step) await swipe(step);
  else if (button) await press(button);
}

async function playShift(seed: number) {
  const { upTo } = randomNumbers(seed);
  jest.spyOn(Math, 'random').mockImplementation(() => upTo(2 ** 32) / 2 ** 32);
  const line = { trouble: 0.15, isUp: true };
  const server = startServer(ME, line);
  connectSocket(`token ${seed}`);
  await openScreen('DriverDashboard', Home, { opens: { DriverRideRequest: RideRequestScreen } });
  await act(async () => testDevice.set('position', { latitude: 10.7725, longitude: 106.698 }));

  let rides = '';
  let standsFor = 0; // seconds with a connection
  for (let second = 1; second <= SHIFT_SECONDS + STUCK_SECONDS; second += 1) {
    if (second < SHIFT_SECONDS) {
      happenSomething(server);
      if (happens(line.isUp ? 0.03 : 0.2)) await act(async () => connect(line, !line.isUp));
    } else if (second === SHIFT_SECONDS) {
      line.trouble = 0;
      await act(async () => connect(line, true));
    }
    if (happens(0.6)) await goOn();
    await later(1_000);

    const before = rides;
    rides = `${server.ownRides().map(({ id, status }) => `${id} ${status}`)}`;
    if (!rides || rides !== before) standsFor = 0;
    else if (line.isUp) standsFor += 1;
    if (standsFor === STUCK_SECONDS) throw new Error(`The driver is stuck with ${rides}.`);
  }
  const place = rootNavigationRef.getCurrentRoute()?.name;
  expect([rides, useDriverStore.getState().activeRide, place]).toEqual(['', null, 'DriverDashboard']);
  expect(server.rides.some(({ status }) => status === 'COMPLETED')).toBe(true);
}

beforeEach(() => {
  jest.useFakeTimers();
  testDevice.reset();
  clearAllMemoryReadCaches();
  publishResolvedStyle({ version: 8, sources: {}, layers: [{ id: 'streets' }] }, 0);
  useAuthStore.setState({ token: 'token', role: 'driver', profile: { id: ME, role: 'driver' } as never });
});
afterEach(async () => {
  await act(async () => useDriverStore.getState().reset());
  testSocket.removeAllListeners();
  testSocket.io.removeAllListeners();
  await later(60_000); // requests that are still running end before the next shift
  jest.clearAllMocks(); // one of them is `performance.now`, and it keeps all of its calls
  jest.restoreAllMocks();
});

const seeds = Array.from({ length: RUNS }, (_, run) => FIRST_SEED + run);
test.each(seeds)('shift %i: the driver always finds the next step, and is at home in the end', playShift, 60_000);
